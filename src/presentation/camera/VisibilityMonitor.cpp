#include "presentation/camera/VisibilityMonitor.h"
#include "core/WorldEvents.h"

#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

FIELDS(VisibilityMonitor, lookaheadFudge, cameraZFudge)
FIELDS(LookAtCamera, cameraTag)

void VisibilityMonitor::OnEnabled()
{
    m_isVisible = false;
    m_leftEdge = GetTransform().WorldPosition().x;
    for (MeshRenderer* renderer : GetObject().GetComponentsInChildren<MeshRenderer>())
        m_leftEdge = std::min(m_leftEdge, renderer->GetBounds().min.x);
    Listen(WorldEvents::OriginChanged, &VisibilityMonitor::OnOriginChanged);
}

void VisibilityMonitor::OnLateFrame()
{
    MainCamera* camera = MainCamera::Instance();
    if (m_isVisible || !camera || m_leftEdge > float(camera->GetCameraRightPosX(cameraZFudge)) + lookaheadFudge)
        return;
    m_isVisible = true;
    BecameVisible.Raise();
}

void LookAtCamera::OnLateFrame()
{
    if (m_cameraObj)
        GetTransform().LookAt(m_cameraObj->WorldPosition());
}

} // namespace vantrel
