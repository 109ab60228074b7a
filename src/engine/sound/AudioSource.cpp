#include "engine/sound/AudioSource.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/sound/Mixing.h"
#include "engine/sound/OggFile.h"

namespace engine {

FIELDS(AudioSource, clip, loops, volume, pitch, pitchSpread, playsAtStart, group, spatialBlend, rolloff, minDistance,
       maxDistance, bypassesReverb, bypassesEffects, reverbMix)
FIELDS(AudioListener, depth, width, isMirrored)

namespace {

PerGame<std::vector<Ref<AudioListener>>> s_listeners;

// The game has one mixer; sources name their groups in it.
int FindGroup(const std::string& name)
{
    if (name.empty())
        return -1;
    auto* mixer = Content::Load<AudioMixer>("sounds/Mixer");
    if (!mixer)
        return -1;
    int group = mixer->FindGroup(name);
    if (group < 0)
        Content::Complain(Concat("There is no sound group \"", name, "\" in content/sounds/Mixer"));
    return group;
}

template <class Function>
void ForVoices(const Thing& source, Function function)
{
    Mixing& mixing = Mixing::Get();
    auto lock = mixing.Lock();
    for (Voice& voice : mixing.voices)
        if (voice.source == source.Id() && !voice.isEnding)
            function(voice);
}

// From -1 to 1, and never close to the one before. The game's own chance is left alone.
float NextDeviation()
{
    static PerGame<double> s_place;
    constexpr double GoldenRatio = 0.618034;
    *s_place = std::fmod(*s_place + GoldenRatio, 1);
    return float(*s_place * 2 - 1);
}

// Two of the same at once would only sound hollow and too loud: the louder one is heard. True when that is the other
// one, which has begun already.
bool StandsForBoth(std::vector<Voice>& voices, const Voice& voice)
{
    for (Voice& other : voices) {
        if (other.samples != voice.samples || other.frame != voice.frame || other.loops || other.isEnding)
            continue;
        if (other.wantedLeft + other.wantedRight >= voice.wantedLeft + voice.wantedRight)
            return true;
        other.isEnding = true;
        if (other.position == 0)
            other.left = other.right = 0;
    }
    return false;
}

float ShareHeard(Rolloff rolloff, float minDistance, float maxDistance, float distance)
{
    float left = 1 - InverseLerp(minDistance, maxDistance, distance);
    switch (rolloff) {
    case Rolloff::Linear: return left;
    case Rolloff::Logarithmic: return minDistance / std::max(Clamp(distance, minDistance, maxDistance), 0.001f);
    case Rolloff::Squared: return left * left;
    }
    return 1;
}

} // namespace

AudioListener* AudioListener::Current()
{
    auto& listeners = *s_listeners;
    std::erase_if(listeners, [](const Ref<AudioListener>& one) { return !one; });
    return listeners.empty() ? nullptr : listeners.back().Get();
}

void AudioListener::OnEnabled() { s_listeners->push_back(this); }
void AudioListener::OnDisabled() { std::erase(*s_listeners, Ref<AudioListener>(this)); }

Vec3 AudioListener::Place() const
{
    Vec3 place = GetTransform().WorldPosition();
    return {place.x, place.y, depth};
}

AudioSource::Gains AudioSource::HeardGains() const
{
    const AudioListener* listener = AudioListener::Current();
    if (!listener || spatialBlend <= 0)
        return {volume, volume};
    Vec3 way = GetTransform().WorldPosition() - listener->Place();
    float distance = way.Length();
    float gain = volume * Lerp(1, ShareHeard(rolloff, minDistance, maxDistance, distance), spatialBlend);
    // By its direction alone: one hears also from afar where something comes from.
    way.x -= Clamp(way.x, -listener->width, listener->width);
    float side = way.x / std::max(way.Length(), 0.001f) * 0.5f * spatialBlend;
    if (listener->isMirrored)
        side = -side;
    // As loud in both ears together as in the middle.
    gain /= std::sqrt(1 + side * side);
    return {gain * (1 - side), gain * (1 + side)};
}

// Too far away to be heard, and over before that can change.
bool AudioSource::IsTooFar(const AudioClip& shot) const
{
    constexpr float Inaudible = 0.03f, Short = 1;
    if (volume <= Inaudible || shot.Length() > Short)
        return false;
    Gains gains = HeardGains();
    return std::max(gains.left, gains.right) < Inaudible;
}

void AudioSource::OnEnabled()
{
    if (playsAtStart)
        Play();
}

void AudioSource::Begin(Voice voice) const
{
    voice.source = Id();
    if (!voice.loops)
        voice.tuning = 1 + pitchSpread * NextDeviation();
    voice.pitch = voice.tuning * (voice.isOwn ? pitch : 1);
    voice.group = bypassesEffects ? -1 : FindGroup(group);
    voice.reverb = bypassesReverb ? 0 : reverbMix;
    Gains gains = HeardGains();
    voice.wantedLeft = gains.left * voice.share;
    voice.wantedRight = gains.right * voice.share;
    // From the first sample on as loud as it should be: what begins softly is the clip's own business. Loops alone
    // begin in the middle of a wave.
    if (!voice.loops) {
        voice.left = voice.wantedLeft;
        voice.right = voice.wantedRight;
    }
    Mixing& mixing = Mixing::Get();
    auto lock = mixing.Lock();
    OggFile* file = voice.samples->file.get();
    if (file && mixing.isHeard &&
        std::ranges::find(mixing.voices, voice.samples, &Voice::samples) == mixing.voices.end()) {
        // The device's thread must never wait for a file to be opened. As long as no voice has it nobody else uses it.
        lock.unlock();
        file->Block(0);
        lock.lock();
    }
    voice.frame = mixing.FrameClock();
    if (!voice.loops && StandsForBoth(mixing.voices, voice))
        return;
    mixing.voices.push_back(std::move(voice));
}

void AudioSource::Play()
{
    bool wasPaused = false;
    ForVoices(*this, [&](Voice& voice) {
        if (!voice.isOwn)
            return;
        if (voice.isPaused && clip && voice.samples == clip->Samples()) {
            voice.isPaused = false;
            wasPaused = true;
        } else if (voice.loops || voice.isPaused) {
            voice.isEnding = true;
        } else {
            voice.isOwn = false;
        }
    });
    if (wasPaused || !clip || !GetObject().IsActiveInHierarchy())
        return;
    if (const AudioClip& take = clip->Take(); take.LengthInSamples() > 0)
        Begin({.isOwn = true, .samples = take.Samples(), .loops = loops});
}

void AudioSource::PlayOneShot(AudioClip* shot, float shotVolume)
{
    if (!shot || !GetObject().IsActiveInHierarchy() || IsTooFar(*shot))
        return;
    if (const AudioClip& take = shot->Take(); take.LengthInSamples() > 0)
        Begin({.samples = take.Samples(), .share = shotVolume});
}

void AudioSource::Stop()
{
    ForVoices(*this, [](Voice& voice) { voice.isEnding |= voice.isOwn; });
}

void AudioSource::StopAll()
{
    ForVoices(*this, [](Voice& voice) { voice.isEnding = true; });
}

void AudioSource::StopLeftovers()
{
    auto lock = Mixing::Get().Lock();
    for (Voice& voice : Mixing::Get().voices)
        voice.isEnding |= voice.source == 0;
}

void AudioSource::OnDisabled()
{
    ForVoices(*this, [](Voice& voice) {
        voice.isEnding |= voice.loops || voice.isPaused;
        // What plays once goes on without the source, whose object may be used again elsewhere before that has ended.
        voice.source = 0;
    });
}

void AudioSource::Pause()
{
    ForVoices(*this, [](Voice& voice) { voice.isPaused |= voice.isOwn; });
}

bool AudioSource::IsPlaying() const
{
    bool isPlaying = false;
    ForVoices(*this, [&](const Voice& voice) { isPlaying |= !voice.isPaused; });
    return isPlaying;
}

bool AudioSource::IsLooping() const
{
    bool isLooping = false;
    ForVoices(*this, [&](const Voice& voice) { isLooping |= voice.isOwn && voice.loops && !voice.isPaused; });
    return isLooping;
}

int AudioSource::TimeSamples() const
{
    int samples = 0;
    ForVoices(*this, [&](const Voice& voice) {
        if (!voice.isOwn)
            return;
        // The device plays on during a frame. This is where the clip was when the frame began.
        double since = voice.isPaused ? 0 : Mixing::Get().SinceFrame() * voice.pitch;
        auto length = double(voice.samples->Length());
        double place = voice.position - since;
        samples = int(place < 0 ? (voice.loops ? place + length : 0) : place);
    });
    return samples;
}

void AudioSource::SetTimeSamples(int samples)
{
    Mixing& mixing = Mixing::Get();
    auto lock = mixing.Lock();
    for (size_t i = 0, count = mixing.voices.size(); i < count; i++) {
        Voice& voice = mixing.voices[i];
        if (voice.source != Id() || !voice.isOwn || voice.isEnding)
            continue;
        double since = voice.isPaused ? 0 : mixing.SinceFrame() * voice.pitch;
        double place = std::fmod(std::max(0.0, samples + since), double(voice.samples->Length()));
        if (place == voice.position)
            continue;
        // A cut in the middle of a wave would click: the old place fades out while the new one fades in.
        Voice before = voice;
        before.isEnding = true;
        voice.left = voice.right = 0;
        voice.position = place;
        if (before.position > 0)
            mixing.voices.push_back(std::move(before));
    }
}

void AudioSource::OnLateFrame()
{
    Gains gains = HeardGains();
    ForVoices(*this, [&](Voice& voice) {
        voice.wantedLeft = gains.left * voice.share;
        voice.wantedRight = gains.right * voice.share;
        if (voice.isOwn)
            voice.pitch = pitch * voice.tuning;
        voice.loops = loops && voice.isOwn;
    });
}

} // namespace engine
