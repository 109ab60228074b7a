#include "ui/net/GUIPiece_GameNetChallenge.h"

#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "presentation/audio/SoundManager.h"
#include "scoring/challenges/BasicChallenges.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUILabelTheme.h"

namespace vantrel {

FIELDS(GUIPiece_GameNetChallenge, attentionTransition, closeUpTransition, pauseTransition, window, pivot,
       shrinkDuration, growDuration, flashWidget, flashSound, flashDuration, flashCount, descriptionText,
       normalDescriptionTextTheme, completeDescriptionTextTheme, failDescriptionTextTheme, descTextWindowLeftOffset,
       descTextWindowRightOffset, descTextValueOffset, descTextHeightBase, descTextHeightSubtract, descTextHeightScale,
       descTextHeightMinimum, timerSprite, timerFailSprite, tickingSoundDelay, barWindow, barCurrentFillSprite,
       barBestFillSprite, countToggleList, failStrikeoutSprite, failStrikeoutWidth, failStrikeoutDuration, tickingSound,
       completedSound, timeoutSound, failedSound)

// How far the line through a failed dare goes beyond its text.
static constexpr int StrikeoutOverhang = 40;

void GUIPiece_GameNetChallenge::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_state.StateEntered, &GUIPiece_GameNetChallenge::OnStateEntered);
}

void GUIPiece_GameNetChallenge::OnShowing()
{
    Super::OnShowing();
    CancelFlash();
    m_state.SetState(State::Active);
}

void GUIPiece_GameNetChallenge::OnHiding()
{
    Super::OnHiding();
    CancelFlash();
    Tween::KillAll(*pivot);
    HideAttention();
}

void GUIPiece_GameNetChallenge::ShowAttention()
{
    attentionTransition->Show();
    // The close-up grows from the banner's corner, and has to be moved so that the banner comes to stand in the middle.
    Transform& closeUp = closeUpTransition->GetTransform();
    float middle = closeUp.Parent()->FromWorld(GetTransform().WorldPosition()).x;
    closeUpTransition->showPos->x = middle - pivot->Position().x * closeUpTransition->showScale;
    closeUpTransition->Show();
}

void GUIPiece_GameNetChallenge::HideAttention()
{
    attentionTransition->Hide();
    closeUpTransition->Hide();
}

void GUIPiece_GameNetChallenge::ShowChallenge(Challenge& challenge)
{
    if (m_challenge.Get() == &challenge) {
        Show();
    } else if (IsShowing()) {
        m_challenge = nullptr;
        m_nextChallenge = &challenge;
        Tween::KillAll(*pivot);
        Tween::Scale(*pivot, Vec3(), shrinkDuration)
            .SetEase(Ease::CubicIn)
            .OnDone(this, &GUIPiece_GameNetChallenge::ReplaceChallenge);
    } else {
        SetupChallenge(challenge);
        pivot->SetScale(1);
        Show();
    }
}

void GUIPiece_GameNetChallenge::ReplaceChallenge()
{
    if (m_nextChallenge)
        SetupChallenge(*m_nextChallenge);
    Tween::Scale(*pivot, Vec3::One, growDuration).SetEase(Ease::CubicOut);
}

void GUIPiece_GameNetChallenge::SetupChallenge(Challenge& challenge)
{
    m_challenge = &challenge;
    m_state.SetState(State::Active);
    float left = window->GetTransform().Position().x + window->LocalRect().x + descTextWindowLeftOffset;
    float right = SetupProgress(challenge);
    Transform& text = descriptionText->GetTransform();
    text.SetPosition({(left + right) / 2, text.Position().y, text.Position().z});
    descriptionText->SetWidth(int(std::lround(right - left)));
    descriptionText->SetText(challenge.Description());
    SetLook(*normalDescriptionTextTheme);
    float height =
        descTextHeightBase + descTextHeightScale * (descriptionText->PrintedSize().y - descTextHeightSubtract);
    window->SetHeight(int(std::lround(std::max(descTextHeightMinimum, height))));
    timerSprite->GetObject().SetActive(true);
    timerFailSprite->GetObject().SetActive(false);
    failStrikeoutSprite->GetObject().SetActive(false);
}

float GUIPiece_GameNetChallenge::SetupProgress(const Challenge& challenge)
{
    auto leftOf = [](const Widget& widget) { return widget.GetTransform().Position().x + widget.LocalRect().x; };
    const auto* counted = challenge.As<Challenge_Count>();
    int count = counted ? counted->countRequirements.count : 0;
    bool hasMarks = count > 1 && count <= MostMarks, hasBar = !counted || count > MostMarks;
    countToggleList->GetObject().SetActive(hasMarks);
    barWindow->GetObject().SetActive(hasBar);
    m_lastCount = 0;
    if (hasBar)
        return leftOf(*barWindow) - descTextValueOffset;
    if (!hasMarks)
        return leftOf(*window) + float(window->Width()) - descTextWindowRightOffset;
    GUIElementList& marks = *countToggleList;
    marks.Resize(count);
    marks.ForEachElement<GUIElement_CommonToggleSprite>([](auto& mark) { mark.SetToggled(false, false); });
    marks.UpdateElementPositions();
    // The layout ends a whole step after the last mark's middle, but the mark only half a step after it.
    float step = marks.AccumulatedSizeOffset().x / float(count);
    return marks.GetTransform().Position().x + step * (float(count) - 0.5f) - descTextValueOffset;
}

void GUIPiece_GameNetChallenge::OnUpdate()
{
    using Status = BlackboardPlayer::ChallengeStatus;
    bool isOver = m_state.State() == State::Success || m_state.State() == State::Fail;
    // Once this dare is decided, a player's status of None already belongs to the next one.
    if (!m_challenge || (isOver && NetClient::Match().GetLocalPlayer().challengeStatus == Status::None))
        return;
    // What is done after that no longer counts.
    if (!isOver)
        UpdateProgress();
    UpdateStatus();
    UpdateTimer();
}

void GUIPiece_GameNetChallenge::UpdateProgress()
{
    if (barWindow->GetObject().IsActive()) {
        barCurrentFillSprite->SetFillAmount(m_challenge->CompletionRatio());
        barBestFillSprite->SetFillAmount(m_challenge->BestCompletionRatio());
    }
    auto* counted = m_challenge->As<Challenge_Count>();
    if (!counted || !countToggleList->GetObject().IsActive() || counted->Count() == m_lastCount)
        return;
    m_lastCount = counted->Count();
    // They are laid from right to left, and light up from left to right.
    int marks = countToggleList->ElementCount();
    for (int i = 0; i < marks; i++)
        countToggleList->GetElementAt<GUIElement_CommonToggleSprite>(i)->SetToggled(marks - i <= m_lastCount, true);
}

void GUIPiece_GameNetChallenge::UpdateStatus()
{
    using Status = BlackboardPlayer::ChallengeStatus;
    switch (NetClient::Match().GetLocalPlayer().challengeStatus) {
    case Status::None: SetLook(*normalDescriptionTextTheme); break;
    case Status::Failed: Fail(); break;
    case Status::Successful:
        SetLook(*completeDescriptionTextTheme);
        Tween::KillAll(*failStrikeoutSprite);
        failStrikeoutSprite->GetObject().SetActive(false);
        m_state.SetState(State::Success);
        break;
    }
}

void GUIPiece_GameNetChallenge::Fail()
{
    SetLook(*failDescriptionTextTheme);
    timerSprite->GetObject().SetActive(false);
    timerFailSprite->GetObject().SetActive(true);
    m_state.SetState(State::Fail);
    Object& strikeout = failStrikeoutSprite->GetObject();
    if (strikeout.IsActive())
        return;
    strikeout.SetActive(true);
    failStrikeoutSprite->SetWidth(failStrikeoutSprite->minWidth);
    Tween::KillAll(*failStrikeoutSprite);
    int width = std::min(failStrikeoutWidth, int(descriptionText->PrintedSize().x) + StrikeoutOverhang);
    Tween::Value(*failStrikeoutSprite, &Sprite::Width, &Sprite::SetWidth, width, failStrikeoutDuration);
}

void GUIPiece_GameNetChallenge::UpdateTimer()
{
    const ClientBlackboard& match = NetClient::Match();
    if (match.IsChallengeResolved())
        return;
    float remaining = std::max(0.0f, match.ChallengeEndTime() - match.GetCurrentGameTime());
    float duration = m_challenge->multiplayerRequirements.activeDuration;
    timerSprite->SetFillAmount(duration > 0 ? std::min(remaining / duration, 1.0f) : 0);
    if (remaining <= tickingSoundDelay && m_state.State() == State::Active)
        m_state.SetState(State::NearTimeout);
}

void GUIPiece_GameNetChallenge::SetLook(const GUILabelTheme& theme)
{
    if (!theme.MatchesLabel(*descriptionText))
        theme.ApplyToLabel(*descriptionText);
}

void GUIPiece_GameNetChallenge::OnStateEntered(State state)
{
    // For a dare not to do something, doing it is the failure, and the end of time is the success.
    bool failsOnComplete = NetClient::Instance() && NetClient::Match().ChallengeFailOnComplete();
    Ref<Sound> sound;
    if (state == State::NearTimeout)
        sound = tickingSound;
    else if (state == State::Fail)
        sound = failsOnComplete ? failedSound : timeoutSound;
    else if (state == State::Success)
        sound = failsOnComplete ? timeoutSound : completedSound;
    if (sound)
        SoundManager::PlaySound(sound, SoundGroup::UI);
}

void GUIPiece_GameNetChallenge::Flash(float speedScale)
{
    CancelFlash();
    m_flashTurns = 0;
    SoundManager::PlaySound(flashSound, SoundGroup::UI);
    Tween::Value(*flashWidget, &Widget::Alpha, &Widget::SetAlpha, 1, flashDuration / 2 / speedScale)
        .SetEase(Ease::QuadInOut)
        .SetLoops(flashCount * 2, Loop::BackAndForth)
        .OnLoop({this, &GUIPiece_GameNetChallenge::OnFlashTurned});
}

// A sound each time that it becomes brighter.
void GUIPiece_GameNetChallenge::OnFlashTurned()
{
    if (++m_flashTurns % 2 == 0)
        SoundManager::PlaySound(flashSound, SoundGroup::UI);
}

void GUIPiece_GameNetChallenge::CancelFlash()
{
    Tween::KillAll(*flashWidget);
    flashWidget->SetAlpha(0);
}

} // namespace vantrel
