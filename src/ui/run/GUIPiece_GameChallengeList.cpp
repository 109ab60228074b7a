#include "ui/run/GUIPiece_GameChallengeList.h"

#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "missions/Mission.h"
#include "scoring/challenges/BasicChallenges.h"
#include "ui/run/GUIElement_GameChallenge.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "ui/run/GUIPiece_GameScore.h"

namespace vantrel {

FIELDS(GUIPiece_GameChallengeList, list, listWindow, listWindowHeightPadding, listTransition, listShowDuration,
       pauseTransition, progress, progressTransition, progressShowDuration)

void GUIPiece_GameChallengeList::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_stateMachine.StateEntered, &GUIPiece_GameChallengeList::OnStateEntered);
    ListenForLife(m_stateMachine.StateExited, &GUIPiece_GameChallengeList::OnStateExited);
    ListenForLife(m_stateMachine.StateUpdated, &GUIPiece_GameChallengeList::OnStateUpdated);
}

void GUIPiece_GameChallengeList::SetChallenges(const std::vector<Ref<Challenge>>& challenges, bool autoShow)
{
    auto isGone = [&](const Ref<Challenge>& challenge) { return !challenge || !Contains(challenges, challenge); };
    list->RemoveAllElements<GUIElement_GameChallenge>([&](auto& row) { return isGone(row.GetChallenge()); });
    std::erase_if(m_challengeInfoList, [&](const ChallengeInfo& info) { return isGone(info.challenge); });
    for (const Ref<Challenge>& challenge : challenges) {
        if (std::any_of(m_challengeInfoList.begin(), m_challengeInfoList.end(),
                        [&](const ChallengeInfo& info) { return info.challenge == challenge; }))
            continue;
        list->AddElement<GUIElement_GameChallenge>()->SetChallenge(challenge);
        m_challengeInfoList.push_back({challenge, challenge->CompletionRatio()});
    }
    list->UpdateElementPositions();
    if (!challenges.empty())
        listWindow->SetHeight(listWindowHeightPadding + list->ElementCount() * int(list->elementOffset.y));
    m_autoShow = autoShow;
    m_hasShownList = !autoShow;
    m_showingChallengeInfo = nullptr;
    m_stateMachine.SetState(State::Hidden);
}

void GUIPiece_GameChallengeList::ShowForGame()
{
    if (IsShowing()) {
        if (IsShowingList())
            m_stateMachine.SetState(State::HidingList);
    } else if (!m_challengeInfoList.empty()) {
        Show();
    }
    pauseTransition->Hide();
}

void GUIPiece_GameChallengeList::ShowForPause()
{
    Show();
    if (list->ElementCount() > 0)
        m_stateMachine.SetState(State::ShowingList);
    pauseTransition->Show();
}

void GUIPiece_GameChallengeList::OnHiding()
{
    // Once a photo or a second chance has hidden the list it comes again, but only where it came at the start, too.
    m_hasShownList = !m_autoShow;
    m_stateMachine.SetState(State::Hidden, true);
}

void GUIPiece_GameChallengeList::OnUpdate()
{
    UpdateProgress();
    m_stateMachine.UpdateState();
}

// Metres and seconds move in every frame, and many goals ask for a hundred jumps: only each quarter of the way is worth
// a look, and of what is counted each tenth, or nothing else would ever be seen in that corner.
static bool IsStep(const Challenge& challenge, float before, float now)
{
    float steps = challenge.As<Challenge_Count>() ? 10 : 4;
    // Lifted a little: a tenth that was rounded down still counts.
    auto passed = [steps](float ratio) { return std::floor(steps * ratio + 0.001f); };
    // The end always counts: a metre before 8,000 the last quarter has already been rounded up.
    return now >= 1 || passed(before) != passed(now);
}

void GUIPiece_GameChallengeList::UpdateProgress()
{
    for (ChallengeInfo& info : m_challengeInfoList) {
        if (!info.challenge)
            continue;
        const Challenge& challenge = *info.challenge;
        float ratio = challenge.CompletionRatio();
        // Progress that the player has lost isn't news, nor is what begins anew until it is more than before.
        if (ratio <= info.mostCompletionRatio)
            continue;
        float before = std::exchange(info.mostCompletionRatio, ratio);
        if (!IsStep(challenge, before, ratio) ||
            (challenge.hideRepeatProgress && ratio < challenge.BestCompletionRatio()))
            continue;
        // On his very first run the player hears only of goals that he has reached.
        info.shouldShow = info.shouldShow || ratio >= 1 || Mission::OverallRunCount() > 0;
    }
}

void GUIPiece_GameChallengeList::OnStateEntered(State state)
{
    if (state == State::ShowingList) {
        listTransition->Show();
    } else if (state == State::ShowingProgress) {
        progress->SetChallenge(m_showingChallengeInfo->challenge);
        progressTransition->Show();
    } else {
        return;
    }
    if (auto* coins = Get<GUIPiece_GameCoinCount>())
        coins->BlockAutoShow = true;
}

void GUIPiece_GameChallengeList::OnStateExited(State state, State)
{
    if (state == State::ShowingList)
        listTransition->Hide();
    else if (state == State::ShowingProgress)
        progressTransition->Hide();
    else
        return;
    if (auto* coins = Get<GUIPiece_GameCoinCount>())
        coins->BlockAutoShow = false;
}

void GUIPiece_GameChallengeList::OnStateUpdated(State state, float, float gameTime)
{
    if (state == State::Hidden)
        TakeNext();
    else if (state == State::ShowingList && (gameTime >= listShowDuration || GivesWay()))
        m_stateMachine.SetState(State::HidingList);
    else if (state == State::ShowingProgress)
        UpdatePopup(gameTime);
    else if ((state == State::HidingList && listTransition->IsHidden()) ||
             (state == State::HidingProgress && progressTransition->IsHidden()))
        m_stateMachine.SetState(State::Hidden);
}

// The names of stunts reach into the list, but not into the pause.
bool GUIPiece_GameChallengeList::GivesWay() const
{
    const auto* score = Get<GUIPiece_GameScore>();
    return score && score->IsPraising() && !pauseTransition->IsShowing();
}

void GUIPiece_GameChallengeList::TakeNext()
{
    if (!m_hasShownList && list->ElementCount() > 0 && !GivesWay()) {
        m_hasShownList = true;
        m_stateMachine.SetState(State::ShowingList, true);
        return;
    }
    auto next = std::find_if(m_challengeInfoList.begin(), m_challengeInfoList.end(),
                             [](const ChallengeInfo& info) { return info.challenge && info.shouldShow; });
    if (next == m_challengeInfoList.end())
        return;
    m_showingChallengeInfo = &*next;
    m_stateMachine.SetState(State::ShowingProgress);
}

void GUIPiece_GameChallengeList::UpdatePopup(float time)
{
    ChallengeInfo& shown = *m_showingChallengeInfo;
    if (std::exchange(shown.shouldShow, false))
        m_progressHideTime = time + progressShowDuration;
    // A challenge that is nearer to its end takes over.
    if (time >= m_progressHideTime ||
        std::any_of(m_challengeInfoList.begin(), m_challengeInfoList.end(), [&](const ChallengeInfo& other) {
            return other.shouldShow && other.mostCompletionRatio > shown.mostCompletionRatio;
        }))
        FinishPopup();
}

void GUIPiece_GameChallengeList::FinishPopup()
{
    auto shown = m_challengeInfoList.begin() + (m_showingChallengeInfo - m_challengeInfoList.data());
    std::rotate(shown, shown + 1, m_challengeInfoList.end());
    m_showingChallengeInfo = nullptr;
    m_stateMachine.SetState(State::HidingProgress);
}

} // namespace vantrel
