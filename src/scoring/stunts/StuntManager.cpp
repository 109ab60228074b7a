#include "scoring/stunts/StuntManager.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "missions/Mission.h"
#include "player/PlayerManager.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "threats/RisingSoundEffect.h"
#include "threats/obstacles/Hurdle.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Stunt)
FIELDS(StuntManager, stunts, minCombo, uncappedMaxCombo, hardComboMultiplier)

void StuntManager::OnCreated()
{
    Super::OnCreated();
    ListenForLife(Location::Unloaded, &StuntManager::Reset);
    ListenForLife(RankManager::DifficultyChanged, &StuntManager::UpdateComboMultiplier);
    ListenForLife(SaveGameManager::ProgressReset, &StuntManager::ResetMaxCombo);
    RisingSoundEffect::FindPlaceInCombo = {this, [this] { return size_t(std::max(m_combo - minCombo, 0)); }};
    ListenForLife(Checkpoint::Passed, [this] { AddScore(Checkpoint::Score, "Checkpoint!", 1, false); });
    for (const Ref<Stunt>& stunt : stunts) {
        m_stuntInstances.push_back(TransformUtils::Instantiate(stunt.Get(), &GetTransform()));
        m_stuntInstances.back()->Manager = this;
    }
}

void StuntManager::OnEnabled()
{
    m_combo = 0;
    Listen(Player::DamageTaken, &StuntManager::OnDamageTaken);
    Listen(PlayerManager::PlayerAdded, &StuntManager::OnPlayerAdded);
}

void StuntManager::UpdateComboMultiplier(Difficulty difficulty)
{
    m_comboMultiplier = difficulty == Difficulty::Hard ? hardComboMultiplier : 1;
}

void StuntManager::Reset()
{
    m_combo = 0;
    UpdateComboMultiplier(RankManager::CurrentDifficulty());
    for (const Ref<Stunt>& stunt : m_stuntInstances)
        if (stunt)
            stunt->OnReset();
}

int StuntManager::MaxCombo() const
{
    if (m_temporaryMaxCombo != 0)
        return m_temporaryMaxCombo;
    int saved = SaveGameManager::IsLoaded() ? SaveGameManager::GetProperty(MaxComboKey, minCombo) : minCombo;
    return std::min(uncappedMaxCombo, saved) * m_comboMultiplier;
}

float StuntManager::FillRatio(int combo) const
{
    // With no room to grow it is full from the start.
    int room = m_comboMultiplier * uncappedMaxCombo - minCombo;
    return room > 0 ? float(combo - minCombo) / float(room) : 1;
}

void StuntManager::IncreaseMaxCombo(int newMaxCombo)
{
    if (!IsBeyondMaxCombo(newMaxCombo))
        return;
    Log::Info("Set new max: ", newMaxCombo);
    SaveGameManager::SetProperty(MaxComboKey, newMaxCombo);
}

bool StuntManager::IsBeyondMaxCombo(int combo)
{
    return SaveGameManager::IsLoaded() && SaveGameManager::GetProperty(MaxComboKey) < combo;
}

void StuntManager::ResetMaxCombo() { SaveGameManager::SetProperty(MaxComboKey, minCombo); }

void StuntManager::AddScore(int points, const std::string& description, int comboIncrease, bool ignited)
{
    if (!Mission::Instance() || m_isCaught)
        return;
    // A combo that stands above a lowered limit stays there.
    if (int most = MaxCombo(); comboIncrease > 0 && m_combo < most)
        m_combo = std::min(std::max(m_combo + comboIncrease, minCombo), most);
    PointsAdded.Raise(points, m_combo, description, ignited);
}

void StuntManager::BreakCombo()
{
    if (std::exchange(m_combo, 0) > 0)
        ComboBroken.Raise();
}

// A hero who is hurt but stays what he was keeps his combo.
void StuntManager::OnDamageTaken(Player& previousPlayer, Player& player)
{
    if (player.AlwaysBreakCombo() ||
        (player.category != previousPlayer.category && player.ModelCategory() != previousPlayer.ModelCategory()))
        BreakCombo();
}

void StuntManager::OnPlayerAdded(Player& player, Player*)
{
    m_isCaught = false;
    if (!player.IsCaught())
        return;
    for (const Ref<Stunt>& stunt : m_stuntInstances)
        if (stunt)
            stunt->OnCaught();
    m_isCaught = true;
}

} // namespace vantrel
