#include "ui/run/GUIScreen_GameRestart.h"

#include "core/AdManager.h"
#include "core/RandomUtils.h"
#include "engine/content/Fields.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"
#include "scoring/comments/CommentManager.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/missions/Mission_Singleplayer.h"

namespace vantrel {

FIELDS(GUIScreen_GameRestart)

void GUIScreen_GameRestart::OnOpening()
{
    Super::OnOpening();
    m_timeStop.Hold();
    RandomUtils::Init();
    m_hasStartedScreenCapture = false;
}

void GUIScreen_GameRestart::OnOpened()
{
    Super::OnOpened();
    if (Ref<Mission> mission = Mission::Instance(); mission && mission->As<Mission_Singleplayer>())
        AdManager::ShowAd("interstitial_restart", AdType::ForcedInterstitial, {});
}

void GUIScreen_GameRestart::OnUpdate()
{
    if (m_hasStartedScreenCapture || IsTransitioning() || AdManager::IsShowingAd())
        return;
    m_hasStartedScreenCapture = true;
    ScreenTransitionManager::FadeOut({this, &GUIScreen_GameRestart::OnFadedOut}, Mission::Instance()->transitionName);
}

void GUIScreen_GameRestart::OnFadedOut()
{
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    if (SoundManager* sounds = SoundManager::Instance()) {
        sounds->StopMusic();
        // What the last ride has ended with would go on over the new one, and keep its music waiting.
        sounds->StopSting(nullptr);
    }
    if (Ref<CommentManager> commentator = CommentManager::Instance())
        commentator->IncrementRuns();
    ReadyToRestart.Raise();
}

void GUIScreen_GameRestart::OnClosed()
{
    Super::OnClosed();
    m_timeStop.Release();
}

} // namespace vantrel
