// A stone that somebody has put in the hero's way. It tells him whether it was any good.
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
    // So far behind him he has escaped.
    float clearedDistance = 8;
    // What the sender's name follows.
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
    // He has met it or got past it.
    bool m_isOver = false;
    // As he was before he ran into it.
    bool m_canHurt = false;
};

} // namespace vantrel
