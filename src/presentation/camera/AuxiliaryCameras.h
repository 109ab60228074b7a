// Cameras that draw for others: what is behind a screen, blurred; a second view into the same picture; how far away
// everything is.
#pragma once

#include "core/Singleton.h"
#include "engine/picture/Material.h"

namespace engine {
class Camera;
}

namespace vantrel {

// Its picture becomes a part of the blurred background.
class BackgroundTextureCamera : public Component {
    COMPONENT(BackgroundTextureCamera, Component)
public:
    // In the order in which they draw.
    static const std::vector<BackgroundTextureCamera*>& Instances() { return *s_instances; }
    static bool Compare(const BackgroundTextureCamera* a, const BackgroundTextureCamera* b);

    Camera& GetCamera() const;

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    static inline PerGame<std::vector<BackgroundTextureCamera*>> s_instances;
    mutable Ref<Camera> m_camera;
};

// Behind all that its camera draws lies what the background cameras see.
class BackgroundTextureRenderer : public Singleton<BackgroundTextureRenderer> {
    COMPONENT(BackgroundTextureRenderer, Singleton<BackgroundTextureRenderer>)
public:
    Needed<Camera> renderCamera;
    // Made as large as the window when content names none.
    Ref<Texture> rawTexture;
    Needed<Material> blurMaterial;

protected:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    void DrawBackground(Camera& camera);

    std::unique_ptr<Material> m_blur;
};

// subCamera draws right after the camera beside this, with the same projection.
class RenderToTexture : public Component {
    COMPONENT(RenderToTexture, Component)
public:
    Needed<Camera> subCamera;

protected:
    void OnCreated() override;
};

class CopyCameraProjectionMatrix : public Component {
    COMPONENT(CopyCameraProjectionMatrix, Component)
public:
    // After the main camera, which has its projection by then.
    static constexpr int FrameOrder = 150;

    Needed<Camera> targetCamera;

protected:
    void OnLateFrame() override;
};

// Beside a camera. Before that one draws, all shaders get "_DepthTexture": how far away everything is that it will
// draw, as a share of "_MaxDepth".
class DepthCamera : public Component {
    COMPONENT(DepthCamera, Component)
public:
    static constexpr int FrameOrder = CopyCameraProjectionMatrix::FrameOrder;

    Needed<Shader> shader;
    // Made as large as the window when content names none.
    Ref<Texture> renderTexture;
    float maxDepth = 50;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    Ref<Camera> m_mainCamera;
    Ref<Camera> m_subCamera;
    std::unique_ptr<Material> m_replacement;
};

} // namespace vantrel
