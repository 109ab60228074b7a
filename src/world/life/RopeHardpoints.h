// Where ropes end. They are strung ahead of the camera, from each new post to one that already stands to its left.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "engine/system/Maths.h"
#include "engine/system/PerGame.h"
#include "engine/system/Random.h"

namespace vantrel {

class Rope;
class VisibilityMonitor;

// The left end of a rope, as long as nobody sees it.
class RopeHardpointSlave : public Component {
    COMPONENT(RopeHardpointSlave, Component)
public:
    Needed<VisibilityMonitor> visibilityMonitor;
    // An empty one fits all.
    std::string ropeCategory;
    Ref<Object> effectOnDetach;

    static const std::vector<RopeHardpointSlave*>& AvailableHardpoints() { return *s_availableHardpoints; }

    bool IsAttached() const { return m_isAttached; }
    bool CanAttach() const { return !m_isAttached && !m_isVisible; }
    void OnAttached() { m_isAttached = true; }
    void OnBecameVisible();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static inline PerGame<std::vector<RopeHardpointSlave*>> s_availableHardpoints;
    bool m_isAttached = false;
    bool m_isVisible = false;
};

// The right end. It looks for a left one once, right after it has come.
class RopeHardpointMaster : public Component {
    COMPONENT(RopeHardpointMaster, Component)
public:
    std::string ropeCategory;
    float minDistance = 10;
    float maxDistance = 80;
    // How much higher or lower the other end may be: near by, and at the greatest distance.
    float verticalToleranceFar = 20;
    float verticalToleranceNear = 4;
    float spawnChance = 1;
    Needed<Rope> ropePrefab;

    bool IsAttached() const { return m_isAttached; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void TryAttach();
    RopeHardpointSlave* FindAvailableSlave() const;
    bool IsWithinReach(const RopeHardpointSlave& slave) const;

    Ref<Rope> m_rope;
    bool m_isAttached = false;
    // The rope's chance, taken as the post appears, though the rope follows a frame later: so the same slope has the
    // same ropes.
    Random::State m_randomState;
};

// Posts without a rope are gone, or lie down, before they are seen.
class RopeAutoCullDetached : public Component {
    COMPONENT(RopeAutoCullDetached, Component)
public:
    enum class CullMode { Despawn, Destroy, Disable, Rotate };
    enum class RopeAttachMode { Any, MasterAndSlave };

    CullMode cullMode = CullMode::Despawn;
    Vec3 cullRotation;
    RopeAttachMode ropeAttachMode = RopeAttachMode::Any;
    std::vector<Ref<RopeHardpointMaster>> ropeMasters;
    std::vector<Ref<RopeHardpointSlave>> ropeSlaves;
    // Empty: the one on its object.
    Ref<VisibilityMonitor> visibilityMonitor;

    bool IsAttached() const;
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void OnBecameVisible();

    bool m_isCulled = false;
};

} // namespace vantrel
