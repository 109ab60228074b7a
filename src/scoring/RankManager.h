// The player's rank, which the stars of challenges raise.
#pragma once

#include "core/Singleton.h"
#include "save/Leaderboard.h"

namespace vantrel {

class RankManager : public Singleton<RankManager> {
    COMPONENT(RankManager, Singleton<RankManager>)
public:
    static inline StaticEvent<> Loaded;
    // 0 without a manager.
    static int Rank() { return Instance() ? Instance()->m_rank : 0; }
    static inline StaticEvent<Difficulty> DifficultyChanged;
    static Difficulty CurrentDifficulty() { return Difficulty::Easy; }

    void Load();

private:
    int m_rank = 0;
};

} // namespace vantrel
