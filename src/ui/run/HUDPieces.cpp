#include "ui/run/HUDPieces.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/run/GUIPiece_GameNotification.h"
#include "ui/run/GUIPiece_GameScore.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GamePhoto.h"

namespace vantrel {

FIELDS(GUIPiece_GameDistance, distanceText, unitsText)
FIELDS(GUIPiece_GameTimer, timerText, notificationTransition)
FIELDS(GUIPiece_GameEvent, iconSprite, nameLabel, descriptionLabel, nameTransition, descriptionTransition,
       descriptionShowDuration)
FIELDS(GUIPiece_GamePauseToggle, pauseButton, pauseButtonActiveObject, photoButtonTransition, photoButton)
FIELDS(GUIPiece_CommonBackButton, button)
FIELDS(GUIPiece_CommonGoButton, button)
FIELDS(GUIButton_Go)
FIELDS(GUIPiece_DebugCamera, touchInteraction)
FIELDS(GUIPiece_DebugProfiling, accumulationLabel, instantLabel, lowpassLabel, accumulationInterval, lowpassSamples)

void PlaceUnits(Label& number, Label& units)
{
    // Where metres are the score, their number stands above already.
    if (Mission::Instance() && Mission::Instance()->Units() == LeaderboardUnits::Metre)
        number.SetText("");
    float gap = number.GetText().empty() ? 0 : 16;
    bool endsHere = number.GetPivot() == Pivot::TopRight;
    number.GetTransform().SetPosition({endsHere ? units.PrintedSize().x + gap : 0, 0, 0});
    units.GetTransform().SetPosition({(endsHere ? 0 : number.PrintedSize().x) + gap, 0, 0});
}

void GUIPiece_GameDistance::OnUpdate()
{
    Super::OnUpdate();
    int distance = Mission::Instance() ? std::max(0, Mission::Instance()->CurrentDistance()) : 0;
    if (std::exchange(m_lastDistance, distance) == distance)
        return;
    distanceText->SetText(Language::Number(distance));
    unitsText->SetTerm(distance == 1 ? "METRE" : "METRES");
    PlaceUnits(*distanceText, *unitsText);
}

void GUIPiece_GameTimer::SetTime(float time, bool roundUpToSeconds)
{
    timerText->SetText(roundUpToSeconds ? Language::Number(std::ceil(time)) : Language::Number(time, 2));
}

void GUIPiece_GameTimer::OnUpdate()
{
    Super::OnUpdate();
    auto* notification = GUIPiece::Get<GUIPiece_GameNotification>();
    if (notificationTransition)
        notificationTransition->SetVisible(notification && notification->IsShowingTargetScore());
}

void GUIPiece_GameEvent::OnShowing()
{
    Super::OnShowing();
    const Mission& mission = *Mission::Instance();
    iconSprite->SetSpriteName(mission.iconName);
    nameLabel->SetTerm(mission.displayName);
    descriptionLabel->SetText(mission.Description());
}

void GUIPiece_GameEvent::OnUpdate()
{
    Super::OnUpdate();
    auto* score = GUIPiece::Get<GUIPiece_GameScore>();
    bool isSaid = TimeSinceShow() > descriptionShowDuration;
    if (isSaid || (score && score->comboTransition->IsShowing()))
        descriptionTransition->Hide();
    // The name goes, too, as it stands where the hero rides.
    if (isSaid)
        nameTransition->Hide();
}

void GUIPiece_GamePauseToggle::OnCreated()
{
    Super::OnCreated();
    for (GUIButton* button : {pauseButton.Get(), photoButton.Get()}) {
        ListenForLife(button->Clicked, &GUIPiece_GamePauseToggle::OnButtonClick);
        // While screens change no button answers. A press on these two counts as soon as the ride goes on, if the
        // player can have seen them by then.
        ListenForLife(button->GetObject().AddComponent<GUIDragProxy>().Pressed, [this, button](bool isPressed) {
            constexpr float SecondsToSee = 0.3f;
            auto* game = GUIScreen::Get<GUIScreen_Game>();
            bool isSeen = GUIScreen_GamePhoto::IsPassing() || (game->IsOpen() && game->TimeSinceOpen() >= SecondsToSee);
            if (!isPressed || !GUIScreenManager::IsBlocked() || !isSeen)
                return;
            if (button == photoButton)
                game->PhotographSoon();
            else
                game->PauseSoon();
        });
    }
}

void GUIPiece_GamePauseToggle::OnUpdate()
{
    Super::OnUpdate();
    const Mission* mission = Mission::Instance();
    bool isPaused = mission && mission->IsPaused();
    if (pauseButtonActiveObject)
        pauseButtonActiveObject->SetActive(isPaused);
    // Keys and pads have a button of their own for photos, and the pause has its own in the same place.
    photoButtonTransition->SetVisible(mission && mission->AllowPhotos() && !isPaused &&
                                      Controls::Scheme() != ControlScheme::Controller);
}

void GUIPiece_GamePauseToggle::OnButtonClick(GUIButton& button)
{
    Mission* mission = Mission::Instance();
    if (&button == photoButton) {
        GUIScreen::Get<GUIScreen_Game>()->PhotographSoon();
    } else if (mission && mission->IsPaused()) {
        mission->Resume();
    } else if (GUIScreen_GamePhoto::IsPassing()) {
        // The photo may take long to be saved, and the button answers meanwhile.
        GUIScreen::Get<GUIScreen_Game>()->PauseSoon();
    } else if (mission) {
        mission->Pause();
    }
}

void GUIPiece_CommonBackButton::OnShowing()
{
    Super::OnShowing();
    button->GetObject().SetActive(Controls::Scheme() != ControlScheme::Controller);
}

void GUIButton_Go::DoClick()
{
    if (Mission::Instance())
        Mission::Instance()->Begin();
}

void GUIPiece_DebugCamera::SetEnableTouch(bool enable)
{
    Show();
    m_enableTouch = enable;
    touchInteraction->GetObject().SetActive(enable);
}

void GUIPiece_DebugProfiling::OnEnabled()
{
    m_accumulatedFrameCount = 0;
    m_accumulationTimeRemaining = accumulationInterval;
    m_lowpassFrameDuration = 0;
}

void GUIPiece_DebugProfiling::OnLateFrame()
{
    float duration = Time::UnscaledDelta();
    if (duration <= 0)
        return;
    auto show = [](Label& label, float frames) { label.SetText(Language::Number(frames, 2)); };
    m_accumulatedFrameCount++;
    m_accumulationTimeRemaining -= duration;
    if (m_accumulationTimeRemaining <= 0) {
        show(*accumulationLabel,
             float(std::exchange(m_accumulatedFrameCount, 0)) / (accumulationInterval - m_accumulationTimeRemaining));
        m_accumulationTimeRemaining = accumulationInterval;
    }
    m_lowpassFrameDuration = (duration + m_lowpassFrameDuration * (lowpassSamples - 1)) / lowpassSamples;
    show(*instantLabel, 1 / duration);
    show(*lowpassLabel, 1 / m_lowpassFrameDuration);
}

} // namespace vantrel
