#include "presentation/audio/SoundManager.h"

#include "core/PhysicsManager.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

FIELDS(AudioSourceSettings, audioMixerGroup, rolloffMode, minDistance, maxDistance, use3DAttenuation, bypassEffects,
       bypassListenerEffects, bypassReverbZones, reverbZoneMix, audioSourceVolume, pitchSpread, soundGroup)
FIELDS(CaveReverb, caveReverbDryLevelParameter, caveReverbMixLevelParameter, caveReverbEnterDuration,
       caveReverbExitDuration, caveReverbDryDuck, caveReverbCheckPeriod)
FIELDS(SoundManager::DuckGroupConfig, duckGroup, volumeParameter)
FIELDS(SoundManager::ButtonSoundMapping, type, onPress, onRelease)
FIELDS(SoundManager::TransitionSoundMapping, type, onShow, onHide)
FIELDS(SoundManager, audioMixer, allAudioSourceSettings, duckGroupConfigs, duckDuration, enableSfxSound, musicVolume,
       stingVolume, fadeInDuration, fadeOutDuration, crossFadeDuration, stingFadeOutDuration, layerPrefab,
       musicLowpassParameter, musicLowpassDisabledValue, musicLowpassEnabledValue, musicLowpassTransitionDuration,
       syncDelaySamples, buttonSounds, transitionSounds, caveReverb)

void AudioSourceSettings::ApplySettings(AudioSource& source) const
{
    source.playsAtStart = false;
    source.loops = false;
    source.group = audioMixerGroup;
    source.rolloff = rolloffMode;
    source.minDistance = minDistance;
    source.maxDistance = maxDistance;
    source.spatialBlend = use3DAttenuation ? 1 : 0;
    source.bypassesEffects = bypassEffects;
    source.bypassesReverb = bypassListenerEffects || bypassReverbZones;
    source.reverbMix = reverbZoneMix;
    source.volume = audioSourceVolume;
    source.pitchSpread = pitchSpread;
}

AudioSource& AudioSourceSettings::CreateSource(Object& object) const
{
    auto* source = object.GetComponent<AudioSource>();
    if (!source)
        source = &object.AddComponent<AudioSource>();
    ApplySettings(*source);
    return *source;
}

AudioSource& AudioSourceSettings::SourceOf(Component& owner, const AudioSourceSettings* settings)
{
    if (settings)
        return settings->CreateSource(owner.GetObject());
    Log::Warning(owner.GetType().Name(),
                 " needs audio source settings: ", TransformUtils::GetPath(owner.GetTransform()));
    auto* source = owner.GetComponent<AudioSource>();
    return source ? *source : owner.GetObject().AddComponent<AudioSource>();
}

void CaveReverb::Init(AudioMixer* mixer)
{
    m_audioMixer = mixer;
    SetCaveReverbPercent(0);
}

void CaveReverb::UpdateCaveReverb(float deltaTime)
{
    m_checkInsideCaveTimer = std::max(0.0f, m_checkInsideCaveTimer - deltaTime);
    if (m_checkInsideCaveTimer == 0) {
        const Transform* player = *LocalPlayer;
        PhysicsManager* physics = PhysicsManager::Instance();
        m_isInsideCave = player && physics && physics->IsPointInCave(player->WorldPosition().XY());
        m_checkInsideCaveTimer = caveReverbCheckPeriod;
    }
    float step = m_isInsideCave ? deltaTime / std::max(caveReverbEnterDuration, 0.01f)
                                : -deltaTime / std::max(caveReverbExitDuration, 0.01f);
    m_caveReverbAmount = Clamp01(m_caveReverbAmount + step);
    SetCaveReverbPercent(m_caveReverbAmount);
}

void CaveReverb::SetCaveReverbPercent(float amount)
{
    if (!m_audioMixer)
        return;
    m_audioMixer->SetFloat(caveReverbMixLevelParameter, Lerp(-80, 0, amount));
    m_audioMixer->SetFloat(caveReverbDryLevelParameter, Lerp(-10000, 0, 1 - caveReverbDryDuck * amount));
}

void SoundManager::OnCreated()
{
    Super::OnCreated();
    m_sfxEnabled = Preferences::GetInt("SFXDisabled") == 0;
    m_musicEnabled = Preferences::GetInt("MusicDisabled") == 0;
    for (const Ref<AudioSourceSettings>& settings : allAudioSourceSettings) {
        Object& child = Object::Create(Concat("SoundGroup_", EnumName(settings->soundGroup)), &GetObject());
        m_soundGroups[settings->soundGroup] = &settings->CreateSource(child);
    }
    for (const DuckGroupConfig& config : duckGroupConfigs)
        m_duckGroupInstances.push_back({config, 1, 1, {}});
    for (Ref<MusicLayer>* layer : {&m_stingLayer, &m_currentMusicLayer, &m_nextMusicLayer, &m_lastMusicLayer})
        *layer = Instantiate(layerPrefab.Get(), &GetObject());
}

void SoundManager::OnStarted()
{
    // Sounds without a place of their own come from here, so this goes wherever the camera goes.
    if (MainCamera* camera = MainCamera::Instance())
        GetTransform().SetParent(&camera->GetTransform(), false);
    RecalculateDuckTargets();
    UpdateSFXDuck(duckDuration);
    m_lastMusicLowpassValue = musicLowpassDisabledValue;
    if (caveReverb)
        caveReverb->Init(audioMixer);
}

AudioSource* SoundManager::SourceOf(SoundGroup group) const
{
    auto found = m_soundGroups.find(group);
    if (found != m_soundGroups.end())
        return found->second;
    Log::Warning("No group source for sound group: ", EnumName(group));
    return nullptr;
}

void SoundManager::PlaySound(const Sound* sound, SoundGroup group, float volume)
{
    SoundManager* manager = Instance();
    if (!manager || !sound || !sound->clip)
        return;
    if (AudioSource* source = manager->SourceOf(group)) {
        source->loops = false;
        source->PlayOneShot(sound->clip, volume);
    }
}

void SoundManager::PlayRandomSound(const std::vector<Ref<Sound>>& sounds, SoundGroup group)
{
    PlaySound(Random::Pick(sounds), group);
}

void SoundManager::PlaySoundFrameUnique(const Sound* sound, SoundGroup group)
{
    if (Instance() && sound && sound->clip && Instance()->ReserveFrameUniqueGroup(sound->clip->Name()))
        PlaySound(sound, group);
}

void SoundManager::StopAllSFX()
{
    StopSFX.Raise();
    AudioSource::StopLeftovers();
}

bool SoundManager::ReserveFrameUniqueGroup(const std::string& groupName)
{
    if (Contains(m_frameUniqueGroups, groupName))
        return false;
    m_frameUniqueGroups.push_back(groupName);
    return true;
}

template <class Mappings, class Kind, class Which>
static Sound* FindSound(Mappings SoundManager::*mappings, Kind type, Which which)
{
    if (SoundManager* manager = SoundManager::Instance())
        for (const auto& mapping : manager->*mappings)
            if (mapping.type == type)
                return mapping.*which;
    return nullptr;
}

Sound* SoundManager::GetButtonPressSound(ButtonSoundType type)
{
    return FindSound(&SoundManager::buttonSounds, type, &ButtonSoundMapping::onPress);
}
Sound* SoundManager::GetButtonReleaseSound(ButtonSoundType type)
{
    return FindSound(&SoundManager::buttonSounds, type, &ButtonSoundMapping::onRelease);
}
Sound* SoundManager::GetTransitionShowSound(TransitionSoundType type)
{
    return FindSound(&SoundManager::transitionSounds, type, &TransitionSoundMapping::onShow);
}
Sound* SoundManager::GetTransitionHideSound(TransitionSoundType type)
{
    return FindSound(&SoundManager::transitionSounds, type, &TransitionSoundMapping::onHide);
}

void SoundManager::SetSFXEnabled(bool enabled)
{
    bool wasEnabled = std::exchange(m_sfxEnabled, enabled);
    Preferences::SetInt("SFXDisabled", enabled ? 0 : 1);
    RecalculateDuckTargets();
    if (enabled && !wasEnabled) {
        UpdateSFXDuck(duckDuration);
        PlaySound(enableSfxSound, SoundGroup::UI);
    }
}

void SoundManager::SetMusicEnabled(bool enabled)
{
    m_musicEnabled = enabled;
    Preferences::SetInt("MusicDisabled", enabled ? 0 : 1);
}

void SoundManager::DuckChannel(DuckGroup group, const std::string& requestId, float volume)
{
    SoundManager* manager = Instance();
    if (!manager)
        return;
    for (DuckGroupInstance& instance : manager->m_duckGroupInstances)
        if (instance.config.duckGroup == group) {
            instance.duckRequests[requestId] = volume;
            manager->RecalculateDuckTargets();
            return;
        }
}

void SoundManager::RecalculateDuckTargets()
{
    for (DuckGroupInstance& instance : m_duckGroupInstances) {
        // The switch for effects leaves the music alone, which has its own.
        instance.targetVolume = m_sfxEnabled || instance.config.duckGroup == DuckGroup::Music ? 1 : 0;
        for (const auto& [id, level] : instance.duckRequests)
            instance.targetVolume = std::min(instance.targetVolume, level);
    }
}

void SoundManager::UpdateSFXDuck(float deltaTime)
{
    for (DuckGroupInstance& instance : m_duckGroupInstances) {
        if (instance.currentVolume == instance.targetVolume)
            continue;
        instance.currentVolume =
            MoveTowards(instance.currentVolume, instance.targetVolume, duckDuration > 0 ? deltaTime / duckDuration : 1);
        SetMixerParameter(instance.config.volumeParameter,
                          20 * std::log10(Clamp(instance.currentVolume, 0.0001f, 1.0f)));
    }
}

float SoundManager::GetMixerParameter(std::string_view name) const
{
    float value = 0;
    if (!audioMixer || !audioMixer->GetFloat(name, value))
        Log::Warning("[Audio] Could not find mixer parameter ", name);
    return value;
}

void SoundManager::SetMixerParameter(std::string_view name, float value)
{
    if (!audioMixer || !audioMixer->SetFloat(name, value))
        Log::Warning("[Audio] Could not find mixer parameter ", name);
}

void SoundManager::PlayMusic(const Sound* sound, bool syncTime)
{
    SoundManager* manager = Instance();
    if (!manager || !sound || !sound->clip)
        return;
    if (!manager->m_musicEnabled) {
        manager->m_lastMusicClip = sound->clip;
        return;
    }
    MusicLayer& current = *manager->m_currentMusicLayer;
    if (current.IsFadingInOrPlaying() && current.GetClip() == sound->clip.Get()) {
        current.SetVolume(manager->WholeMusicVolume());
        // Another piece that was about to take over is no longer wanted.
        if (manager->m_nextMusicLayer->IsWaitingToPlay())
            manager->m_nextMusicLayer->Stop(0);
        return;
    }
    manager->m_nextMusicLayer->Preload(sound->clip, true, manager->WholeMusicVolume());
    manager->m_syncNextMusicLayer = syncTime;
}

void SoundManager::StopMusic()
{
    m_nextMusicLayer->Stop(fadeOutDuration);
    m_currentMusicLayer->Stop(fadeOutDuration);
    m_lastMusicClip = nullptr;
}

void SoundManager::SetMusicVolumeScale(float scale)
{
    if (!m_musicEnabled)
        return;
    m_musicVolumeScale = scale;
    for (MusicLayer* layer : {m_currentMusicLayer.Get(), m_nextMusicLayer.Get(), m_lastMusicLayer.Get()})
        layer->SetVolume(WholeMusicVolume());
}

void SoundManager::PlaySting(const Sound* sound, bool loop)
{
    if (m_musicEnabled && sound && sound->clip)
        m_stingLayer->Preload(sound->clip, loop, stingVolume);
}

void SoundManager::StopSting(const Sound* sound)
{
    if (!m_stingLayer || (sound && sound->clip && m_stingLayer->GetClip() != sound->clip.Get()))
        return;
    m_stingLayer->Stop(stingFadeOutDuration);
}

bool SoundManager::IsPlayingSting() const
{
    return m_stingLayer && (m_stingLayer->IsWaitingToPlay() || m_stingLayer->IsFadingInOrPlaying());
}

void SoundManager::UpdateSting()
{
    if (m_stingLayer->IsWaitingToPlay()) {
        m_currentMusicLayer->Pause(0);
        m_nextMusicLayer->Pause(0);
        m_lastMusicLayer->Mute();
        m_stingLayer->Play(0, 0);
    } else if (!m_stingLayer->IsFadingInOrPlaying()) {
        UpdateMusicLayers();
    } else if (!m_musicEnabled) {
        m_stingLayer->Stop(fadeOutDuration);
    }
}

int SoundManager::SyncedStart() const
{
    AudioClip* current = m_currentMusicLayer->GetClip();
    if (!m_syncNextMusicLayer || !current)
        return 0;
    int start = m_currentMusicLayer->TimeSamples() + syncDelaySamples;
    if (start < 0)
        start += current->LengthInSamples();
    int length = std::max(m_nextMusicLayer->GetClip()->LengthInSamples(), 1);
    while (start > length)
        start -= length;
    return start;
}

void SoundManager::SwapMusicLayers()
{
    Ref<MusicLayer> before = m_currentMusicLayer;
    m_currentMusicLayer = m_nextMusicLayer;
    m_nextMusicLayer = m_lastMusicLayer;
    m_lastMusicLayer = before;
    if (before->IsWaitingToPlay())
        before->Stop(0);
}

void SoundManager::UpdateMusicLayers()
{
    if (!m_musicEnabled) {
        if (m_currentMusicLayer->IsFadingInOrPlaying()) {
            m_lastMusicClip = m_currentMusicLayer->GetClip();
            m_currentMusicLayer->Stop(fadeOutDuration);
        }
    } else if (m_nextMusicLayer->IsWaitingToPlay()) {
        float fade = fadeInDuration;
        int start = SyncedStart();
        if (m_currentMusicLayer->IsFadingInOrPlaying()) {
            fade = crossFadeDuration;
            m_currentMusicLayer->Stop(fade);
        }
        m_nextMusicLayer->Play(fade, start);
        SwapMusicLayers();
    } else if (m_currentMusicLayer->IsWaitingToPlay()) {
        m_currentMusicLayer->Play(fadeInDuration, 0);
    } else if (m_lastMusicClip) {
        m_nextMusicLayer->Preload(m_lastMusicClip, true, WholeMusicVolume());
        m_lastMusicClip = nullptr;
    }
}

void SoundManager::SetMusicLowpass(const std::string& requestId, bool enableLowpass, bool snapToValue)
{
    SoundManager* manager = Instance();
    if (!manager)
        return;
    manager->m_musicLowpassRequests[requestId] = enableLowpass;
    manager->m_isMusicLowpassEnabled =
        std::any_of(manager->m_musicLowpassRequests.begin(), manager->m_musicLowpassRequests.end(),
                    [](auto& r) { return r.second; });
    if (snapToValue)
        manager->UpdateMusicLowpass(manager->musicLowpassTransitionDuration);
}

void SoundManager::UpdateMusicLowpass(float deltaTime)
{
    float target = m_isMusicLowpassEnabled ? musicLowpassEnabledValue : musicLowpassDisabledValue;
    if (m_lastMusicLowpassValue == target)
        return;
    float range = musicLowpassDisabledValue - musicLowpassEnabledValue;
    float step = musicLowpassTransitionDuration > 0 ? range * deltaTime / musicLowpassTransitionDuration : range;
    m_lastMusicLowpassValue = MoveTowards(m_lastMusicLowpassValue, target, step);
    SetMixerParameter(musicLowpassParameter, m_lastMusicLowpassValue);
}

void SoundManager::OnFrame()
{
    UpdateSting();
    UpdateSFXDuck(Time::UnscaledDelta());
    UpdateMusicLowpass(Time::UnscaledDelta());
    if (caveReverb)
        caveReverb->UpdateCaveReverb(Time::Delta());
}

} // namespace vantrel
