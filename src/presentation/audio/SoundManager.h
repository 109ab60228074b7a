// Every sound of the game goes through here: effects by group, music in layers, what screens and zones make softer.
#pragma once

#include "core/Singleton.h"
#include "presentation/audio/MusicLayer.h"
#include "presentation/audio/Sound.h"
#include "presentation/audio/SoundKinds.h"

namespace vantrel {

// How the sources of a kind are set up.
class AudioSourceSettings : public Asset {
    ASSET(AudioSourceSettings, Asset)
public:
    std::string audioMixerGroup;
    Rolloff rolloffMode = Rolloff::Linear;
    float minDistance = 20;
    float maxDistance = 100;
    bool use3DAttenuation = true;
    bool bypassEffects = false;
    // The echo of caves lies on all that is heard. Either of these keeps a sound free of it.
    bool bypassListenerEffects = false;
    bool bypassReverbZones = false;
    float reverbZoneMix = 1;
    float audioSourceVolume = 1;
    // For sounds without a melody: each time up to this much higher or lower.
    float pitchSpread = 0;
    SoundGroup soundGroup = SoundGroup::World;

    void ApplySettings(AudioSource& source) const;
    AudioSource& CreateSource(Object& object) const;
    // For a component that may have been left without settings: it then gets what its object has, and a warning.
    static AudioSource& SourceOf(Component& owner, const AudioSourceSettings* settings);
};

// The echo of caves around the local player.
class CaveReverb : public Component {
    COMPONENT(CaveReverb, Component)
public:
    std::string caveReverbDryLevelParameter = "CaveReverbDryLevel";
    std::string caveReverbMixLevelParameter = "CaveReverbMixLevel";
    float caveReverbEnterDuration = 0.7f;
    float caveReverbExitDuration = 0.4f;
    float caveReverbDryDuck = 0.04f;
    float caveReverbCheckPeriod = 0.25f;

    static inline PerGame<Ref<Transform>> LocalPlayer;

    void Init(AudioMixer* mixer);
    void UpdateCaveReverb(float deltaTime);

private:
    void SetCaveReverbPercent(float amount);

    Ref<AudioMixer> m_audioMixer;
    bool m_isInsideCave = false;
    float m_checkInsideCaveTimer = 0;
    float m_caveReverbAmount = 0;
};

class SoundManager : public Singleton<SoundManager> {
    COMPONENT(SoundManager, Singleton<SoundManager>)
public:
    static constexpr int FrameOrder = 800;

    struct DuckGroupConfig {
        RECORD(DuckGroupConfig)
        DuckGroup duckGroup = DuckGroup::World;
        std::string volumeParameter;
    };
    struct ButtonSoundMapping {
        RECORD(ButtonSoundMapping)
        ButtonSoundType type = ButtonSoundType::Normal;
        Ref<Sound> onPress;
        Ref<Sound> onRelease;
    };
    struct TransitionSoundMapping {
        RECORD(TransitionSoundMapping)
        TransitionSoundType type = TransitionSoundType::Normal;
        Ref<Sound> onShow;
        Ref<Sound> onHide;
    };

    Ref<AudioMixer> audioMixer;
    std::vector<Ref<AudioSourceSettings>> allAudioSourceSettings;
    std::vector<DuckGroupConfig> duckGroupConfigs;
    // Seconds from silent to full, and back.
    float duckDuration = 1;
    Ref<Sound> enableSfxSound;
    float musicVolume = 0.7f;
    float stingVolume = 0.7f;
    float fadeInDuration = 0;
    float fadeOutDuration = 1;
    float crossFadeDuration = 0.5f;
    float stingFadeOutDuration = 0.5f;
    Ref<MusicLayer> layerPrefab;
    std::string musicLowpassParameter = "LowpassCutoff";
    float musicLowpassDisabledValue = 22000;
    float musicLowpassEnabledValue = 2000;
    float musicLowpassTransitionDuration = 1;
    int syncDelaySamples = 700;
    std::vector<ButtonSoundMapping> buttonSounds;
    std::vector<TransitionSoundMapping> transitionSounds;
    Ref<CaveReverb> caveReverb;

    static inline StaticEvent<> StopSFX;

    // These do nothing without a manager, a sound or its clip.
    static void PlaySound(const Sound* sound, SoundGroup group, float volume = 1);
    static void PlayRandomSound(const std::vector<Ref<Sound>>& sounds, SoundGroup group);
    // Once in a frame, however many ask for it.
    static void PlaySoundFrameUnique(const Sound* sound, SoundGroup group);
    // True for the first in a frame who asks with this name, false for all others.
    bool ReserveFrameUniqueGroup(const std::string& groupName);
    static void StopAllSFX();
    static Sound* GetButtonPressSound(ButtonSoundType type);
    static Sound* GetButtonReleaseSound(ButtonSoundType type);
    static Sound* GetTransitionShowSound(TransitionSoundType type);
    static Sound* GetTransitionHideSound(TransitionSoundType type);

    bool SFXEnabled() const { return m_sfxEnabled; }
    void SetSFXEnabled(bool enabled);
    bool MusicEnabled() const { return m_musicEnabled; }
    void SetMusicEnabled(bool enabled);

    // The softest request of a group holds; 1 gives a request back.
    static void DuckChannel(DuckGroup group, const std::string& requestId, float volume);
    float GetMixerParameter(std::string_view name) const;
    void SetMixerParameter(std::string_view name, float value);

    // With syncTime the next piece goes on where the one before is.
    static void PlayMusic(const Sound* sound, bool syncTime);
    void StopMusic();
    void SetMusicVolumeScale(float scale);
    MusicLayer* GetCurrentMusicLayer() const { return m_currentMusicLayer; }
    // Short phrases that interrupt the music.
    void PlaySting(const Sound* sound, bool loop);
    void StopSting(const Sound* sound);
    bool IsPlayingSting() const;
    static void SetMusicLowpass(const std::string& requestId, bool enableLowpass, bool snapToValue = false);

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override { m_frameUniqueGroups.clear(); }

private:
    struct DuckGroupInstance {
        DuckGroupConfig config;
        float targetVolume = 1;
        float currentVolume = 1;
        std::map<std::string, float> duckRequests;
    };

    AudioSource* SourceOf(SoundGroup group) const;
    void RecalculateDuckTargets();
    void UpdateSFXDuck(float deltaTime);
    void UpdateMusicLowpass(float deltaTime);
    void UpdateSting();
    void UpdateMusicLayers();
    int SyncedStart() const;
    void SwapMusicLayers();
    float WholeMusicVolume() const { return musicVolume * m_musicVolumeScale; }

    std::map<SoundGroup, Ref<AudioSource>> m_soundGroups;
    bool m_sfxEnabled = false;
    bool m_musicEnabled = false;
    std::vector<DuckGroupInstance> m_duckGroupInstances;
    std::map<std::string, bool> m_musicLowpassRequests;
    bool m_isMusicLowpassEnabled = false;
    float m_lastMusicLowpassValue = 0;
    Ref<MusicLayer> m_stingLayer, m_currentMusicLayer, m_nextMusicLayer, m_lastMusicLayer;
    bool m_syncNextMusicLayer = false;
    float m_musicVolumeScale = 1;
    // Comes back when music is switched on.
    Ref<AudioClip> m_lastMusicClip;
    std::vector<std::string> m_frameUniqueGroups;
};

} // namespace vantrel
