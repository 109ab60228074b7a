// The graphics card. For the picture room itself.
#pragma once

#include "engine/content/Layers.h"
#include "engine/picture/DrawList.h"

namespace engine {

class Camera;

class Graphics {
public:
    static void Begin();
    static void End();
    static void BeginFrame();
    static void EndFrame(bool isSeen);
    static void Draw(const Camera& camera, const DrawList& list);

    static void KeepForFrame(const Mesh& mesh, const Mat4& matrix, const Material& material, int layer,
                             const Color& color);
    static void AddFrameMeshes(DrawList& list, LayerMask layers);

    // What is on the card for one mesh.
    struct MeshBuffers;

private:
    static const MeshBuffers& BuffersOf(const Mesh& mesh);
    static bool Use(const Material& material, const Camera& camera, const Mat4& viewProjection);
    static bool Build(Shader& shader);
    static int Place(Shader& shader, std::string_view name);
    static void DrawBackground(const Camera& camera);
};

} // namespace engine
