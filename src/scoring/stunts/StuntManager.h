// Where stunts turn into points. It owns the detectors and the combo; the receiver of the points multiplies them.
#pragma once

#include "core/Singleton.h"
#include "save/Leaderboard.h"

namespace vantrel {

class Player;
class StuntManager;

// Notices one kind of stunt, and scores through the manager.
class Stunt : public Component {
    COMPONENT(Stunt, Component)
public:
    Ref<StuntManager> Manager;

    // Forgets what belongs to the run that has ended.
    virtual void OnReset() {}
    // The threat has the hero: what he had begun must not score later, not even after a second chance.
    virtual void OnCaught() { OnReset(); }

protected:
    // The first description whose key is the value, or null.
    template <class T>
    static const T* FindFirst(const std::vector<T>& descriptors, std::string T::*key, const std::string& value)
    {
        for (const T& one : descriptors)
            if (one.*key == value)
                return &one;
        return nullptr;
    }
};

class StuntManager : public Singleton<StuntManager> {
    COMPONENT(StuntManager, Singleton<StuntManager>)
public:
    static constexpr const char* MaxComboKey = "max_combo";

    std::vector<Ref<Stunt>> stunts;
    // The combo after the first stunt.
    int minCombo = 2;
    int uncappedMaxCombo = 12;
    int hardComboMultiplier = 4;

    // The points before the combo multiplies them, the combo, a term that describes the stunt, and whether it set the
    // hero on fire.
    Event<int, int, const std::string&, bool> PointsAdded;
    Event<> ComboBroken;

    // 0 without a manager.
    static int CurrentCombo() { return Instance() ? Instance()->m_combo : 0; }
    int Combo() const { return m_combo; }
    int MinCombo() const { return minCombo; }
    int MaxCombo() const;
    float ComboFillRatio() const { return FillRatio(m_combo); }
    float MaxComboFillRatio() const { return FillRatio(MaxCombo()); }

    void AddScore(int points, const std::string& description, int comboIncrease, bool ignited);
    void BreakCombo();
    // The highest combo that the player can reach from now on. A lower one than before changes nothing.
    static void IncreaseMaxCombo(int newMaxCombo);
    static bool IsBeyondMaxCombo(int combo);
    void ResetMaxCombo();
    // For missions with a limit of their own, in place of the highest combo that the player has earned.
    void SetTemporaryMaxCombo(int maxCombo) { m_temporaryMaxCombo = maxCombo; }
    void ClearTemporaryMaxCombo() { m_temporaryMaxCombo = 0; }
    void Reset();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override { Reset(); }

private:
    void OnDamageTaken(Player& previousPlayer, Player& player);
    void OnPlayerAdded(Player& player, Player* oldPlayer);
    void UpdateComboMultiplier(Difficulty difficulty);
    float FillRatio(int combo) const;

    std::vector<Ref<Stunt>> m_stuntInstances;
    // Once caught, the hero still rolls on through doors and past snowmen. That scores nothing.
    bool m_isCaught = false;
    int m_combo = 0;
    int m_comboMultiplier = 1;
    int m_temporaryMaxCombo = 0;
};

} // namespace vantrel
