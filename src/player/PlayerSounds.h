// What the local player is heard by, whichever body he has: tricks, the jetpack, the wind up there.
#pragma once

#include "core/SimpleStateMachine.h"
#include "core/Singleton.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Range.h"
#include "player/Player.h"
#include "presentation/audio/Sound.h"
#include "presentation/audio/SoundKinds.h"

namespace vantrel {

class TrickSoundEffect : public Component {
    COMPONENT(TrickSoundEffect, Component)
public:
    struct TrickConfig {
        RECORD(TrickConfig)
        // Categories of the hero's body. Empty ones match every body.
        std::string playerCategory;
        std::string playerSubcategory;
        Player::TrickDirectionMask trickDirectionMask = Player::TrickDirectionMask::Any;
        std::vector<Ref<Sound>> sounds;
        float volume = 1;
    };

    Ref<AudioSourceSettings> audioSourceSettings;
    // The first that matches is heard.
    std::vector<TrickConfig> trickConfigs;

    void PlaySound(const Sound* sound);
    void PlayRandomSound(const std::vector<Ref<Sound>>& sounds);
    void StopSound() { m_audio->Stop(); }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { StopSound(); }

private:
    void OnTrickStarted(Player& player, const Player::Trick& trick);
    void OnTrickFinished(Player& player, const Player::Trick& trick, bool success);
    void OnPlayerRemoved(Player&) { StopSound(); }

    Ref<AudioSource> m_audio;
    float m_originalVolume = 1;
};

class JetpackSounds : public Singleton<JetpackSounds> {
    COMPONENT(JetpackSounds, Singleton<JetpackSounds>)
public:
    enum class State { Idle, Accelerating, Falling };

    Ref<AudioSourceSettings> audioSourceSettings;
    Needed<Sound> accelSound;
    float accelSoundFadeTime = 0.4f;
    // Seconds from letting the control go until the sound can begin again.
    float accelSoundCooldown = 0.8f;

    // Written every frame by the one who flies.
    float ActorLiftInput = 0;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override { m_state.UpdateState(); }
    void OnDisabled() override { m_audio->Stop(); }

private:
    void OnStateEntered(State state);
    void OnStateUpdated(State state, float realTime, float gameTime);

    Ref<AudioSource> m_audio;
    SimpleStateMachine<State> m_state;
};

// Begins only well above the ground, and follows the height down until it has died away.
class AmbienceWind : public Component {
    COMPONENT(AmbienceWind, Component)
public:
    Ref<AudioSourceSettings> audioSourceSettings;
    Needed<Sound> windSound;
    float activationHeight = 40;
    FloatRange heightRange{30, 120};
    float fadeInDuration = 3;
    float fadeOutDuration = 2;
    // It whistles higher, the faster the hero flies.
    FloatRange speedRange{20, 70};
    FloatRange pitchRange{0.8f, 1.4f};

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    Ref<AudioSource> m_audio;
    float m_maxVolume = 1;
    float m_volumePercent = 0;
    int m_lastSamples = 0;
};

} // namespace vantrel
