#include "ui/front/GUIScreen_TitleLoad.h"

#include "core/AdManager.h"
#include "core/GameManager.h"
#include "engine/content/Fields.h"
#include "missions/Mission.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/camera/ScreenTransitionManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/GUIScreen_Rank.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(GUIScreen_TitleLoad)

void GUIScreen_TitleLoad::OnOpening()
{
    Super::OnOpening();
    if (MainCamera* camera = MainCamera::Instance()) {
        camera->SetDrawingEnabled(true);
        camera->SetAudioListenerEnabled(true);
    }
}

// As the title frames the start.
bool GUIScreen_TitleLoad::UpdateCameraTarget(float, float, const CameraTarget&, CameraTarget& currentTarget)
{
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    if (!Mission::Instance() || !title)
        return false;
    currentTarget.pos = Mission::Instance()->StartPos();
    currentTarget.ApplySettings(title->cameraTargetSettings);
    return true;
}

void GUIScreen_TitleLoad::OnUpdate()
{
    if (!GameManager::ApplicationHasFocus() || IsTransitioning() || !Location::Instance() || AdManager::IsShowingAd())
        return;
    // What is refused is chosen again in the next frame.
    if (Mission::Instance() && Mission::Instance()->StartAutomatically())
        Mission::Instance()->Begin();
    else if (!GUIScreen_Rank::CanSkipScreen())
        GUIScreen_Rank::Show();
    else
        GUIScreenManager::SetScreen<GUIScreen_Title>();
    ScreenTransitionManager::FadeIn();
}

} // namespace vantrel
