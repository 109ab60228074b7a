// The graphics card. For the picture room itself.
#pragma once

#include "engine/content/Layers.h"
#include "engine/picture/DrawList.h"

namespace engine {

class Camera;
struct Frustum;

class Graphics {
public:
    static void Begin();
    static void End();
    static void BeginFrame();
    static void EndFrame(bool isSeen);
    // What the camera behind sees is drawn as well, where nothing solid is in front of it.
    static void Draw(const Camera& camera, const DrawList& list, const Camera* behind = nullptr);

    static void KeepForFrame(const Mesh& mesh, const Mat4& matrix, const Material& material, int layer,
                             const Color& color);
    static void AddFrameMeshes(DrawList& list, LayerMask layers, const Frustum& frustum, bool onlyShadows);

    // What is on the card for one mesh.
    struct MeshBuffers;

private:
    // One list on its way into one picture.
    struct Pass;

    static const MeshBuffers& BuffersOf(const Mesh& mesh);
    static bool Use(const Material& material, const Pass& pass);
    static void SetShared(Shader& shader, const Pass& pass);
    static void SetNamed(const Shader::Value& value, const Material& material, int& unit);
    static bool Build(Shader& shader);
    static void FindValues(Shader& shader);
    static void DrawShadows(const Camera& camera, const Mat4& sunView);
    static void DrawBackground(const Camera& camera);
    static void DrawBehind(const Camera& camera, const Pass& front);
    static void DrawItems(const DrawList& list, std::span<const DrawList::Item> items, const Pass& pass);
};

} // namespace engine
