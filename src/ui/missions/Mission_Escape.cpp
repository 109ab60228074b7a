#include "ui/missions/Mission_Escape.h"

#include "core/DataUtils.h"
#include "core/ParticleSystemUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "player/Player.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "scoring/stunts/StuntManager.h"
#include "ui/run/GUIPiece_GameChallengeList.h"
#include "ui/run/GUIPiece_GameNotification.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "world/Location.h"
#include "world/TerrainChunk.h"

namespace vantrel {

FIELDS(Mission_Escape, threatStartDistance, scorePerDistance, scorePerDistanceHard, scorePerCollectable,
       challengeIncrementEffectPrefab, challengeIncrementEffectDuration)

void Mission_Escape::OnInstantiated()
{
    Super::OnInstantiated();
    m_incrementEffect = TransformUtils::Instantiate(challengeIncrementEffectPrefab.Get(), &GetTransform());
    DisableChallengeIncrementEffect();
}

void Mission_Escape::OnStartMission()
{
    Super::OnStartMission();
    bool isEasy = RankManager::CurrentDifficulty() == Difficulty::Easy;
    m_currentScorePerDistance = float(isEasy ? scorePerDistance : scorePerDistanceHard);
    m_lastDistance = 0;
    CreateActiveChallenges(GenerateChallengeList());
    m_hasShownInitialChallenges = false;
}

void Mission_Escape::OnStopMission(StopMissionResult result)
{
    ClearActiveChallenges();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameChallengeList>())
        piece->Hide();
    Super::OnStopMission(result);
}

void Mission_Escape::OnGameScreenOpening(GUIScreen& screen)
{
    Super::OnGameScreenOpening(screen);
    auto* piece = GUIPiece::Get<GUIPiece_GameChallengeList>();
    if (!piece)
        return;
    if (!std::exchange(m_hasShownInitialChallenges, true))
        piece->SetChallenges(m_activeChallenges, OverallRunCount() > 0 && ChallengeManager::AutoShowChallenges());
    piece->ShowForGame();
}

void Mission_Escape::OnPauseScreenOpening(GUIScreen& screen)
{
    Super::OnPauseScreenOpening(screen);
    if (auto* piece = GUIPiece::Get<GUIPiece_GameChallengeList>(); piece && !m_activeChallenges.empty())
        piece->ShowForPause();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameNotification>())
        piece->ShowForPause();
}

void Mission_Escape::OnTrickShotScreenOpening(GUIScreen& screen)
{
    Super::OnTrickShotScreenOpening(screen);
    if (static_cast<GUIScreen_GamePhoto&>(screen).IsAutomaticPhoto())
        return;
    if (auto* piece = GUIPiece::Get<GUIPiece_GameChallengeList>())
        piece->Hide();
}

void Mission_Escape::OnGameDeadScreenOpening(GUIScreen& screen)
{
    Super::OnGameDeadScreenOpening(screen);
    if (auto* piece = GUIPiece::Get<GUIPiece_GameChallengeList>())
        piece->Hide();
}

void Mission_Escape::OnUpdateMission()
{
    // The effect follows the hero. Left where it began, it would be far behind him before it shines.
    if (const Player* player = Player::Instance(); player && m_incrementEffect)
        m_incrementEffect->GetTransform().SetWorldPosition(player->GetTransform().WorldPosition());
    if (m_currentScorePerDistance <= 0)
        return;
    // Metres are paid at the combo that runs while they are covered.
    int distance = CurrentDistance();
    AddScoreFloat(m_currentScorePerDistance * float(distance - m_lastDistance) *
                  float(std::max(1, StuntManager::CurrentCombo())));
    m_lastDistance = distance;
}

void Mission_Escape::OnIncrementCoinCount(int count)
{
    if (scorePerCollectable > 0)
        AddScore(count * scorePerCollectable * std::max(1, StuntManager::CurrentCombo()), false);
}

void Mission_Escape::InvokeSpawnPlayer()
{
    Super::InvokeSpawnPlayer();
    Location::Instance()->SpawnThreat(StartPos().x + threatStartDistance);
}

Mission::ChallengeList Mission_Escape::GenerateChallengeList() const
{
    ChallengeList list;
    auto add = [&](const ChallengeList& candidates, size_t most, auto fits) {
        for (const Ref<Challenge>& challenge : candidates) {
            if (list.size() >= MaxActiveChallenges || most == 0)
                break;
            if (!challenge->IsComplete() && !Contains(list, challenge) && fits(*challenge)) {
                list.push_back(challenge);
                most--;
            }
        }
    };
    auto isPlayable = [](const Challenge& challenge) { return challenge.HasBasicRequirements(); };
    auto isOfThisDirection = [isMirrored = Loadout().MirrorMode()](const Challenge& challenge) {
        return challenge.mirrorMode == isMirrored && challenge.HasBasicRequirements();
    };
    auto addFromItems = [&](size_t most) {
        if (Ref<ItemManager> items = ItemManager::Instance())
            for (const ItemSet& set : items->itemSets)
                if (const Item* item = set.EquippedItem())
                    add(item->challenges, most, isPlayable);
    };
    addFromItems(1);
    add(challenges, 1, isOfThisDirection);
    addFromItems(MaxActiveChallenges);
    add(challenges, MaxActiveChallenges, isOfThisDirection);
    add(challenges, MaxActiveChallenges, [&](const Challenge& challenge) { return !isPlayable(challenge); });
    return list;
}

void Mission_Escape::CreateActiveChallenges(const ChallengeList& templates)
{
    for (const Ref<Challenge>& challenge : templates)
        m_activeChallenges.push_back(InstantiateChallenge(*challenge, true));
}

void Mission_Escape::ClearActiveChallenges()
{
    for (const Ref<Challenge>& challenge : std::exchange(m_activeChallenges, {}))
        DestroyChallenge(challenge);
}

bool Mission_Escape::IsChallengeActive(const Challenge& challenge) const
{
    return ListUtils::FindByName(m_activeChallenges, challenge.Name()) != nullptr;
}

Mission_Escape::Flags Mission_Escape::CalculateChallengeFlags()
{
    Flags flags;
    if (Ref<ItemManager> items = ItemManager::Instance())
        for (const ItemSet& set : items->itemSets)
            if (const Item* item = set.EquippedItem())
                ListUtils::AddRangeUnique(flags, item->challengeFlags.Value());
    return flags;
}

Mission_Escape::Flags Mission_Escape::CalculateChallengeFlags(const TerrainChunkSet& curveSet)
{
    Flags flags;
    // Sets lead to each other in circles.
    std::vector<const TerrainChunkSet*> sets{&curveSet};
    for (size_t i = 0; i < sets.size(); i++) {
        for (const Ref<TerrainChunk>& chunk : sets[i]->chunks)
            ListUtils::AddRangeUnique(flags, chunk->spawnSettings.challengeFlags.Value());
        for (const Ref<TerrainChunkSet>& next : sets[i]->nextChunkSets)
            if (!Contains(sets, next.Get()))
                sets.push_back(next);
    }
    return flags;
}

void Mission_Escape::OnChallengeIncrement(Challenge& challenge)
{
    Super::OnChallengeIncrement(challenge);
    if (!Player::Instance() || !m_incrementEffect)
        return;
    ParticleSystemUtils::EnableEmission(*m_incrementEffect);
    CancelInvoke(&Mission_Escape::DisableChallengeIncrementEffect);
    Invoke(&Mission_Escape::DisableChallengeIncrementEffect, challengeIncrementEffectDuration);
}

void Mission_Escape::DisableChallengeIncrementEffect()
{
    if (m_incrementEffect)
        ParticleSystemUtils::DisableEmission(*m_incrementEffect);
}

} // namespace vantrel
