// Counts the stars of everything there is to reach, and knows what was reached and not yet celebrated.
#pragma once

#include "core/Singleton.h"
#include "engine/system/Text.h"

#include <set>

namespace vantrel {

class Challenge;
class IObjective;
class ItemSet;
class Mission;
class Reward;
class SpeechBag;

class ChallengeManager : public Singleton<ChallengeManager> {
    COMPONENT(ChallengeManager, Singleton<ChallengeManager>)
public:
    // In a match, said by the first who has done what was asked.
    Ref<SpeechBag> speechOnFirstToComplete;

    // Whether the list shows itself when a run begins. Kept on this device.
    static bool AutoShowChallenges();
    static void SetAutoShowChallenges(bool autoShow);

    // As of the last count.
    int TotalMaxStars() const { return m_totalMaxStars; }
    int TotalCurrentStars() const { return m_totalCurrentStars; }
    bool HasAllStars() const { return m_totalCurrentStars >= m_totalMaxStars; }
    // "12/187"
    std::string StarsText() const { return Concat(m_totalCurrentStars, "/", m_totalMaxStars); }
    void CountStars();
    void CountStars(const ItemSet& itemSet);

    // Complete and not finalised, over all items and missions.
    std::vector<IObjective*> GetAllUnfinalisedObjectives() const;
    // Ticks it off and gives what it and the rank that it leads to bring. Saved together, or not at all.
    static void FinaliseObjective(IObjective& objective);
    // Those of the present mission that the player has earned.
    void FinaliseStartingMounts();
    // The name of the transaction keeps the player from getting it twice, even when he has begun anew.
    void Give(Reward& reward, const std::string& transactionId);
    // Whether the player got it on this computer, and hasn't yet seen it come out of its box.
    bool IsUnopened(const std::string& transactionId) const { return m_unopened.count(transactionId) > 0; }
    void SetOpened(const std::string& transactionId);

    // For trying out the game: these complete goals without a ride.
    static void DebugCompleteChallenges(const std::vector<Ref<Challenge>>& challenges);
    static void DebugCompleteChallenges(const ItemSet& itemSet);
    static void DebugCompleteMedals(Mission& mission);
    // Those of all items and main missions, with medals and starting mounts.
    void DebugCompleteChallenges();
    void DebugCompleteAll();
    // Reads all progress anew, and goes back to the title.
    static void DebugRefresh();
    static inline StaticEvent<> DebugRefreshed;
    // Completes as many challenges as there are stars missing to the next rank.
    void DebugCompleteCurrentLevel(bool finalise);
    void DebugCompleteCurrentMission(bool finalise, bool bothDirections);
    void DebugCompleteNextChallenge(bool finalise);

protected:
    void OnCreated() override;

private:
    void StoreUnopened() const;

    int m_totalMaxStars = 0;
    int m_totalCurrentStars = 0;
    // Transactions whose presents are still in their boxes. Kept on this device, as the player may leave before he has
    // opened all.
    std::set<std::string> m_unopened;
};

} // namespace vantrel
