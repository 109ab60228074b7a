#include "world/SkyDome.h"

#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Lighting.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

FIELDS(SkyDome, skyCamera, fogEnabled, fogColour, fogStartDistance, fogEndDistance, ambientColour, ambientAmount)
FIELDS(SkyDomeCamera)

void SkyDome::OnStarted()
{
    if (!MainCamera::Instance())
        SetEnabled(false);
}

void SkyDome::OnLateFrame()
{
    Ref<MainCamera> camera = MainCamera::Instance();
    if (!camera || !camera->IsDrawingEnabled())
        return;
    LightingValues& light = Lighting::Values();
    light.shadeColor = {ambientColour.r * ambientAmount, ambientColour.g * ambientAmount,
                        ambientColour.b * ambientAmount};
    light.hasFog = fogEnabled;
    if (!fogEnabled)
        return;
    float depth = camera->GetTransform().WorldPosition().z;
    light.fogColor = fogColour;
    light.fogStart = fogStartDistance - depth;
    light.fogEnd = fogEndDistance - depth;
}

void SkyDomeCamera::OnCreated()
{
    Super::OnCreated();
    m_camera = GetComponent<Camera>();
}

void SkyDomeCamera::FollowMainCamera()
{
    Ref<MainCamera> main = MainCamera::Instance();
    if (!m_camera)
        return;
    m_camera->SetEnabled(main && main->IsDrawingEnabled());
    if (!m_camera->IsEnabled())
        return;
    m_camera->SetProjection(main->GetCamera().Projection());
    m_camera->invertsCulling = main->RevertBackfacing();
    GetTransform().SetWorldRotation(main->GetTransform().WorldRotation());
}

} // namespace vantrel
