#include "ui/photos/PostcardRenderer.h"

#include "core/PrefabReference.h"
#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/Texture.h"

namespace vantrel {

FIELDS(PostcardRenderer, renderCameraPrefab, screenshotMeshRenderer, renderHeight, renderAspectRatio,
       aspectCorrectionAmount)

PostcardRenderer::~PostcardRenderer() = default;

Camera* PostcardRenderer::RenderCamera()
{
    if (!m_camera)
        m_camera = renderCameraPrefab->GetInstance<Camera>();
    return m_camera;
}

void PostcardRenderer::Setup(Texture& screenshotTexture)
{
    Vec3 card = screenshotMeshRenderer->GetTransform().Scale();
    float cardAspect = card.x / card.y;
    float photoAspect = float(screenshotTexture.Width()) / float(screenshotTexture.Height());
    Vec2 cut = Vec2{std::max(0.0f, photoAspect - cardAspect), std::max(0.0f, cardAspect - photoAspect)} *
               aspectCorrectionAmount;
    Material& material = screenshotMeshRenderer->OwnMaterial();
    material.texture = &screenshotTexture;
    material.textureOffset = cut * 0.5f;
    material.textureScale = {1 - cut.x, 1 - cut.y};
}

void PostcardRenderer::OnEnabled()
{
    if (!m_target)
        m_target = &Texture::MakeTarget(int(renderHeight * renderAspectRatio), int(renderHeight));
    Camera& camera = *RenderCamera();
    camera.target = m_target;
    camera.onDemand = true;
}

void PostcardRenderer::OnDisabled()
{
    StopRoutines();
    if (m_camera)
        m_camera->target = nullptr;
}

Routine PostcardRenderer::DoRender()
{
    co_await EndOfFrame();
    RenderCamera()->Render();
    auto picture = std::make_unique<Texture>();
    picture->SetImage(m_target->ReadPixels());
    m_texture = std::move(picture);
}

} // namespace vantrel
