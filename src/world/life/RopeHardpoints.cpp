#include "world/life/RopeHardpoints.h"

#include "core/Pool.h"
#include "core/RandomUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "presentation/camera/VisibilityMonitor.h"
#include "world/life/Rope.h"

namespace vantrel {

FIELDS(RopeHardpointSlave, visibilityMonitor, ropeCategory, effectOnDetach)
FIELDS(RopeHardpointMaster, ropeCategory, minDistance, maxDistance, verticalToleranceFar, verticalToleranceNear,
       spawnChance, ropePrefab)
FIELDS(RopeAutoCullDetached, cullMode, cullRotation, ropeAttachMode, ropeMasters, ropeSlaves, visibilityMonitor)

void RopeHardpointSlave::OnEnabled()
{
    m_isAttached = m_isVisible = false;
    s_availableHardpoints->push_back(this);
    Listen(visibilityMonitor->BecameVisible, &RopeHardpointSlave::OnBecameVisible);
}

void RopeHardpointSlave::OnDisabled()
{
    std::erase(*s_availableHardpoints, this);
    if (m_isAttached)
        TransformUtils::SpawnAt(effectOnDetach.Get(), &GetTransform());
}

void RopeHardpointSlave::OnBecameVisible()
{
    m_isVisible = true;
    std::erase(*s_availableHardpoints, this);
}

void RopeHardpointMaster::OnEnabled()
{
    m_isAttached = false;
    for (uint32_t& word : m_randomState.s)
        word = uint32_t(Random::Range(1, std::numeric_limits<int>::max()));
    Invoke(&RopeHardpointMaster::TryAttach, 0);
}

void RopeHardpointMaster::OnDisabled()
{
    CancelInvoke(&RopeHardpointMaster::TryAttach);
    Pool::Despawn(std::exchange(m_rope, {}).Get());
}

void RopeHardpointMaster::TryAttach()
{
    SeededSection seeded(m_randomState, this);
    if (Random::Value() > spawnChance)
        return;
    RopeHardpointSlave* slave = FindAvailableSlave();
    Rope* rope = slave ? Pool::Spawn(ropePrefab.Get(), slave->GetTransform().WorldPosition()) : nullptr;
    if (!rope)
        return;
    m_isAttached = rope->Attach(*this, *slave);
    if (m_isAttached)
        m_rope = rope;
    else
        Pool::Despawn(rope);
}

RopeHardpointSlave* RopeHardpointMaster::FindAvailableSlave() const
{
    std::vector<RopeHardpointSlave*> found;
    for (RopeHardpointSlave* slave : RopeHardpointSlave::AvailableHardpoints())
        if (slave->CanAttach() && IsWithinReach(*slave))
            found.push_back(slave);
    return Random::Pick(found);
}

bool RopeHardpointMaster::IsWithinReach(const RopeHardpointSlave& slave) const
{
    if (!ropeCategory.empty() && !slave.ropeCategory.empty() && ropeCategory != slave.ropeCategory)
        return false;
    Vec3 place = GetTransform().WorldPosition(), other = slave.GetTransform().WorldPosition();
    float distance = place.x - other.x, height = std::fabs(place.y - other.y);
    if (distance < minDistance || distance > maxDistance || height > verticalToleranceFar)
        return false;
    float share = maxDistance > minDistance ? distance / (maxDistance - minDistance) : 1;
    // The question that takes longest comes last.
    return height <= Lerp(verticalToleranceNear, verticalToleranceFar, share) &&
           !ropePrefab->WouldCollide(place, other);
}

std::string RopeAutoCullDetached::FindFault() const
{
    return visibilityMonitor || GetComponent<VisibilityMonitor>() ? ""
                                                                  : "needs a VisibilityMonitor, here or as its field";
}

void RopeAutoCullDetached::OnCreated()
{
    if (!visibilityMonitor)
        visibilityMonitor = GetComponent<VisibilityMonitor>();
    if (std::erase_if(ropeMasters, [](auto& master) { return !master; }) > 0)
        Log::Error("Null rope master for: ", Name());
}

void RopeAutoCullDetached::OnEnabled()
{
    m_isCulled = false;
    if (visibilityMonitor)
        Listen(visibilityMonitor->BecameVisible, &RopeAutoCullDetached::OnBecameVisible);
}

bool RopeAutoCullDetached::IsAttached() const
{
    auto isAttached = [](const auto& end) { return end && end->IsAttached(); };
    bool hasMaster = std::any_of(ropeMasters.begin(), ropeMasters.end(), isAttached);
    bool hasSlave = std::any_of(ropeSlaves.begin(), ropeSlaves.end(), isAttached);
    return ropeAttachMode == RopeAttachMode::Any ? hasMaster || hasSlave : hasMaster && hasSlave;
}

void RopeAutoCullDetached::OnBecameVisible()
{
    if (m_isCulled || IsAttached())
        return;
    m_isCulled = true;
    switch (cullMode) {
    case CullMode::Despawn: return Pool::Despawn(this);
    case CullMode::Destroy: return Destroy(&GetObject());
    case CullMode::Disable:
        GetObject().SetActive(false);
        for (const Ref<RopeHardpointSlave>& slave : ropeSlaves)
            if (slave)
                slave->OnBecameVisible();
        return;
    case CullMode::Rotate:
        GetTransform().SetWorldRotation(Quat::Euler(cullRotation) * GetTransform().WorldRotation());
        return;
    }
}

} // namespace vantrel
