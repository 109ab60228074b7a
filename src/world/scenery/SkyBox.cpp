#include "world/scenery/SkyBox.h"

#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Lighting.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(SkyBox, skyCamera, surfaceDistance, planeDistance, allowVerticalOffset, maxOffsetUp, maxOffsetDown,
       groundPlaneOffset, skyPlaneMaterial, groundPlaneMaterial, fogEnabled, fogColour, fogStartDistance,
       fogEndDistance, ambientColour)
FIELDS(GroundPlane, surfaceDistance, planeDistance, planeMaterial)

// Where the height at which the world began has been shifted to.
static float OriginHeight() { return Location::Instance() ? Location::Instance()->AccumulatedOriginOffset().y : 0; }

float SkyBox::GroundHeight() const { return GetTransform().WorldPosition().y + groundPlaneOffset; }

void SkyBox::OnStarted()
{
    if (!MainCamera::Instance()) {
        SetEnabled(false);
        return;
    }
    m_height = GetTransform().WorldPosition().y - OriginHeight();
    LightingValues& light = Lighting::Values();
    light.hasFog = fogEnabled;
    if (fogEnabled)
        light.fogColor = fogColour;
    light.shadeColor = ambientColour;
    FitView();
    if (groundPlaneMaterial)
        ShowMesh(*this, "GroundPlaneMesh", m_groundPlane.mesh.GetMesh(), groundPlaneMaterial);
    if (skyPlaneMaterial)
        ShowMesh(*this, "SkyPlaneMesh", m_skyPlaneMesh.GetMesh(), skyPlaneMaterial);
}

void SkyBox::FitView()
{
    m_groundPlane.Fit(surfaceDistance, planeDistance, groundPlaneOffset);
    float halfHeight = MainCamera::Instance()->GetMaximumWorldHeight(planeDistance);
    if (std::exchange(m_farHalfHeight, halfHeight) != halfHeight || m_skyPlaneMesh.GetMesh().positions.empty())
        SetupSkyMesh();
}

// The sky stands upright at the end of the plain.
void SkyBox::SetupSkyMesh()
{
    float top = (allowVerticalOffset ? m_farHalfHeight : 2 * m_farHalfHeight) + maxOffsetUp;
    float bottom = allowVerticalOffset ? -(m_farHalfHeight + maxOffsetDown) : 0;
    if (groundPlaneMaterial)
        bottom = std::max(bottom, groundPlaneOffset);
    m_skyPlaneMesh.Write(std::array{
        StripPoint{{-FarLeftWidth(), bottom, planeDistance}, {-FarLeftWidth(), top, planeDistance}, {}},
        StripPoint{{FarRightWidth(), bottom, planeDistance}, {FarRightWidth(), top, planeDistance}, {}},
    });
}

void SkyBox::OnLateFrame()
{
    Ref<MainCamera> main = MainCamera::Instance();
    if (!main)
        return;
    FitView();
    Vec3 eye = main->GetTransform().WorldPosition();
    float height = m_height + OriginHeight();
    if (allowVerticalOffset) {
        float start = (Location::Instance() ? Location::Instance()->StartPos().y : 0) + OriginHeight();
        height = eye.y - Clamp(eye.y - start, -maxOffsetDown, maxOffsetUp);
    }
    GetTransform().SetWorldPosition({eye.x, height, GetTransform().WorldPosition().z});
    if (skyCamera) {
        skyCamera->SetProjection(main->GetCamera().Projection());
        skyCamera->GetTransform().SetWorldRotation(main->GetTransform().WorldRotation());
    }
    if (fogEnabled) {
        Lighting::Values().fogStart = fogStartDistance - eye.z;
        Lighting::Values().fogEnd = fogEndDistance - eye.z;
    }
}

void GroundPlane::OnStarted()
{
    m_height = GetTransform().WorldPosition().y - OriginHeight();
    if (!MainCamera::Instance())
        return;
    FitView();
    ShowMesh(*this, "PlaneMesh", m_plane.mesh.GetMesh(), planeMaterial);
    ShowMesh(*this, "FootMesh", m_foot.GetMesh(), planeMaterial);
}

void GroundPlane::FitView()
{
    if (!m_plane.Fit(surfaceDistance, planeDistance, 0))
        return;
    constexpr float depth = 400;
    float left = -ViewPlane::Margin * float(m_plane.near.left), right = ViewPlane::Margin * float(m_plane.near.right);
    m_foot.isLit = true;
    m_foot.Write(std::array{
        StripPoint{{left, -depth, surfaceDistance}, {left, 0, surfaceDistance}, {}},
        StripPoint{{right, -depth, surfaceDistance}, {right, 0, surfaceDistance}, {}},
    });
}

void GroundPlane::OnLateFrame()
{
    if (!MainCamera::Instance())
        return;
    FitView();
    Vec3 position = GetTransform().WorldPosition();
    position.x = MainCamera::Instance()->GetTransform().WorldPosition().x;
    // Below a SkyBox it goes up and down with that.
    if (!GetComponentInParents<SkyBox>())
        position.y = m_height + OriginHeight();
    GetTransform().SetWorldPosition(position);
}

} // namespace vantrel
