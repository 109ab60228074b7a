#include "ui/front/GUILeaderboard.h"

#include "core/DataUtils.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "save/SaveGameManager.h"
#include "ui/front/GUIPlayerName.h"

namespace vantrel {

FIELDS(GUIElement_CommonLeaderboardEntry, rankLabel, iconSprite, medalSprite, playerNameLabel, scoreLabel,
       normalPlayerNameTheme, medalPlayerNameTheme, medalCompletePlayerNameTheme, dummyPlayerNameTheme,
       difficultySprite, hardDifficultySpriteName, rewardSprite, customRewardSpriteName, customCompleteRewardSpriteName,
       starRewardSpriteName, starCompleteRewardSpriteName, highlightSprite, highlightIconSize)
FIELDS(GUILeaderboard, entryList, noEntriesObject, loadingTransition, errorObject, noFriendsObject, errorLabel,
       errorLabelText, scrollPanel, autoScroll, scrollCollider, scrollPanelFadeInDuration, scrollPanelFadeEaseType,
       localScopeButton, friendsScopeButton, globalScopeButton, scopeButtonsHeight)

void GUIElement_CommonLeaderboardEntry::Setup(int rank, const ILeaderboardEntry& entry, LeaderboardUnits units,
                                              const std::string& playerName, bool highlight)
{
    rankLabel->SetText(Concat(rank, "."));
    playerNameLabel->SetText(playerName);
    GetPlayerNameTheme(entry).ApplyToLabel(*playerNameLabel);
    bool isMedal = entry.Category() == LeaderboardEntryCategory::Medal;
    rewardSprite->GetObject().SetActive(false);
    if (isMedal && entry.Medal())
        ShowReward(*entry.Medal());
    medalSprite->GetObject().SetActive(isMedal);
    iconSprite->GetObject().SetActive(!isMedal);
    if (!entry.IconName().empty())
        (isMedal ? medalSprite : iconSprite)->SetSpriteName(entry.IconName());
    scoreLabel->SetText(LeaderboardUnitsExtensions::FormatScore(units, entry.Score()));
    difficultySprite->SetSpriteName(hardDifficultySpriteName);
    difficultySprite->GetObject().SetActive(entry.GetDifficulty() == Difficulty::Hard);
    highlightSprite->GetObject().SetActive(highlight);
    if (highlight)
        iconSprite->SetSize(highlightIconSize, highlightIconSize);
}

void GUIElement_CommonLeaderboardEntry::ShowReward(const MissionMedal& medal)
{
    if (medal.IsFinalised() || (!medal.reward && medal.rewardStars == 0))
        return;
    const std::string names[][2] = {{starRewardSpriteName, starCompleteRewardSpriteName},
                                    {customRewardSpriteName, customCompleteRewardSpriteName}};
    rewardSprite->SetSpriteName(names[medal.reward ? 1 : 0][medal.IsComplete()]);
    rewardSprite->GetObject().SetActive(true);
}

const GUILabelTheme& GUIElement_CommonLeaderboardEntry::GetPlayerNameTheme(const ILeaderboardEntry& entry) const
{
    const MissionMedal* medal = entry.Medal();
    switch (entry.Category()) {
    case LeaderboardEntryCategory::Dummy: return *dummyPlayerNameTheme;
    case LeaderboardEntryCategory::Medal:
        return medal && medal->IsFinalised()  ? *dummyPlayerNameTheme
               : medal && medal->IsComplete() ? *medalCompletePlayerNameTheme
                                              : *medalPlayerNameTheme;
    default: return *normalPlayerNameTheme;
    }
}

void GUILeaderboard::OnCreated()
{
    auto lead = [this](GUIButton& button, LeaderboardScope scope) {
        ListenForLife(button.Clicked, [this, scope](GUIButton&) {
            if (scope != m_leaderboardScope)
                SetScope(scope);
        });
    };
    lead(*localScopeButton, LeaderboardScope::Local);
    lead(*friendsScopeButton, LeaderboardScope::Friends);
    lead(*globalScopeButton, LeaderboardScope::Global);
}

void GUILeaderboard::ListenToGroup()
{
    if (!m_leaderboardGroup)
        return;
    Listen(m_leaderboardGroup->LocalLeaderboardLoaded, &GUILeaderboard::OnLocalLoaded);
    Listen(m_leaderboardGroup->FriendsLeaderboardLoaded, &GUILeaderboard::OnFriendsLoaded);
    Listen(m_leaderboardGroup->GlobalLeaderboardLoaded, &GUILeaderboard::OnGlobalLoaded);
}

void GUILeaderboard::Setup(std::shared_ptr<LeaderboardGroup> leaderboardGroup, LeaderboardScope scope,
                           std::shared_ptr<ILeaderboardEntry> recentEntry)
{
    if (m_leaderboardGroup) {
        Unlisten(m_leaderboardGroup->LocalLeaderboardLoaded, &GUILeaderboard::OnLocalLoaded);
        Unlisten(m_leaderboardGroup->FriendsLeaderboardLoaded, &GUILeaderboard::OnFriendsLoaded);
        Unlisten(m_leaderboardGroup->GlobalLeaderboardLoaded, &GUILeaderboard::OnGlobalLoaded);
    }
    m_leaderboardGroup = std::move(leaderboardGroup);
    m_recentEntry = std::move(recentEntry);
    ListenToGroup();
    auto offer = [this](GUIButton& button, LeaderboardScope one) {
        bool isThere = m_leaderboardGroup && m_leaderboardGroup->HasLeaderboard(one);
        button.GetObject().SetActive(isThere);
        return isThere;
    };
    bool hasFriends = offer(*friendsScopeButton, LeaderboardScope::Friends);
    bool hasWorld = offer(*globalScopeButton, LeaderboardScope::Global);
    // With one scope there is nothing to choose from, and the rows take the room of its button.
    localScopeButton->GetObject().SetActive(hasFriends || hasWorld);
    GrowRows(hasFriends || hasWorld ? 0 : scopeButtonsHeight);
    SetScope(scope);
}

void GUILeaderboard::GrowRows(float height)
{
    float more = height - std::exchange(m_rowsGrowth, height);
    scrollPanel->clipSize.y += more;
    for (Component* part : std::initializer_list<Component*>{scrollPanel, entryList})
        part->GetTransform().SetPosition(part->GetTransform().Position() + Vec3{0, more / 2, 0});
}

void GUILeaderboard::SetScope(LeaderboardScope scope)
{
    m_leaderboardScope = scope;
    localScopeButton->SetSelected(scope == LeaderboardScope::Local);
    friendsScopeButton->SetSelected(scope == LeaderboardScope::Friends);
    globalScopeButton->SetSelected(scope == LeaderboardScope::Global);
    Tween::KillAll(*scrollPanel);
    scrollPanel->SetAlpha(0);
    for (Object* notice : {errorObject.Get(), noEntriesObject.Get(), noFriendsObject.Get()})
        notice->SetActive(false);
    loadingTransition->Show();
    if (m_leaderboardGroup)
        m_leaderboardGroup->LoadLeaderboard(scope);
    else
        UpdateEntries(CustomDataLeaderboard({}, {}), OnlineClient::Result::OK);
}

void GUILeaderboard::OnLocalLoaded(const ILeaderboard& board)
{
    if (m_leaderboardScope == LeaderboardScope::Local)
        UpdateEntries(board, OnlineClient::Result::OK);
}

void GUILeaderboard::OnFriendsLoaded(const LoadedLeaderboard& loaded)
{
    if (m_leaderboardScope == LeaderboardScope::Friends)
        UpdateEntries(loaded.board, loaded.result);
}

void GUILeaderboard::OnGlobalLoaded(const LoadedLeaderboard& loaded)
{
    if (m_leaderboardScope == LeaderboardScope::Global)
        UpdateEntries(loaded.board, loaded.result);
}

void GUILeaderboard::UpdateEntries(const ILeaderboard& board, OnlineClient::Result result)
{
    loadingTransition->SnapHide();
    scrollCollider->SetActive(false);
    scrollPanel->ResetPosition();
    entryList->ClearElements();
    if (result != OnlineClient::Result::OK) {
        errorObject->SetActive(true);
        GUIUtils::SetTerm(*errorLabel, errorLabelText,
                          GUIUtils::GetTermTranslation(OnlineClient::GetDisplayErrorMessage(result)));
        return;
    }
    if (board.EntryCount() == 0)
        return noEntriesObject->SetActive(true);
    // The account names friends, but not their scores.
    if (m_leaderboardScope == LeaderboardScope::Friends)
        return noFriendsObject->SetActive(true);
    int target = -1;
    for (int i = 0; i < board.EntryCount(); i++) {
        auto entry = board.GetEntry(i);
        bool isHighlighted = IsHighlighted(*entry, target < 0);
        if (isHighlighted)
            target = i;
        entryList->AddElement<GUIElement_CommonLeaderboardEntry>()->Setup(i + 1, *entry, board.Units(), NameOf(*entry),
                                                                          isHighlighted);
    }
    entryList->UpdateElementPositions();
    scrollCollider->SetActive(true);
    ScrollTo(target);
    Tween::Value(*scrollPanel, &Panel::Alpha, &Panel::SetAlpha, 1, scrollPanelFadeInDuration)
        .SetEase(scrollPanelFadeEaseType);
}

// Marks the player's own scores: after a run those with its name and score, otherwise only his best.
bool GUILeaderboard::IsHighlighted(const ILeaderboardEntry& entry, bool isFirst) const
{
    if (m_leaderboardScope == LeaderboardScope::Global)
        return entry.PlayerId() == RunScores::LocalPlayerId;
    if (!m_recentEntry)
        return isFirst && entry.Category() == LeaderboardEntryCategory::SaveGame;
    return m_recentEntry->Category() == LeaderboardEntryCategory::SaveGame && entry.Score() == m_recentEntry->Score() &&
           entry.PlayerName() == m_recentEntry->PlayerName();
}

std::string GUILeaderboard::NameOf(const ILeaderboardEntry& entry) const
{
    bool isOwn = m_leaderboardScope == LeaderboardScope::Global && entry.PlayerId() == RunScores::LocalPlayerId;
    std::string name = isOwn ? GUIPlayerName::GetCurrentPlayerName() : GUIPlayerName::Shown(entry.PlayerName());
    ItemSet* costumes = ItemManager::Instance() ? ItemManager::Instance()->GetItemSet("costume") : nullptr;
    if (!name.empty() || !costumes)
        return name;
    // An entry without a name gets that of the costume whose face it shows.
    Ref<Item> costume = ListUtils::Find(costumes->items, [&](const Ref<Item>& one) {
        return !entry.IconName().empty() && one->iconName == entry.IconName();
    });
    if (!costume)
        costume = costumes->DefaultItem();
    return costume ? GUIUtils::GetTermTranslation(costume->displayName) : name;
}

void GUILeaderboard::ScrollTo(int row)
{
    scrollPanel->ResetPosition();
    if (autoScroll)
        autoScroll->ResetDelay();
    // Scrolls by whole rows, so that the one above this is seen, too. They are counted, as a board that has yet to pop
    // in can't be measured.
    int seen = int(scrollPanel->clipSize.y / std::fabs(entryList->elementOffset.y));
    int above = std::min(row - 1, entryList->ElementCount() - seen);
    if (above > 0)
        scrollPanel->MoveRelative(entryList->elementOffset.XY() * float(-above));
    scrollPanel->RestrictWithinBounds(true);
}

} // namespace vantrel
