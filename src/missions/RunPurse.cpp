#include "missions/RunPurse.h"

#include "missions/Products.h"
#include "save/SaveGameManager.h"

namespace vantrel {

int RunPurse::Worth(int count) { return count * Item_CoinDoubler::CoinMultiplier(); }

void RunPurse::AddCoins(int coins)
{
    m_coins += Worth(coins);
    TellChange();
}

void RunPurse::AddTokens(int tokens)
{
    m_tokens += Worth(tokens);
    TellChange();
}

int RunPurse::Commit()
{
    if (!SaveGameManager::IsLoaded())
        return 0;
    int coins = std::exchange(m_coins, 0);
    if (coins > 0)
        SaveGameManager::AddCoinsToCurrentDevice(coins);
    if (int tokens = std::exchange(m_tokens, 0); tokens > 0)
        SaveGameManager::AddTokensToCurrentDevice(tokens);
    TellChange();
    return coins;
}

// Written down at once, so that nobody rides for nothing by ending the game before the run does.
void RunPurse::PayFare()
{
    if (int fare = std::exchange(m_fare, 0); fare > 0 && SaveGameManager::IsLoaded()) {
        SaveGameManager::RemoveTokens(fare);
        SaveGameManager::Save();
    }
}

void RunPurse::TellChange() const
{
    if (SaveGameManager::IsLoaded())
        Changed.Raise(SaveGameManager::Coins() + m_coins, SaveGameManager::Tokens() + m_tokens);
}

} // namespace vantrel
