#include "ui/run/GUIScreen_GamePause.h"

#include "core/TimeScaleManager.h"
#include "engine/content/Fields.h"
#include "missions/Mission.h"
#include "presentation/audio/SoundManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(GUIScreen_GamePause, homeButton, restartButton, resumeButton, musicButton, sfxButton)

static constexpr const char* TimeRequest = "game_pause";

std::array<GUIButton*, 5> GUIScreen_GamePause::Buttons() const
{
    return {homeButton, restartButton, resumeButton, musicButton, sfxButton};
}

void GUIScreen_GamePause::OnOpening()
{
    Super::OnOpening();
    TimeScaleManager::SetTimeScale(TimeRequest, 0);
    SoundManager::SetMusicLowpass(Name(), true, true);
    if (SoundManager* sounds = SoundManager::Instance()) {
        musicButton->SetSelected(sounds->MusicEnabled());
        sfxButton->SetSelected(sounds->SFXEnabled());
    }
}

void GUIScreen_GamePause::OnOpened()
{
    Super::OnOpened();
    for (GUIButton* button : Buttons())
        Listen(button->Clicked, &GUIScreen_GamePause::OnButtonClick);
}

void GUIScreen_GamePause::OnUpdate()
{
    if (Controls::WentDown(Actions::Pause))
        GUIScreenManager::OnBack();
}

void GUIScreen_GamePause::OnClosing()
{
    Super::OnClosing();
    SoundManager::SetMusicLowpass(Name(), false);
    for (GUIButton* button : Buttons())
        Unlisten(button->Clicked, &GUIScreen_GamePause::OnButtonClick);
}

// Only now, so that the game stands still until the menu is gone.
void GUIScreen_GamePause::OnClosed()
{
    Super::OnClosed();
    TimeScaleManager::SetTimeScale(TimeRequest, 1);
}

bool GUIScreen_GamePause::OnBack()
{
    Mission::Instance()->Resume();
    return true;
}

void GUIScreen_GamePause::OnButtonClick(GUIButton& button)
{
    Mission& mission = *Mission::Instance();
    if (&button == homeButton)
        mission.Abort();
    else if (&button == restartButton)
        mission.Restart();
    else if (&button == resumeButton)
        mission.Resume();
    else if (&button == musicButton)
        SoundManager::Instance()->SetMusicEnabled(button.IsSelected());
    else if (&button == sfxButton)
        SoundManager::Instance()->SetSFXEnabled(button.IsSelected());
}

} // namespace vantrel
