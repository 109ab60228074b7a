#include "presentation/camera/AuxiliaryCameras.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Lighting.h"
#include "engine/picture/Screen.h"

namespace vantrel {

FIELDS(BackgroundTextureCamera)
FIELDS(BackgroundTextureRenderer, renderCamera, rawTexture, blurMaterial)
FIELDS(RenderToTexture, subCamera)
FIELDS(CopyCameraProjectionMatrix, targetCamera)
FIELDS(DepthCamera, shader, renderTexture, maxDepth)

static Texture& MakeWindowTarget() { return Texture::MakeTarget(Screen::Width(), Screen::Height()); }

// A projection that mirrors the picture turns all triangles round. A camera that takes it over needs its culling, too,
// or sees everything from inside.
static void SeeAs(const Camera& other, Camera& camera)
{
    camera.SetProjection(other.Projection());
    camera.invertsCulling = other.invertsCulling;
}

Camera& BackgroundTextureCamera::GetCamera() const
{
    if (!m_camera)
        m_camera = GetComponent<Camera>();
    return *m_camera;
}

bool BackgroundTextureCamera::Compare(const BackgroundTextureCamera* a, const BackgroundTextureCamera* b)
{
    return a->GetCamera().order < b->GetCamera().order;
}

void BackgroundTextureCamera::OnCreated()
{
    GetCamera().onDemand = true;
    s_instances->push_back(this);
    std::stable_sort(s_instances->begin(), s_instances->end(), Compare);
}

void BackgroundTextureCamera::OnDestroyed() { std::erase(*s_instances, this); }

void BackgroundTextureRenderer::OnCreated()
{
    Super::OnCreated();
    renderCamera->clear = Camera::Clear::Depth;
    if (!rawTexture)
        rawTexture = &MakeWindowTarget();
    m_blur = blurMaterial->OwnCopy();
    m_blur->texture = rawTexture;
    renderCamera->background = m_blur.get();
    ListenForLife(renderCamera->BeforeRender, &BackgroundTextureRenderer::DrawBackground);
}

void BackgroundTextureRenderer::OnLateFrame()
{
    const auto& cameras = BackgroundTextureCamera::Instances();
    renderCamera->SetEnabled(std::any_of(cameras.begin(), cameras.end(), [](const BackgroundTextureCamera* one) {
        return one->GetObject().IsActiveInHierarchy();
    }));
}

void BackgroundTextureRenderer::DrawBackground(Camera&)
{
    for (BackgroundTextureCamera* one : BackgroundTextureCamera::Instances()) {
        Camera& camera = one->GetCamera();
        if (!one->GetObject().IsActiveInHierarchy() || camera.layers == LayerMask())
            continue;
        Ref<Texture> own = std::exchange(camera.target, rawTexture);
        camera.Render();
        camera.target = own;
    }
}

void RenderToTexture::OnCreated()
{
    subCamera->onDemand = true;
    ListenForLife(GetComponent<Camera>()->AfterRender, [this](Camera& own) {
        SeeAs(own, *subCamera);
        subCamera->Render();
    });
}

void CopyCameraProjectionMatrix::OnLateFrame()
{
    if (Camera* own = GetComponent<Camera>())
        SeeAs(*targetCamera, *own);
}

void DepthCamera::OnCreated()
{
    m_mainCamera = GetComponent<Camera>();
    if (!renderTexture)
        renderTexture = &MakeWindowTarget();
    m_replacement = std::make_unique<Material>();
    m_replacement->shader = shader;

    Object& child = TransformUtils::CreateChild("DepthCamera", &GetTransform()).GetObject();
    child.SetActive(false);
    Camera& sub = child.AddComponent<Camera>();
    sub.order = m_mainCamera->order - 1;
    sub.layers = m_mainCamera->layers | Layers::Mask("DepthClear");
    sub.nearPlane = m_mainCamera->nearPlane;
    sub.farPlane = m_mainCamera->farPlane;
    sub.clearColor = {0, 1, 0, 0};
    sub.target = renderTexture;
    sub.replacement = m_replacement.get();
    m_subCamera = &sub;
}

void DepthCamera::OnEnabled()
{
    Lighting::SetGlobalTexture("_DepthTexture", renderTexture);
    Lighting::SetGlobal("_MaxDepth", maxDepth);
    m_subCamera->GetObject().SetActive(true);
}

void DepthCamera::OnDisabled() { m_subCamera->GetObject().SetActive(false); }

// Taken over whole in every frame: the main camera writes its projection itself, and its centre moves.
void DepthCamera::OnLateFrame() { SeeAs(*m_mainCamera, *m_subCamera); }

} // namespace vantrel
