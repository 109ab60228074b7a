// A stone that somebody has put in the hero's way. The sender is told whether it was any good.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class GUIWorldSpaceLabel;
class Hazard;
class PowerupOwner;

class ObeliskBehaviour : public Component {
    COMPONENT(ObeliskBehaviour, Component)
public:
    std::string iconName = "gui_powerup_obelisk";
    std::string powerupPrefabName = "Powerup_Obelisk";
    // When it lies this far behind the hero, he has escaped.
    float clearedDistance = 8;
    // What the label with the sender's name follows.
    Needed<Object> ownerLabelAttachPoint;
    Vec3 ownerLabelOffset;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnDisabled() override { HideOwnerLabel(); }

private:
    void OnOwnerChanged();
    void OnHazardHit(bool wasDamageDone);
    void HideOwnerLabel();
    void Answer(bool wasPlayerHit) const;

    Ref<Hazard> m_hazard;
    Ref<PowerupOwner> m_powerupOwner;
    Ref<GUIWorldSpaceLabel> m_ownerLabel;
    // The hero has met it or got past it.
    bool m_isOver = false;
    // Whether it could hurt the hero right before he ran into it.
    bool m_canHurt = false;
};

} // namespace vantrel
