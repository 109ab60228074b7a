// Counts the stars of everything there is to reach, and knows what was reached and not yet celebrated.
#pragma once

#include "core/Singleton.h"

namespace vantrel {

class IObjective;
class ItemSet;

class ChallengeManager : public Singleton<ChallengeManager> {
    COMPONENT(ChallengeManager, Singleton<ChallengeManager>)
public:
    // Whether the list shows itself when a run begins. Kept on this device.
    static bool AutoShowChallenges();
    static void SetAutoShowChallenges(bool autoShow);

    // As of the last count.
    int TotalMaxStars() const { return m_totalMaxStars; }
    int TotalCurrentStars() const { return m_totalCurrentStars; }
    bool HasAllStars() const { return m_totalCurrentStars >= m_totalMaxStars; }
    void CountStars();
    void CountStars(const ItemSet& itemSet);

    // Complete and not finalised, over all items and missions.
    std::vector<IObjective*> GetAllUnfinalisedObjectives() const;
    // Ticks it off and gives what it and the rank that it leads to bring. Saved together, or not at all.
    static void FinaliseObjective(IObjective& objective);
    // Of the present mission.
    void FinaliseStartingMounts();

private:
    int m_totalMaxStars = 0;
    int m_totalCurrentStars = 0;
};

} // namespace vantrel
