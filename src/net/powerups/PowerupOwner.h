// On what a powerup has brought into the ride: who has sent it.
#pragma once

#include "core/Pool.h"

#include <string>

namespace vantrel {

class GUIWorldSpaceLabel;

class PowerupOwner : public Component, public DespawnReceiver {
    COMPONENT(PowerupOwner, Component)
public:
    Event<> OwnerPlayerUIDChanged;

    // 0 for nobody.
    int OwnerPlayerUID() const { return m_ownerPlayerUID; }
    void SetOwnerPlayerUID(int uid);
    // The sender's face and name follow the object until somebody hides them. Null where nobody has sent it, or a
    // stranger.
    GUIWorldSpaceLabel* AddLabel(const std::string& iconName, Object& followed, Vec3 offset, const char* what) const;

    void OnDespawn() override { m_ownerPlayerUID = 0; }

private:
    int m_ownerPlayerUID = 0;
};

} // namespace vantrel
