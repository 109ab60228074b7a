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
    // His face and name follow the object until somebody hides them. Null for nobody and for strangers.
    GUIWorldSpaceLabel* AddLabel(const std::string& iconName, Object& followed, Vec3 offset, const char* what) const;

    void OnDespawn() override { m_ownerPlayerUID = 0; }

private:
    int m_ownerPlayerUID = 0;
};

} // namespace vantrel
