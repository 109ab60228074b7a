// The graphics card. For the picture room itself.
#pragma once

#include "engine/content/Layers.h"
#include "engine/picture/DrawList.h"

#include <optional>

namespace engine {

class Camera;
struct DrawPass;
struct Frustum;
struct SunShadows;

class Graphics {
public:
    static void Begin();
    static void End();
    static void BeginFrame();
    static void EndFrame(bool isSeen);
    // `behind` is a camera whose view is drawn as well, where nothing solid hides it.
    static void Draw(const Camera& camera, const DrawList& list, const Camera* behind = nullptr);

    static void KeepForFrame(const Mesh& mesh, const Mat4& matrix, const Material& material, int layer,
                             const Color& color);
    static void AddFrameMeshes(DrawList& list, LayerMask layers, const Frustum& frustum, bool onlyShadows);

    // What is on the card for one mesh.
    struct MeshBuffers;

private:
    static const MeshBuffers& BuffersOf(const Mesh& mesh);
    // None where nobody would see any.
    static std::optional<SunShadows> DrawShadows(const Camera& camera);
    static void DrawBackground(const Camera& camera);
    static void DrawBehind(const Camera& camera, const DrawPass& front);
    static void DrawItems(const DrawList& list, std::span<const DrawList::Item> items, const DrawPass& pass);
};

} // namespace engine
