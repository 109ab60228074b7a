// What mounts and vehicles sound like from the moment their engine starts. An animal's engine is its breath.
#pragma once

#include "presentation/audio/SoundManager.h"
#include "presentation/models/ModelMesh.h"

namespace vantrel {

class ModelPhysics;

// Hums on the ground, revs up in the air, and has another voice in long jumps.
class EngineSounds : public ModelDecoration, public ModelEventReceiver {
    COMPONENT(EngineSounds, ModelDecoration)
public:
    Ref<AudioSourceSettings> audioSourceSettings;
    Ref<Sound> groundLoopSound;
    Ref<Sound> airLoopSound;
    // Filters: the share of the way per second.
    float groundVolumeFilter = 30;
    float groundPitchMin = 1;
    float groundPitchMax = 1.5f;
    float groundVolumeMin = 0.55f;
    float groundVolumeMax = 0.85f;
    float airLoopDelay = 2;
    float airPitchMin = 0.75f;
    float airPitchMax = 1.1f;
    float airHeightMin = 10;
    float airHeightMax = 100;
    float airPitchFilter = 5;
    std::string modelEventEngineStart = "engine_start";

    ModelDecorationCategory Category() const override { return ModelDecorationCategory::Audio; }
    void OnModelEvent(const ModelMesh::ModelEvent& ev) override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void StopSound() { m_audio->Stop(); }
    // True when it wasn't playing that one yet.
    bool PlayLoop(const Sound* loop, int timeSamples);
    float HeightAboveGround() const;

    Ref<AudioSource> m_audio;
    float m_airTimer = 0;
    int m_lastGroundLoopSamples = 0;
    bool m_isEngineStarted = false;
    std::vector<ModelPhysics*> m_modelPhysicsList;
};

class ModelIdleSound : public ModelDecoration, public ModelEventReceiver {
    COMPONENT(ModelIdleSound, ModelDecoration)
public:
    Ref<AudioSourceSettings> audioSourceSettings;
    Ref<Sound> sound;
    float volume = 1;
    std::string modelEventIdleStart = "engine_start";

    ModelDecorationCategory Category() const override { return ModelDecorationCategory::Audio; }
    void OnModelEvent(const ModelMesh::ModelEvent& ev) override { m_isStarted |= ev.name == modelEventIdleStart; }

protected:
    void OnCreated() override;
    void OnEnabled() override { Listen(SoundManager::StopSFX, &ModelIdleSound::StopSound); }
    void OnFrame() override;
    void OnDisabled() override;

private:
    void StopSound() { m_audio->Stop(); }

    Ref<AudioSource> m_audio;
    bool m_isStarted = false;
};

} // namespace vantrel
