#include "ui/run/GUIScreen_GameCredits.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/language/Language.h"
#include "engine/system/Time.h"
#include "platform/Device.h"
#include "player/Player.h"
#include "save/SaveGameManager.h"
#include "scoring/comments/Comment.h"
#include "threats/Threat.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/run/RunScreens.h"

namespace vantrel {

FIELDS(GUIScreen_GameCredits, homeButton, legalButton, legalURL, introComments, boredComments, timeBeforeIntroComment,
       timeBetweenBoredComments, cameraTargetSettings, cameraEaseType, cameraEaseDuration, threatCameraVerticalOffset)

void GUIScreen_GameCredits::OnCreated()
{
    Super::OnCreated();
    if (auto* transition = legalButton->GetComponent<GUITransition>())
        transition->autoShow = !legalURL.empty();
}

bool GUIScreen_GameCredits::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                               CameraTarget& currentTarget)
{
    Vec3 goal = currentTarget.pos;
    if (const Player* player = Player::Instance())
        goal = player->GetTransform().WorldPosition();
    else if (Threat::Instance())
        goal = m_threatView.Follow(threatCameraVerticalOffset, deltaTime);
    currentTarget = initialTarget;
    currentTarget.EaseToSettings(cameraTargetSettings, cameraEaseType, elapsedTime, cameraEaseDuration);
    currentTarget.pos = MathUtils::Ease(initialTarget.pos, goal, cameraEaseType, elapsedTime, cameraEaseDuration);
    return true;
}

void GUIScreen_GameCredits::OnOpening()
{
    Super::OnOpening();
    m_timeUntilIntroComment = timeBeforeIntroComment.GetRandomValue();
    m_timeUntilBoredComment = m_timeUntilIntroComment + timeBetweenBoredComments.GetRandomValue();
    m_threatView.Begin(threatCameraVerticalOffset);
    m_hands.Begin();
    for (GUIButton* button : {homeButton.Get(), legalButton.Get()})
        Listen(button->Clicked, &GUIScreen_GameCredits::OnContinueButtonClicked);
}

void GUIScreen_GameCredits::OnClosing()
{
    Super::OnClosing();
    SaveGameManager::Save();
    for (GUIButton* button : {homeButton.Get(), legalButton.Get()})
        Unlisten(button->Clicked, &GUIScreen_GameCredits::OnContinueButtonClicked);
}

void GUIScreen_GameCredits::OnContinueButtonClicked(GUIButton& button)
{
    RunScreens::GoHome();
    if (&button == legalButton)
        platform::Device::OpenWebAddress(FormatList(legalURL, {Language::Current().code}));
}

void GUIScreen_GameCredits::OnUpdate()
{
    m_hands.PressByJumpKey();
    float delta = Time::UnscaledDelta();
    if (m_timeUntilIntroComment > 0) {
        m_timeUntilIntroComment -= delta;
        if (m_timeUntilIntroComment <= 0 && introComments)
            introComments->Speak();
    }
    m_timeUntilBoredComment -= delta;
    if (m_timeUntilBoredComment <= 0) {
        if (boredComments)
            boredComments->Speak();
        m_timeUntilBoredComment = timeBetweenBoredComments.GetRandomValue();
    }
}

} // namespace vantrel
