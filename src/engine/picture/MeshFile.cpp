#include "engine/picture/MeshFile.h"

#include "engine/content/Content.h"
#include "engine/content/Node.h"
#include "engine/system/Files.h"

namespace engine {

namespace {

constexpr uint32_t Mark = 0x4853454d; // "MESH"

template <class T>
void Put(std::string& bytes, const std::vector<T>& values)
{
    auto count = uint32_t(values.size());
    bytes.append(reinterpret_cast<const char*>(&count), sizeof count);
    bytes.append(reinterpret_cast<const char*>(values.data()), values.size() * sizeof(T));
}

template <class T>
void Take(std::string_view& bytes, std::vector<T>& values)
{
    uint32_t count = 0;
    if (bytes.size() < sizeof count)
        throw ContentError("the mesh is cut off");
    std::memcpy(&count, bytes.data(), sizeof count);
    bytes.remove_prefix(sizeof count);
    if (bytes.size() / sizeof(T) < count)
        throw ContentError("the mesh is cut off");
    values.resize(count);
    if (count > 0)
        std::memcpy(static_cast<void*>(values.data()), bytes.data(), count * sizeof(T));
    bytes.remove_prefix(count * sizeof(T));
}

// Only the game's own thread makes meshes: each thing takes the next id.
const AssetLoader s_loader{".mesh",
                           [](const std::string& path) -> std::shared_ptr<void> {
                               return std::make_shared<std::string>(Files::Read(path).value_or(""));
                           },
                           [](const std::shared_ptr<void>& bytes) -> Asset* {
                               auto mesh = std::make_unique<Mesh>();
                               ReadMesh(*std::static_pointer_cast<std::string>(bytes), *mesh);
                               return mesh.release();
                           }};

} // namespace

std::string WriteMesh(const Mesh& mesh)
{
    std::string bytes(reinterpret_cast<const char*>(&Mark), sizeof Mark);
    Put(bytes, mesh.positions);
    Put(bytes, mesh.normals);
    Put(bytes, mesh.uvs);
    Put(bytes, mesh.colors);
    Put(bytes, mesh.triangles);
    return bytes;
}

void ReadMesh(std::string_view bytes, Mesh& mesh)
{
    if (bytes.size() < sizeof Mark || std::memcmp(bytes.data(), &Mark, sizeof Mark) != 0)
        throw ContentError("this isn't a mesh");
    bytes.remove_prefix(sizeof Mark);
    Take(bytes, mesh.positions);
    Take(bytes, mesh.normals);
    Take(bytes, mesh.uvs);
    Take(bytes, mesh.colors);
    Take(bytes, mesh.triangles);
    for (uint32_t index : mesh.triangles)
        if (index >= mesh.positions.size())
            throw ContentError("the mesh has triangles without corners");
    mesh.RecalculateBounds();
}

} // namespace engine
