#include "ui/run/GUIScreen_GameLoad.h"

#include "core/GeometryUtils.h"
#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/input/Controls.h"
#include "engine/system/Time.h"
#include "missions/Boosters.h"
#include "missions/Mission.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/hub/HubPieces.h"
#include "ui/run/GUIElement_GameBooster.h"
#include "world/Location.h"
#include "world/StartingMount.h"

namespace vantrel {

FIELDS(GUIScreen_GameLoad, cameraTargetSettings, cameraEaseType, cameraEaseDuration, threatCameraEaseType,
       loadFrameWaitCount, boosterListTransition, boosterList, boosterChoiceDuration, shortBoosterChoiceDuration)

// Once keys have gone to a booster, the key that jumps presses it, too.
static bool IsChoosingByKey() { return Controls::Scheme() == ControlScheme::Controller && GUICustomInput::Selected(); }

static bool HasOneKeyOnly()
{
    return Controls::Scheme() == ControlScheme::Controller && GUICustomInput::NeedsBackButtons();
}

static bool IsPressingOn()
{
    if (IsChoosingByKey())
        return Controls::WentDown(Actions::Back);
    // A single key leads on only when it is let go: held, it goes to the boosters.
    return HasOneKeyOnly() ? Controls::WentUp(Actions::JumpKey) : GUICustomInput::IsPressingOn();
}

static bool IsSteppingOn()
{
    constexpr int arrows[] = {Actions::Left, Actions::Right, Actions::Up, Actions::Down};
    return std::any_of(std::begin(arrows), std::end(arrows), Controls::WentDown) ||
           (HasOneKeyOnly() && Controls::IsHeld(Actions::JumpKey));
}

// Seconds until the hero's mount is there.
static float SpawnDelay()
{
    const StartingMount* mount = Mission::Instance()->GetCurrentStartingMount();
    return mount ? mount->playerSpawnDelay : 0;
}

void GUIScreen_GameLoad::OnOpening()
{
    Super::OnOpening();
    // An event in the same world begins before its own tune has loaded: that follows as soon as it is there.
    Listen(MissionLoadout::MusicTrackLoaded, [this] { SoundManager::PlayMusic(music, false); });
    // A place of the hut may have covered the world on the way here.
    if (auto* backdrop = GUIPiece::Get<GUIPiece_HubScreenBackground>())
        backdrop->SnapHide();
    m_hasLoaded = false;
    m_heldSince.reset();
    OfferBoosters();
}

void GUIScreen_GameLoad::OnOpened()
{
    Super::OnOpened();
    ScreenEvents::LoadOpened.Raise();
}

void GUIScreen_GameLoad::OfferBoosters()
{
    boosterList->ClearElements();
    if (Mission::Instance() && SaveGameManager::IsLoaded())
        for (const Ref<Item_Booster>& booster : Mission::Instance()->startingBoosters)
            if (booster->CanUse() && booster->CurrentCount() > 0)
                boosterList->AddElement<GUIElement_GameBooster>()->Setup(
                    *booster, {this, &GUIScreen_GameLoad::OnBoosterButtonClicked});
    m_isChoosing = boosterList->ElementCount() > 0;
    m_hasPressedOn = false;
    m_hands.Begin(0, HandsAtRest::ShortRest);
    if (!m_isChoosing)
        return;
    m_passedCount++;
    boosterList->UpdateElementPositions();
    boosterListTransition->Show();
}

void GUIScreen_GameLoad::OnBoosterButtonClicked(GUIButton& button)
{
    auto* element = boosterList->FindElement<GUIElement_GameBooster>(
        [&](GUIElement_GameBooster& one) { return one.button == &button; });
    // The boosters come up under the finger that has just started the run, and behind a curtain.
    constexpr double SecondsToSee = 0.3;
    if (!m_isChoosing || !element || !m_hands.MaySpend() || Time::RealSinceStart() - m_coveredTime < SecondsToSee)
        return;
    m_isChoosing = false;
    m_passedCount = 0;
    Mission::Instance()->SelectStartingBooster(element->BoosterItem());
    boosterListTransition->Hide();
}

// Held for a while, a single key goes to the boosters. Arrow keys get there by themselves.
void GUIScreen_GameLoad::ChooseByOneKey()
{
    constexpr double SecondsToHold = 0.6;
    double now = Time::RealSinceStart();
    if (!Controls::IsHeld(Actions::JumpKey))
        m_heldSince.reset();
    else if (Controls::WentDown(Actions::JumpKey))
        m_heldSince = now;
    if (m_isChoosing && HasOneKeyOnly() && !GUICustomInput::Selected() && m_heldSince &&
        now - *m_heldSince >= SecondsToHold)
        Interface::Select(&boosterList->GetElementAt<GUIElement_GameBooster>(0)->button->GetObject());
}

void GUIScreen_GameLoad::OnUpdate()
{
    ChooseByOneKey();
    m_hasPressedOn |= !ScreenTransitionManager::IsRunning() && m_hands.HaveRested() && IsPressingOn();
    if (IsChoosingByKey())
        GUICustomInput::PressSelected(Actions::JumpKey);
    m_hands.Update();
    if (ScreenTransitionManager::IsRunning() || IsTransitioning())
        m_coveredTime = Time::RealSinceStart();
    if (m_hasLoaded || IsTransitioning() || !Location::Instance())
        return;
    m_hasLoaded = true;
    m_loadedCameraElapsedTime = m_lastCameraElapsedTime;
    m_loading = StartRoutine(RunGameLoadedCallback());
}

float GUIScreen_GameLoad::ChoiceDuration() const
{
    // While a mount is brought there is time enough to choose.
    if (SpawnDelay() > 0)
        return 0;
    return m_passedCount > 2 ? shortBoosterChoiceDuration : boosterChoiceDuration;
}

Routine GUIScreen_GameLoad::RunGameLoadedCallback()
{
    co_await WaitForFrames(loadFrameWaitCount);
    ScreenTransitionManager::FadeIn();
    float remaining = ChoiceDuration();
    for (; m_isChoosing && remaining > 0 && !m_hasPressedOn; remaining -= Time::UnscaledDelta()) {
        if (IsPressingOn())
            break;
        if (IsSteppingOn())
            remaining = boosterChoiceDuration;
        co_await NextFrame();
    }
    GameLoaded.Raise();
}

void GUIScreen_GameLoad::OnClosing()
{
    Super::OnClosing();
    StopRoutine(m_loading);
}

bool GUIScreen_GameLoad::UpdateCameraTarget(float, float elapsedTime, const CameraTarget& initialTarget,
                                            CameraTarget& currentTarget)
{
    m_lastCameraElapsedTime = elapsedTime;
    const Mission* mission = Mission::Instance();
    if (!mission)
        return false;
    // A mount may wait beside the start, and then the camera looks there first.
    float delay = SpawnDelay();
    Vec3 aim = mission->StartPos();
    if (delay > 0 || mission->IsMultiplayer()) {
        Vec3 aside = aim + Vec3(mission->initialCameraOffset);
        float elapsed = m_hasLoaded && !mission->IsMultiplayer() ? elapsedTime - m_loadedCameraElapsedTime : 0;
        aim = MathUtils::Ease(aside, aim, threatCameraEaseType, elapsed, std::max(delay, 0.01f));
    }
    currentTarget = initialTarget;
    currentTarget.EaseToSettings(cameraTargetSettings, cameraEaseType, elapsedTime, cameraEaseDuration);
    currentTarget.pos = MathUtils::Ease(initialTarget.pos, aim, cameraEaseType, elapsedTime, cameraEaseDuration);
    return true;
}

} // namespace vantrel
