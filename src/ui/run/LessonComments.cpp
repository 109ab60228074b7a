#include "ui/run/LessonComments.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/powerups/PowerupManager.h"
#include "player/PlayerManager.h"
#include "player/Player_Tumble.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "threats/Collectable.h"
#include "ui/net/GUIScreen_GameNetPodium.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameLoad.h"
#include "ui/run/TrickShotManager.h"

namespace vantrel {

FIELDS(Comment_Intro, delay, requiredItem, noSoundOnly, knownProperty, ownRidesOnly)
FIELDS(Comment_Hint, showAfterTime)
FIELDS(Comment_TapToJump)
FIELDS(Comment_HoldToBackflip)
FIELDS(Comment_PressPowerupButton, buttonNotPressedDuration)
FIELDS(Comment_TapToRecover)
FIELDS(Comment_TrickShot)

// On a match's podium no hint is of use: the hero rides on by himself, and the key that jumps leads home.
static bool IsOnPodium() { return GUIScreen::IsOpen<GUIScreen_GameNetPodium>(); }

void Comment_Intro::OnEnabled()
{
    if (auto* screen = GUIScreen::Get<GUIScreen_GameLoad>())
        Listen(screen->Opened, &Comment_Intro::OnLoadScreenOpened);
}

void Comment_Intro::OnLoadScreenOpened(GUIScreen&)
{
    if (requiredItem && !ItemManager::Instance()->IsItemEquipped(requiredItem))
        return;
    if (ownRidesOnly && Mission::Instance()->IsMultiplayer())
        return;
    const SoundManager& sounds = *SoundManager::Instance();
    if (noSoundOnly && (sounds.SFXEnabled() || sounds.MusicEnabled()))
        return;
    if (!knownProperty.empty() && SaveGameManager::GetProperty(knownProperty) != 0)
        return Complete();
    Invoke(&Comment_Intro::Speak, delay);
}

void Comment_Intro::Speak()
{
    if (GUIScreen::Get<GUIScreen_GameLoad>()->IsOpen() || GUIScreen::Get<GUIScreen_Game>()->IsOpen())
        ShowMessagesAndComplete();
}

void Comment_Hint::OnEnabled()
{
    m_missionStartedTime = 0;
    Listen(Mission::MissionStarted, &Comment_Hint::OnMissionStarted);
    Listen(Mission::Stopped, &Comment_Hint::OnMissionStopped);
    Listen(Item_Booster::Used, &Comment_Hint::OnBoosterUsed);
}

void Comment_Hint::OnMissionStarted(Mission&) { m_missionStartedTime = Time::Now(); }

// A match's dare may forbid just what the commentator would advise.
static bool IsDareOn()
{
    NetClient* client = NetClient::Instance();
    return client && client->GetClientBlackboard()->HasChallenge();
}

void Comment_Hint::OnFixedStep()
{
    if (m_missionStartedTime > 0 && Time::Now() - m_missionStartedTime > showAfterTime &&
        PlayerManager::LivingPlayer() && !IsDareOn() && !IsOnPodium())
        ShowMessagesAndComplete();
}

void Comment_TapToJump::OnEnabled()
{
    Super::OnEnabled();
    Listen(Actor::ActorJumped, [this](Actor&) { Complete(); });
}

void Comment_HoldToBackflip::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::Backflipped, [this](Player&) { Complete(); });
}

void Comment_PressPowerupButton::OnEnabled()
{
    m_collectedFirstPowerupTime = 0;
    Listen(Mission::Stopped, &Comment_PressPowerupButton::OnMissionStopped);
    Listen(Collectable_RandomPowerup::Collected, &Comment_PressPowerupButton::OnPowerupCollected);
    if (PowerupManager* manager = PowerupManager::Instance())
        Listen(manager->ClientPowerupUsed, &Comment_PressPowerupButton::OnPowerupUsed);
}

void Comment_PressPowerupButton::OnPowerupCollected(Collectable_RandomPowerup&)
{
    if (m_collectedFirstPowerupTime <= 0)
        m_collectedFirstPowerupTime = Time::Now();
}

void Comment_PressPowerupButton::OnFixedStep()
{
    if (m_collectedFirstPowerupTime > 0 && Time::Now() - m_collectedFirstPowerupTime > buttonNotPressedDuration &&
        !IsOnPodium())
        ShowMessagesAndComplete();
}

void Comment_TapToRecover::OnEnabled() { Listen(Player::DamageTaken, &Comment_TapToRecover::OnDamageTaken); }

void Comment_TapToRecover::OnDamageTaken(Player&, Player& now)
{
    if (now.As<Player_Tumble>() && !IsOnPodium())
        ShowMessagesAndComplete();
}

void Comment_TrickShot::OnEnabled() { Listen(TrickShotManager::Offered, &Comment_TrickShot::ShowMessagesAndComplete); }

} // namespace vantrel
