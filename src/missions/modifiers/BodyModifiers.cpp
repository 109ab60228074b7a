#include "missions/modifiers/BodyModifiers.h"

#include "engine/content/Fields.h"
#include "player/Actor_Snowball.h"
#include "player/Player_Piledrive.h"
#include "player/Player_Snowball.h"
#include "player/Player_Tumble.h"
#include "threats/Threat.h"

namespace vantrel {

FIELDS(Modifier_PlayerMaxSpeed, maxSpeedToAdd)
FIELDS(Modifier_PlayerEscapeBoost, threatDistance, maxSpeedToAdd, groundAccelerationToAdd)
FIELDS(Modifier_PlayerGravity, gravityMultiplier)
FIELDS(Modifier_PlayerGroundAcceleration, accelerationToAdd)
FIELDS(Modifier_PlayerJump, jumpImpulseToAdd)
FIELDS(Modifier_PlayerGlide, lateralDragToAdd)
FIELDS(Modifier_PlayerInputRotationSpeed, inputRotationSpeedToAdd)
FIELDS(Modifier_PlayerHardLanding, speedToAdd)
FIELDS(Modifier_PlayerSnowball, lifetimeMultiplier, growRateMultiplier)
FIELDS(Modifier_PlayerAttachNode, attachNodeName, locked)
FIELDS(Modifier_PlayerRecovery, recoveryTimeToAdd)

// Null for what flies, rolls or is stuck.
static Actor_Skier* SkierOf(const Player& player) { return player.GetActor().As<Actor_Skier>(); }

void Modifier_PlayerMaxSpeed::Hook(Player& player, bool on)
{
    Super::Hook(player.GetActor().basePhysics.maxSpeed.addCallback, this, &Modifier_PlayerMaxSpeed::ModifyMaxSpeed, on);
}

void Modifier_PlayerEscapeBoost::OnFrame()
{
    Ref<Player> player = Player::Instance();
    Ref<Threat> threat = Threat::Instance();
    m_ratio = player && threat ? 1 - Clamp01(threatDistance.GetNormalisedValue(
                                         threat->GetDistanceToPoint(player->GetTransform().WorldPosition())))
                               : 0;
}

void Modifier_PlayerEscapeBoost::Hook(Player& player, bool on)
{
    using Self = Modifier_PlayerEscapeBoost;
    Super::Hook(player.GetActor().basePhysics.maxSpeed.addCallback, this, &Self::ModifyMaxSpeed, on);
    if (Actor_Skier* skier = SkierOf(player))
        Super::Hook(skier->groundPhysics.acceleration.addCallback, this, &Self::ModifyGroundAcceleration, on);
}

void Modifier_PlayerGravity::Hook(Player& player, bool on)
{
    Super::Hook(player.GetActor().basePhysics.gravityScale.multiplyCallback, this,
                &Modifier_PlayerGravity::ModifyGravity, on);
}

void Modifier_PlayerGroundAcceleration::Hook(Player& player, bool on)
{
    if (Actor_Skier* skier = SkierOf(player))
        Super::Hook(skier->groundPhysics.acceleration.addCallback, this,
                    &Modifier_PlayerGroundAcceleration::ModifyGroundAcceleration, on);
}

void Modifier_PlayerJump::Hook(Player& player, bool on)
{
    if (Actor_Skier* skier = SkierOf(player))
        for (ModifiableFloat* impulse : {&skier->minJumpImpulse, &skier->maxJumpImpulse})
            Super::Hook(impulse->addCallback, this, &Modifier_PlayerJump::ModifyJumpImpulse, on);
}

void Modifier_PlayerGlide::Hook(Player& player, bool on)
{
    if (Actor_Skier* skier = SkierOf(player))
        for (ModifiableFloat* drag : {&skier->airPhysics.minLateralDrag, &skier->airPhysics.maxLateralDrag})
            Super::Hook(drag->addCallback, this, &Modifier_PlayerGlide::ModifyLateralDrag, on);
}

void Modifier_PlayerInputRotationSpeed::Hook(Player& player, bool on)
{
    if (Actor_Skier* skier = SkierOf(player))
        for (ModifiableFloat* speed :
             {&skier->airPhysics.minInputRotationSpeed, &skier->airPhysics.maxInputRotationSpeed})
            Super::Hook(speed->addCallback, this, &Modifier_PlayerInputRotationSpeed::ModifyInputRotationSpeed, on);
}

void Modifier_PlayerHardLanding::Hook(Player& player, bool on)
{
    if (auto* skier = player.As<Player_Skier>())
        Super::Hook(skier->hardLandingSettings.speed.addCallback, this, &Modifier_PlayerHardLanding::ModifySpeed, on);
}

void Modifier_PlayerSnowball::Hook(Player& player, bool on)
{
    using Self = Modifier_PlayerSnowball;
    if (auto* ball = player.As<Player_Snowball>())
        Super::Hook(ball->breakSettings.lifeTime.multiplyCallback, this, &Self::ModifySnowballLifetime, on);
    if (auto* actor = player.GetActor().As<Actor_Snowball>())
        Super::Hook(actor->growRate.multiplyCallback, this, &Self::ModifySnowballGrowRate, on);
}

bool Modifier_PlayerAttachNode::CheckAttachNode(const AttachNode& attachNode) const
{
    return attachNode.Name() == attachNodeName;
}

void Modifier_PlayerAttachNode::Hook(Player& player, bool on)
{
    using Self = Modifier_PlayerAttachNode;
    if (on) {
        if (AttachNode* last = player.FindLastAttachNode([&](AttachNode& node) { return CheckAttachNode(node); }))
            Super::Hook(last->locked.callback, this, &Self::ModifyLocked, true);
        return;
    }
    // Another node may be the last by now, so all are unhooked.
    player.FindLastAttachNode([&](AttachNode& node) {
        Super::Hook(node.locked.callback, this, &Self::ModifyLocked, false);
        return false;
    });
}

void Modifier_PlayerRecovery::ApplyToPlayer(Player& player)
{
    if (auto* tumbling = player.As<Player_Tumble>())
        tumbling->AddRecoveryTime(recoveryTimeToAdd);
    else if (auto* stuck = player.As<Player_Piledrive>())
        stuck->AddRecoveryTime(recoveryTimeToAdd);
}

} // namespace vantrel
