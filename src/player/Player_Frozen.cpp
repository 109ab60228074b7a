#include "player/Player_Frozen.h"

#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(Player_Frozen, freezeTime, freezeDecayPerTap, delayBetweenTaps, breakOutEffect, breakOutKickForwardSpeed,
       breakOutKickUpSpeed, breakOutIgnitionLevel, cracksSprite, crackSounds)
FIELDS(Player_Sleeping, playerModel, delayBeforeWake, breakOutKickForwardSpeed, breakOutKickUpSpeed, breakOutEffect)

// The hero of the run comes out, as if the jump control were held. Null when there is nobody to become.
static Player* SetFree(Player& player, float kickForwardSpeed, float kickUpSpeed, FlamePowerup::Level ignitionLevel,
                       const Ref<Object>& effect)
{
    Player* prefab = PlayerManager::GetHeroPrefab();
    if (player.IsDisabling || !PlayerManager::CanReplace(player, prefab))
        return nullptr;
    Vec3 position = player.GetTransform().WorldPosition();
    Player* freed =
        player.GetUpAs(prefab, kickForwardSpeed, kickUpSpeed, player.GetActor().Velocity(), ignitionLevel, {});
    freed->GetActor().SetLiftInput(1);
    Instantiate(effect.Get(), position, freed->GetTransform().WorldRotation());
    return freed;
}

std::string Player_Frozen::FindFault() const
{
    return freezeTime > 0 ? Super::FindFault() : "freezeTime: expected more than 0 seconds";
}

void Player_Frozen::OnEnabled()
{
    Super::OnEnabled();
    m_tapTimer = 0;
    m_tapping = false;
    m_freezeTimer = freezeTime;
    ShowCracks();
}

void Player_Frozen::ShowCracks() const
{
    if (cracksSprite)
        cracksSprite->OwnMaterial().SetNumber("_Cutoff", freezeTime > 0 ? Clamp01(m_freezeTimer / freezeTime) : 0);
}

void Player_Frozen::OnFixedStep()
{
    Super::OnFixedStep();
    if (IsDisabling)
        return;
    if (m_tapTimer > 0)
        m_tapTimer -= Time::FixedStep;
    ShowCracks();
    if (m_freezeTimer > 0 && (m_freezeTimer -= Time::FixedStep) <= 0)
        BreakOut();
}

void Player_Frozen::SetLiftInput(float liftInput)
{
    Super::SetLiftInput(liftInput);
    bool wasTapping = std::exchange(m_tapping, liftInput == 1);
    if (!m_tapping || wasTapping || m_tapTimer > 0)
        return;
    m_freezeTimer -= freezeDecayPerTap;
    m_tapTimer = delayBetweenTaps;
    if (m_freezeTimer <= 0)
        BreakOut();
    else
        SoundManager::PlayRandomSound(crackSounds, SoundGroup::World);
}

bool Player_Frozen::Ignite(Level minIgnitionLevel)
{
    Super::Ignite(minIgnitionLevel);
    BreakOut();
    return true;
}

void Player_Frozen::BreakOut()
{
    if (!IsEnabled())
        return;
    if (Player* freed =
            SetFree(*this, breakOutKickForwardSpeed, breakOutKickUpSpeed, breakOutIgnitionLevel, breakOutEffect))
        OnPlayerBreakOut.Raise(*freed);
}

void Player_Sleeping::OnEnabled()
{
    Super::OnEnabled();
    m_wakeTimer = delayBeforeWake;
}

void Player_Sleeping::OnFixedStep()
{
    Super::OnFixedStep();
    if (IsDisabling || m_wakeTimer <= 0 || (m_wakeTimer -= Time::FixedStep) > 0)
        return;
    if (playerModel)
        playerModel->SetBool("sleep_wake", true);
}

bool Player_Sleeping::HandleDamageCollision(DamageFlags)
{
    if (!IsEnabled())
        return false;
    SetFree(*this, breakOutKickForwardSpeed, breakOutKickUpSpeed, Level::None, breakOutEffect);
    return true;
}

} // namespace vantrel
