// How the result looks at the place where the run has ended, and how it comes and goes.
#include "core/AdManager.h"
#include "core/GeometryUtils.h"
#include "core/ScreenEvents.h"
#include "engine/input/Controls.h"
#include "engine/picture/Camera.h"
#include "engine/tween/Tween.h"
#include "missions/GiftManager.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/models/ModelRenderer.h"
#include "threats/Threat.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIPlayerName.h"
#include "ui/hub/HubPieces.h"
#include "ui/missions/Mission_Singleplayer.h"
#include "ui/run/GUIScreen_GameOver.h"

namespace vantrel {

// The hero is gone as soon as the result stands: until then he sinks into what has caught him.
static void LetSink(const Player* player)
{
    if (player && player->IsCaught() && player->GetActor().model)
        Tween::Scale(player->GetActor().model->GetTransform(), Vec3::One * 0.05f, 0.2f).SetEase(Ease::QuadIn);
}

void GUIScreen_GameOver::OnOpening()
{
    LetSink(Player::Instance());
    ScreenEvents::IsResultOpen = true;
    Super::OnOpening();
    GUIPiece::Hide<GUIPiece_HubScreenBackground>();
    m_threatView.Begin(threatCameraVerticalOffset);
    m_isMusicLowpassApplied = false;
    m_hands.Begin(HandsAtRest::ShortRest, HandsAtRest::ShortRest);
    Listen(AdManager::AdLoaded, &GUIScreen_GameOver::ShowGiftButton);
    for (GUIButton* button : ContinueButtons())
        Listen(button->Clicked, &GUIScreen_GameOver::OnContinueButtonClicked);
    if (const Mission* mission = Mission::Instance()) {
        missionNameLabel->SetTerm(mission->displayName);
        missionIconSprite->SetSpriteName(mission->iconName);
        if (mission->As<Mission_Singleplayer>()) {
            AdManager::CacheAd("interstitial_restart", AdType::ForcedInterstitial);
            if (Ref<GiftManager> gifts = GiftManager::Instance())
                gifts->CacheGiftAd(adZoneId);
        }
    }
    if (std::exchange(m_isCovered, false))
        ShowResult();
}

void GUIScreen_GameOver::OnOpened()
{
    Super::OnOpened();
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    Save();
}

void GUIScreen_GameOver::OnUpdate()
{
    // A player with a single key signs and goes on with it.
    if (!GUIScreenManager::IsBlocked() && !playerName->nameInput->HasFocus())
        GUICustomInput::PressSelected(Actions::JumpKey);
    m_hands.Update();
    ThreatView::RemovePlayerOutOfSight(cullPlayerOffScreenThreshold);
    if (!m_isMusicLowpassApplied && SoundManager::Instance() && !SoundManager::Instance()->IsPlayingSting()) {
        m_isMusicLowpassApplied = true;
        SoundManager::SetMusicLowpass(Name(), true, true);
    }
    if (m_saveError == SaveError::New && !GUIScreenManager::IsBlocked()) {
        m_saveError = SaveError::Told;
        CoverWith(GUIScreen::Find("SaveError"));
    }
}

void GUIScreen_GameOver::OnClosing()
{
    Super::OnClosing();
    ScreenEvents::IsResultOpen = false;
    Unlisten(AdManager::AdLoaded, &GUIScreen_GameOver::ShowGiftButton);
    UnloadPhotos();
    SoundManager::SetMusicLowpass(Name(), false);
    if (!m_isCovered)
        EnterScore();
    Save();
    for (GUIButton* button : ContinueButtons())
        Unlisten(button->Clicked, &GUIScreen_GameOver::OnContinueButtonClicked);
}

bool GUIScreen_GameOver::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                            CameraTarget& currentTarget)
{
    Vec3 goal = currentTarget.pos;
    if (Threat::Instance())
        goal = m_threatView.Follow(threatCameraVerticalOffset, deltaTime);
    else if (Player::Instance())
        goal = Player::Instance()->GetTransform().WorldPosition();
    goal.z = 0;
    currentTarget = initialTarget;
    CameraTargetSettings settings = cameraTargetSettings;
    const MainCamera& camera = *MainCamera::Instance();
    float aspect = camera.GetCamera().Aspect();
    // The narrower the window, the further left the board begins, and so the hero stands further left.
    float aside = 11 * std::max(0.0f, 16 / 9.0f - aspect);
    if (aspect < 1)
        settings.offset = {uprightCameraOffset.x, uprightCameraOffset.y, settings.offset.z};
    else if (camera.FlipHorizontal())
        settings.offset.x = mirroredCameraOffset - aside;
    else
        settings.offset.x += aside;
    currentTarget.EaseToSettings(settings, cameraEaseType, elapsedTime, cameraEaseDuration);
    currentTarget.pos = MathUtils::Ease(initialTarget.pos, goal, cameraEaseType, elapsedTime, cameraEaseDuration);
    return true;
}

} // namespace vantrel
