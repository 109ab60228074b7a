#include "player/contacts/AvalancheDestroyable.h"

#include "engine/content/Fields.h"
#include "player/Chaser.h"
#include "player/PlayerManager.h"

namespace vantrel {

FIELDS(AvalancheDestroyable, category, mode, offset, destroyEffect)

void AvalancheDestroyable::OnFixedStep()
{
    if (Chaser::HasReached(GetTransform().ToWorld(offset)))
        Destroy(nullptr);
}

void AvalancheDestroyable::Destroy(Player* player)
{
    Pool::Spawn(destroyEffect.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
    if (mode == DestroyMode::Disable) {
        m_isGone = true;
        GetObject().SetActive(false);
    } else {
        Pool::Despawn(this);
    }
    if (player && !player->As<Player_Dead>())
        DestroyedByPlayer.Raise(*this, *player);
}

void AvalancheDestroyable::OnDespawn()
{
    if (std::exchange(m_isGone, false))
        GetObject().SetActive(true);
}

} // namespace vantrel
