#include "player/contacts/AvalancheDestroyable.h"

#include "core/ParticleSystemUtils.h"
#include "engine/content/Fields.h"
#include "player/Chaser.h"
#include "player/Player.h"
#include "presentation/effects/FXEffects.h"

namespace vantrel {

FIELDS(AvalancheDestroyable, category, mode, offset, destroyEffect)

void AvalancheDestroyable::OnFixedStep()
{
    if (Chaser::HasReached(GetTransform().ToWorld(offset)))
        Destroy(nullptr);
}

void AvalancheDestroyable::Destroy(Player* player)
{
    const Object* effect =
        Pool::Spawn(destroyEffect.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
    // At once: the effect would begin by itself a moment after the prop has gone.
    if (auto* emission = effect ? effect->GetComponent<FXEmissionController>() : nullptr)
        emission->BeginEmission();
    ParticleSystemUtils::LeaveParticles(GetObject());
    if (mode == DestroyMode::Disable) {
        m_isGone = true;
        GetObject().SetActive(false);
    } else {
        Pool::Despawn(this);
    }
    if (player && !player->IsCaught())
        DestroyedByPlayer.Raise(*this, *player);
}

void AvalancheDestroyable::OnDespawn()
{
    if (std::exchange(m_isGone, false))
        GetObject().SetActive(true);
}

} // namespace vantrel
