#include "threats/MagnetBackpack.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/physics/Body2D.h"
#include "player/PlayerManager.h"
#include "presentation/models/BackpackNode.h"
#include "threats/Collectable.h"

namespace vantrel {

FIELDS(MagnetBackpack, backpack, applyEffectPrefab, activeEffectPrefab, expiryEffectPrefab)

void MagnetBackpack::OnCreated() { m_rigidbody = GetComponent<Body2D>(); }

void MagnetBackpack::OnEnabled()
{
    m_snapPosition = true;
    // A frame later, when the magnet has come to where the hero is.
    Invoke(&MagnetBackpack::SpawnEffects, 0);
}

void MagnetBackpack::SpawnEffects()
{
    Vec3 position = GetTransform().WorldPosition();
    Pool::Spawn(applyEffectPrefab.Get(), position);
    m_activeEffectInstance = Pool::Spawn(activeEffectPrefab.Get(), position);
}

void MagnetBackpack::OnLateFrame()
{
    Ref<Player> player = Player::Instance();
    if (!player)
        return;
    Vec3 position = player->GetTransform().WorldPosition();
    // Moved rather than set, its trigger also meets what lies on the way between two frames.
    if (std::exchange(m_snapPosition, false))
        m_rigidbody->SetPosition(position.XY());
    else
        m_rigidbody->MovePosition(position.XY());
    if (m_activeEffectInstance)
        m_activeEffectInstance->GetTransform().SetWorldPosition(position);

    Ref<BackpackNode> node = BackpackNode::Instance();
    backpack->SetActive(node != nullptr);
    if (node) {
        node->SetOccupied(true);
        backpack->GetTransform().SetWorldPosition(node->GetTransform().WorldPosition());
        backpack->GetTransform().SetWorldRotation(node->GetTransform().WorldRotation());
    }
}

void MagnetBackpack::OnTriggerEnter(Collider2D& other)
{
    auto* collectable = other.GetComponent<Collectable>();
    if (collectable && collectable->affectedByMagnet && PlayerManager::LivingPlayer())
        collectable->AttractToPlayer();
}

void MagnetBackpack::OnDisabled()
{
    CancelInvokes();
    if (Ref<BackpackNode> node = BackpackNode::Instance())
        node->SetOccupied(false);
    if (!m_activeEffectInstance)
        return;
    Pool::Despawn(std::exchange(m_activeEffectInstance, nullptr).Get());
    Pool::Spawn(expiryEffectPrefab.Get(), GetTransform().WorldPosition());
}

} // namespace vantrel
