// What is there before a run and goes when it begins.
#pragma once

#include "core/Common.h"
#include "engine/physics/Contact2D.h"

namespace engine {
class ParticleSystem;
}

namespace vantrel {

class ModelRenderer;
class Player;
class SoundEffect;

// Somebody who sleeps, and stirs when something bumps into him.
class SleepingTrigger : public Component, public TriggerReceiver {
    COMPONENT(SleepingTrigger, Component)
public:
    Ref<ModelRenderer> model;
    std::string stirAnimationBool = "sleep_stir";
    float stirDelay = 0.15f;
    float stirDuration = 0.25f;
    std::vector<Ref<ParticleSystem>> particles;
    std::vector<Ref<SoundEffect>> sounds;

    void OnTriggerEnter(Collider2D&) override { m_isTriggered = true; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Routine UpdateSleeping();
    void Stir(bool isStirring);
    void OnLoadScreenOpened() { m_isAboutToStart = true; }
    void OnPlayerSpawned(Player&);
    void Deactivate();

    bool m_isTriggered = false;
    bool m_isAboutToStart = false;
};

// Falls silent when the run begins.
class DisableOnGameStart : public Component {
    COMPONENT(DisableOnGameStart, Component)
public:
    std::vector<Ref<ParticleSystem>> particles;
    std::vector<Ref<SoundEffect>> sounds;

protected:
    void OnEnabled() override;

private:
    void OnLoadScreenOpened();
    void OnPlayerSpawned(Player&);
    void Deactivate();
};

} // namespace vantrel
