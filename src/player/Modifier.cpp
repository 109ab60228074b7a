#include "player/Modifier.h"

#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "player/PlayerManager.h"

namespace vantrel {

FIELDS(Modifier)
FIELDS(Modifier_PlayerBase, playerCategories, oneShot)

bool Modifier_PlayerBase::ShouldModifyPlayer(const Player& player) const
{
    return playerCategories.empty() || Contains(playerCategories, player.category);
}

void Modifier_PlayerBase::OnEnabled()
{
    Listen(PlayerManager::PlayerAdded, &Modifier_PlayerBase::OnPlayerAdded);
    Listen(PlayerManager::PlayerRemoved, &Modifier_PlayerBase::OnPlayerRemoved);
    m_hasApplied = false;
    // In the next frame, as the code that switches it on may have more to set up.
    Invoke(&Modifier_PlayerBase::DoInitialCheck, 0);
}

void Modifier_PlayerBase::OnDisabled()
{
    CancelInvokes();
    for (const Ref<Player>& player : std::exchange(m_modified, {}))
        if (player)
            RemoveFromPlayer(*player);
}

void Modifier_PlayerBase::DoInitialCheck()
{
    if (!m_hasApplied && Player::Instance())
        OnPlayerAdded(*Player::Instance(), nullptr);
}

void Modifier_PlayerBase::OnPlayerAdded(Player& player, Player*)
{
    if ((oneShot && m_hasApplied) || !ShouldModifyPlayer(player))
        return;
    ApplyToPlayer(player);
    m_modified.push_back(&player);
    m_hasApplied = true;
}

void Modifier_PlayerBase::OnPlayerRemoved(Player& player)
{
    if (std::erase(m_modified, Ref<Player>(&player)) > 0)
        RemoveFromPlayer(player);
}

} // namespace vantrel
