// Coins and tokens that were won in a run and aren't in the save game yet, and what the player owes for the ride.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class RunPurse {
public:
    // How many coins and tokens the player has, with those that are still to be committed.
    static inline StaticEvent<int, int> Changed;
    // Several at once: where, and how many.
    static inline StaticEvent<Vec3, int> CoinsAdded;

    // How much the player gets for this many coins or tokens on the slope: more with the doubler.
    static int Worth(int count);
    void AddCoins(int coins);
    void AddTokens(int tokens);
    // Into the save game. Tells how many coins there were.
    int Commit();
    int PendingCoins() const { return m_coins; }
    int PendingTokens() const { return m_tokens; }

    // Tokens for the next run. They are paid when its hero is there: a player who closes the game on the way to him
    // keeps them.
    void SetFare(int tokens) { m_fare = tokens; }
    void PayFare();

private:
    void TellChange() const;

    int m_coins = 0;
    int m_tokens = 0;
    int m_fare = 0;
};

} // namespace vantrel
