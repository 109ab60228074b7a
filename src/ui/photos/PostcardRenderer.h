// Turns a photo into a postcard: lays it on a card somewhere out of sight, and draws that.
#pragma once

#include "core/Common.h"

#include <memory>

namespace engine {
class Camera;
class Renderer;
class Texture;
} // namespace engine

namespace vantrel {

class PrefabReference;

class PostcardRenderer : public Component {
    COMPONENT(PostcardRenderer, Component)
public:
    Needed<PrefabReference> renderCameraPrefab;
    // The card on which the photo is laid. It is as large as its scale.
    Needed<Renderer> screenshotMeshRenderer;
    // Pixels.
    float renderHeight = 800;
    float renderAspectRatio = 1.6f;
    // How much of what doesn't fit is cut away; the rest is squeezed.
    float aspectCorrectionAmount = 0.5f;

    void Setup(Texture& screenshotTexture);
    // At the end of this frame.
    RoutineHandle Render() { return StartRoutine(DoRender()); }
    // The last one; the next takes its place.
    Texture* Tex() const { return m_texture.get(); }
    bool IsTexValid() const { return m_texture != nullptr; }
    Camera* RenderCamera();

    ~PostcardRenderer() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Routine DoRender();

    Ref<Camera> m_camera;
    // Made when it is needed for the first time.
    Ref<Texture> m_target;
    std::unique_ptr<Texture> m_texture;
};

} // namespace vantrel
