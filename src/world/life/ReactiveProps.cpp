#include "world/life/ReactiveProps.h"

#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "player/contacts/Hazard.h"
#include "player/contacts/InteractionTrigger.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "world/Ride.h"
#include "world/SpawnParams.h"

namespace vantrel {

FIELDS(DisorientAcceleration, accelRange, period)
FIELDS(TrajectorySpawner, spawnParams, spawnFlags, totalDistance, randomChance)
FIELDS(Erupt, eruptAnimation, eruptAnimationClip, eruptEffect, eruptLookaheadTime, soundOnErupt)
FIELDS(BurnOnBypass, playerCategories, interactionCategories, effectPrefab, burnSourceCategory)
FIELDS(BreakOnImpact, breakEffect)
FIELDS(HazardOnHitSpawner, hazard, spawnPrefab, spawnChance)
FIELDS(HingeTrigger, breakAnimation, breakAnimationClip, breakEffect, linkedObjects)
FIELDS(RequirePlayerCategory, playerCategory)

// Where the prop is, but not bound to it.
static void ShowEffect(const Ref<Object>& effect, Component& prop)
{
    TransformUtils::SpawnAt(effect.Get(), &prop.GetTransform());
}

void DisorientAcceleration::OnEnabled()
{
    m_strength = 1;
    PickNextTarget();
}

void DisorientAcceleration::PickNextTarget()
{
    m_lerpStartValue = accelRange.GetRandomValue();
    m_lerpEndValue = accelRange.GetRandomValue();
    m_lerpStartTime = Time::Now();
    m_lerpEndTime = m_lerpStartTime + period.GetRandomValue();
}

void DisorientAcceleration::OnFixedStep()
{
    Player* player = Player::Instance();
    if (!player)
        return;
    if (Time::Now() >= m_lerpEndTime)
        PickNextTarget();
    double length = m_lerpEndTime - m_lerpStartTime;
    float share = length > 0 ? float((Time::Now() - m_lerpStartTime) / length) : 1;
    Actor& actor = player->GetActor();
    actor.SetVelocity(actor.Velocity() + Lerp(m_lerpStartValue, m_lerpEndValue, share) * (Time::Delta() * m_strength));
}

std::string TrajectorySpawner::FindFault() const
{
    return !spawnParams || spawnParams->Radius() >= 1 ? "" : "spawnParams: with clearance, or all stand in one place";
}

void TrajectorySpawner::OnEnabled()
{
    SpawnManager* manager = SpawnManager::GetInstance(SpawnLayer::Game);
    if (!Ride::Now() || !manager || Random::Value() > randomChance)
        return;
    float step = 2 * float(std::max(1, spawnParams->Radius()));
    Vec3 position = GetTransform().WorldPosition();
    for (float laid = 0; laid == 0 || laid < totalDistance; laid += step) {
        manager->ManualSpawn(*spawnParams, position, Quat(), spawnFlags);
        position += GetTransform().WorldRight() * step;
    }
}

void Erupt::OnEnabled()
{
    m_hasErupted = false;
    if (eruptAnimation)
        eruptAnimation->Play();
}

void Erupt::OnFrame()
{
    MainCamera* camera = MainCamera::Instance();
    if (m_hasErupted || !camera)
        return;
    Vec3 position = GetTransform().WorldPosition();
    auto edge = float(camera->GetCameraRightPosX(position.z));
    if (Player* player = Player::Instance())
        edge += player->GetActor().Velocity().x * eruptLookaheadTime;
    if (edge < position.x)
        return;
    m_hasErupted = true;
    if (eruptAnimation && eruptAnimationClip)
        eruptAnimation->PlayClip(*eruptAnimationClip);
    ShowEffect(eruptEffect, *this);
    SoundManager::PlaySound(soundOnErupt, SoundGroup::World);
    Erupted.Raise(*this);
}

void BurnOnBypass::OnEnabled() { Listen(Player::BypassedMount, &BurnOnBypass::OnBypassedMount); }

void BurnOnBypass::OnBypassedMount(Player& player, InteractionTrigger& interaction)
{
    auto fits = [](const std::vector<std::string>& categories, const std::string& category) {
        return categories.empty() || Contains(categories, category);
    };
    Actor* actor = interaction.GetActor();
    if (!actor || !fits(playerCategories, player.category) || !fits(interactionCategories, interaction.category))
        return;
    actor->Burn();
    Pool::Spawn(effectPrefab.Get(),
                Lerp(player.GetTransform().WorldPosition(), interaction.GetTransform().WorldPosition(), 0.5f));
    BurnedOnBypass.Raise(player, interaction, burnSourceCategory);
}

void BreakOnImpact::OnContactBegin(const Contact2D& contact)
{
    if (!contact.other || contact.other->GetComponent<Actor>())
        return;
    ShowEffect(breakEffect, *this);
    Pool::Despawn(this);
}

void HazardOnHitSpawner::OnEnabled()
{
    if (hazard)
        Listen(hazard->OnHitCallback, &HazardOnHitSpawner::OnHitHazard);
    else
        Log::Error("Missing hazard");
}

void HazardOnHitSpawner::OnHitHazard(bool)
{
    if (Random::Value() > spawnChance)
        return;
    if (spawnPrefab)
        Pool::Spawn(spawnPrefab.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
    else
        Log::Error("Missing spawnPrefab");
}

void HingeTrigger::OnEnabled()
{
    breakAnimation->Play();
    ShowLinkedObjects(false);
}

void HingeTrigger::OnTriggerEnter(Collider2D&)
{
    breakAnimation->PlayClip(*breakAnimationClip);
    ShowEffect(breakEffect, *this);
    ShowLinkedObjects(true);
}

void HingeTrigger::ShowLinkedObjects(bool isShown) const
{
    for (const Ref<Object>& object : linkedObjects)
        if (object)
            object->SetActive(isShown);
}

void RequirePlayerCategory::OnFrame()
{
    Player* player = Player::Instance();
    if (player && player->category != playerCategory)
        Pool::Despawn(this);
}

} // namespace vantrel
