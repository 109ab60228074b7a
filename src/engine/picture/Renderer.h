// Components that are seen.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/Transform.h"
#include "engine/picture/Material.h"
#include "engine/picture/Mesh.h"

#include <memory>

namespace engine {

class Camera;
class DrawList;

class Renderer : public Component {
    COMPONENT(Renderer, Component)
public:
    // In the world. Also known while nothing is drawn.
    virtual Bounds GetBounds() const = 0;

    Material* SharedMaterial(size_t index = 0) const;
    void SetSharedMaterial(Material* material, size_t index = 0);
    size_t MaterialCount() const { return m_materials.size(); }
    // A copy for this renderer alone, made at the first call. It goes with the renderer.
    Material& OwnMaterial(size_t index = 0);

    // Each renderer's own tint.
    Color color;

    static const std::vector<Renderer*>& All();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Camera;
    virtual void Draw(DrawList& list, const Camera& camera) const = 0;

    std::vector<Ref<Material>> m_materials;
    std::vector<std::unique_ptr<Material>> m_own;
};

class MeshRenderer : public Renderer {
    COMPONENT(MeshRenderer, Renderer)
public:
    Ref<Mesh> mesh;

    Bounds GetBounds() const override;

private:
    void Draw(DrawList& list, const Camera& camera) const override;
};

// A flat picture that stands in the world.
class SpriteRenderer : public Renderer {
    COMPONENT(SpriteRenderer, Renderer)
public:
    Vec2 size{1, 1};
    // Turned towards the camera, whatever its object does.
    bool facesCamera = false;

    Bounds GetBounds() const override;

private:
    void Draw(DrawList& list, const Camera& camera) const override;
};

// A band along points, as wide and coloured as it says for its start and its end.
class LineRenderer : public Renderer {
    COMPONENT(LineRenderer, Renderer)
public:
    std::vector<Vec3> points;
    float startWidth = 1;
    float endWidth = 1;
    Color startColor;
    Color endColor;
    bool inWorldSpace = true;
    // Not seen where it rises or falls by more than this for each metre: a track ends where the ground does.
    float steepest = Infinity;

    Bounds GetBounds() const override;

protected:
    void Draw(DrawList& list, const Camera& camera) const override;
};

// A line that its object leaves behind.
class TrailRenderer : public LineRenderer, PoseFollower {
    COMPONENT(TrailRenderer, LineRenderer)
public:
    // Seconds until a point has gone.
    float time = 1;
    float shortestStep = 0.3f;

    void ClearPoints();

protected:
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    void OnPoseSet() override {}
    void OnMoved(Vec3 offset) override;

    std::vector<double> m_times;
};

// Draws a mesh at a place for this frame only, seen by the cameras of that layer.
void DrawMesh(const Mesh& mesh, const Mat4& matrix, const Material& material, int layer, const Color& color = {});

} // namespace engine
