#include "threats/obstacles/LowGravity.h"

#include "core/GeometryUtils.h"
#include "core/ParticleSystemUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/effects/FXEffects.h"
#include "threats/obstacles/EffectTrigger.h"
#include "world/Location.h"
#include "world/Ride.h"
#include "world/life/ReactiveProps.h"

namespace vantrel {

FIELDS(LowGravity, multiEffectTriggerCategory, duration, gravity, soundOnEnable, soundBeforeDisable,
       soundBeforeDisableTime, effectsNode, cameraShake, cameraShakeEaseFunc, disorientAccel, disorientAccelEaseFunc,
       particleSystem, particleGravityBeforeDisable, particleGravityBeforeDisableTime)
FIELDS(LowGravityRotator, rotationSpeed, easeOutFunc, easeOutDuration, stretchMaterialRenderer,
       stretchMaterialTargetTiling)

static constexpr float MusicDuck = 0.8f;

float LowGravity::Age() const { return float(Time::Now() - m_activateTime); }

void LowGravity::OnCreated()
{
    Super::OnCreated();
    if (cameraShake)
        m_originalCameraShakeMagnitude = cameraShake->magnitude;
}

void LowGravity::OnEnabled()
{
    Listen(MultiEffectTrigger::PlayerTriggeredMultiEffect, &LowGravity::OnPlayerTriggerMultiEffect);
    Listen(Location::OriginChanged, &LowGravity::OnLocationOriginChanged);
    Listen(Location::Unloaded, &LowGravity::Deactivate);
    if (effectsNode)
        effectsNode->GetObject().SetActive(false);
}

void LowGravity::OnPlayerTriggerMultiEffect(Player&, MultiEffectTrigger& multiEffectTrigger)
{
    if (multiEffectTrigger.category == multiEffectTriggerCategory)
        Activate();
}

void LowGravity::Activate()
{
    m_activateTime = Time::Now();
    if (std::exchange(m_isActive, true))
        return;
    if (Location* location = Location::Instance())
        location->environmentSettings.gravity.addCallback.Add(this, &LowGravity::ModifyGravity);
    else
        Log::Error("Expected location to exist");
    SoundManager::PlaySound(soundOnEnable, SoundGroup::UI);
    SoundManager::DuckChannel(DuckGroup::Music, AudioDuckGroupName(), MusicDuck);
    SoundManager::SetMusicLowpass(AudioDuckGroupName(), true);
    m_hasPlayedDisableSound = false;
    if (particleSystem) {
        ParticleSystemUtils::EnableEmission(*particleSystem);
        particleSystem->limitsVelocity = true;
    }
    if (effectsNode)
        effectsNode->GetObject().SetActive(true);
    Activated.Raise();
}

void LowGravity::Deactivate()
{
    if (!std::exchange(m_isActive, false))
        return;
    if (effectsNode)
        effectsNode->GetObject().SetActive(false);
    if (particleSystem)
        particleSystem->Clear();
    SoundManager::DuckChannel(DuckGroup::Music, AudioDuckGroupName(), 1);
    SoundManager::SetMusicLowpass(AudioDuckGroupName(), false);
    if (Location* location = Location::Instance())
        location->environmentSettings.gravity.addCallback.Remove(this, &LowGravity::ModifyGravity);
    Deactivated.Raise();
}

void LowGravity::ModifyGravity(float& val) { val = std::max(val, gravity); }

void LowGravity::OnFrame()
{
    // Otherwise its warning would ring over the result, and the music stay muffled beyond it.
    if (Ref<Ride> ride = Ride::Now(); ride && ride->IsStopped())
        Deactivate();
    if (!m_isActive)
        return;
    float age = Age();
    if (effectsNode && MainCamera::Instance()) {
        Vec3 camera = MainCamera::Instance()->GetTransform().WorldPosition();
        effectsNode->SetWorldPosition({camera.x, camera.y, effectsNode->WorldPosition().z});
    }
    if (cameraShake)
        cameraShake->magnitude =
            (1 - MathUtils::GetEaseRatio(cameraShakeEaseFunc, age, duration)) * m_originalCameraShakeMagnitude;
    if (disorientAccel)
        disorientAccel->SetStrength(1 - MathUtils::GetEaseRatio(disorientAccelEaseFunc, age, duration));
    if (age > particleGravityBeforeDisableTime)
        LetParticlesFall();
    if (age >= soundBeforeDisableTime && !std::exchange(m_hasPlayedDisableSound, true))
        SoundManager::PlaySound(soundBeforeDisable, SoundGroup::UI);
    if (age > duration)
        Deactivate();
}

void LowGravity::LetParticlesFall()
{
    if (!particleSystem)
        return;
    particleSystem->limitsVelocity = false;
    for (Particle& particle : particleSystem->Particles())
        particle.velocity.y += particleGravityBeforeDisable * Time::Delta();
}

// What floats in the world goes along.
void LowGravity::OnLocationOriginChanged(Vec3 offset)
{
    if (effectsNode)
        effectsNode->Move(offset);
}

void LowGravityRotator::OnCreated()
{
    if (!stretchMaterialRenderer)
        return;
    m_stretchMaterial = &stretchMaterialRenderer->OwnMaterial();
    m_stretchMaterialBaseScale = m_stretchMaterial->textureScale;
}

void LowGravityRotator::OnEnabled()
{
    m_easeOutTimer = easeOutDuration;
    GetTransform().SetRotation({});
    SetTiling(m_stretchMaterialBaseScale);
}

void LowGravityRotator::SetTiling(Vec2 tiling)
{
    if (m_stretchMaterial)
        m_stretchMaterial->textureScale = tiling;
}

void LowGravityRotator::OnFrame()
{
    LowGravity* lowGravity = LowGravity::Instance();
    if (lowGravity && lowGravity->IsActive() && lowGravity->TimeRemaining() > easeOutDuration) {
        m_easeOutTimer = 0;
        GetTransform().SetEulerAngles(GetTransform().EulerAngles() + Vec3{0, rotationSpeed * Time::Delta(), 0});
        SetTiling(stretchMaterialTargetTiling);
    } else if (m_easeOutTimer < easeOutDuration)
        EaseOut();
}

void LowGravityRotator::EaseOut()
{
    if (m_easeOutTimer == 0)
        m_easeOutStartRotation = GetTransform().EulerAngles().y;
    m_easeOutTimer += Time::Delta();
    if (m_easeOutTimer >= easeOutDuration) {
        GetTransform().SetRotation({});
        SetTiling(m_stretchMaterialBaseScale);
        return;
    }
    float share = MathUtils::GetEaseRatio(easeOutFunc, m_easeOutTimer, easeOutDuration);
    GetTransform().SetEulerAngles({0, Lerp(m_easeOutStartRotation, 0, share), 0});
    SetTiling(Lerp(stretchMaterialTargetTiling, m_stretchMaterialBaseScale, share));
}

} // namespace vantrel
