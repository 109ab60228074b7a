#include "net/powerups/ObeliskBehaviour.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "net/SpeechBag.h"
#include "net/powerups/Powerup.h"
#include "net/powerups/PowerupManager.h"
#include "net/powerups/PowerupOwner.h"
#include "player/PlayerManager.h"
#include "player/contacts/Hazard.h"
#include "ui/core/GUIWorldSpaceLabel.h"
#include "world/life/ReactiveProps.h"

namespace vantrel {

FIELDS(ObeliskBehaviour, iconName, powerupPrefabName, clearedDistance, ownerLabelAttachPoint, ownerLabelOffset)

void ObeliskBehaviour::OnEnabled()
{
    Listen(PowerupManager::Ended, &ObeliskBehaviour::HideOwnerLabel);
    m_isOver = false;
    m_canHurt = false;
    m_hazard = GetComponent<Hazard>();
    m_powerupOwner = GetComponent<PowerupOwner>();
    if (m_hazard)
        Listen(m_hazard->OnHitCallback, &ObeliskBehaviour::OnHazardHit);
    else
        Log::Warning("Obelisk behaviour expected a Hazard component on the obelisk; return speech will not work");
    if (!GetComponent<Erupt>())
        Log::Warning("Obelisk behaviour expected an Erupt component");
    if (m_powerupOwner)
        Listen(m_powerupOwner->OwnerPlayerUIDChanged, &ObeliskBehaviour::OnOwnerChanged);
    else
        Log::Warning("Obelisk behaviour expected a PowerupOwner component on the obelisk; return speech and labels "
                     "will not work");
}

void ObeliskBehaviour::OnOwnerChanged()
{
    HideOwnerLabel();
    m_ownerLabel = m_powerupOwner->AddLabel(iconName, *ownerLabelAttachPoint, ownerLabelOffset, "obelisk");
}

void ObeliskBehaviour::HideOwnerLabel()
{
    if (m_ownerLabel)
        std::exchange(m_ownerLabel, nullptr)->HideLabel();
}

void ObeliskBehaviour::OnFixedStep()
{
    const Player* player = PlayerManager::LivingPlayer();
    // A player whose hero was caught needs no warning.
    if (!player)
        return HideOwnerLabel();
    if (m_isOver)
        return;
    m_canHurt = m_hazard && m_hazard->CanHurt(*player);
    if (GetTransform().WorldPosition().x > player->GetTransform().WorldPosition().x - clearedDistance)
        return;
    m_isOver = true;
    HideOwnerLabel();
    Answer(false);
}

void ObeliskBehaviour::OnHazardHit(bool wasDamageDone)
{
    if (m_isOver || !Player::Instance())
        return;
    m_isOver = true;
    HideOwnerLabel();
    Answer(wasDamageDone && m_canHurt);
}

void ObeliskBehaviour::Answer(bool wasPlayerHit) const
{
    if (!m_hazard || !m_powerupOwner)
        return Log::Warning("Components missing for obelisk; could not send return speech");
    if (m_powerupOwner->OwnerPlayerUID() == 0)
        return Log::Warning("No owner player for obelisk; could not send return speech");
    const Powerup* powerup = PowerupManager::FindPowerup(powerupPrefabName);
    if (!powerup)
        return Log::Warning("No powerup prefab found for obelisk; could not send return speech");
    if (SpeechBag* speech = wasPlayerHit ? powerup->speechOnHit : powerup->speechOnDenied)
        return speech->Speak(m_powerupOwner->OwnerPlayerUID());
    Log::Warning("No speech found for obelisk; could not send return speech for ", wasPlayerHit ? "hit" : "denied");
}

} // namespace vantrel
