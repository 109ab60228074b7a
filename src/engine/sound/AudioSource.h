// Where sound comes from. One clip plays with its settings, and any number of one-shots beside it.
#pragma once

#include "engine/object/Component.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioMixer.h"
#include "engine/system/Maths.h"

namespace engine {

struct Voice;

// How loudness falls with distance: evenly down to nothing, by half with each doubling, as outdoors, or down to nothing
// with the square, for what is heard from afar and fills the ear when it is near.
enum class Rolloff { Linear, Logarithmic, Squared };

class AudioSource : public Component {
    COMPONENT(AudioSource, Component)
public:
    // After everything has moved.
    static constexpr int FrameOrder = 900;

    Ref<AudioClip> clip;
    bool loops = false;
    float volume = 1;
    // For its clip. One-shots are as high as they were recorded.
    float pitch = 1;
    // What plays once is at most by this share higher or lower, each time by another bit.
    float pitchSpread = 0;
    bool playsAtStart = false;
    // The mixer's group; without one the sound goes straight out.
    std::string group;
    // 0: the same wherever it is. 1: softer with distance and from its side.
    float spatialBlend = 0;
    Rolloff rolloff = Rolloff::Linear;
    // Full volume up to the nearer one, nothing softer from the farther one on.
    float minDistance = 20;
    float maxDistance = 100;
    // Past the reverb, or past all effects of its group.
    bool bypassesReverb = false;
    bool bypassesEffects = false;
    float reverbMix = 1;

    // Begins its clip, or goes on where that was paused. A clip that plays once and isn't over yet goes on beside the
    // new one.
    void Play();
    // Its clip. One-shots go on to their end.
    void Stop();
    void StopAll();
    // What plays once goes on to its end, also when its source is switched off or gone. This ends all that such sources
    // have left behind.
    static void StopLeftovers();
    void Pause();
    // Its clip or any one-shot.
    bool IsPlaying() const;
    bool IsLooping() const;
    void PlayOneShot(AudioClip* shot, float shotVolume = 1);

    // Samples from the start of the clip. What is read and written within one frame belongs to the same moment, so that
    // two sources can be brought together exactly.
    int TimeSamples() const;
    void SetTimeSamples(int samples);

protected:
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    struct Gains {
        float left;
        float right;
    };
    Gains HeardGains() const;
    bool IsTooFar(const AudioClip& shot) const;
    void Begin(Voice voice) const;
};

// Hears by its place. The newest one counts; without any, distance doesn't.
class AudioListener : public Component {
    COMPONENT(AudioListener, Component)
public:
    // The z at which it hears, instead of the object's own.
    float depth = -10;
    // What is no further to the left or right is heard in the middle.
    float width = 0;
    // Its left is on the world's right.
    bool isMirrored = false;

    Vec3 Place() const;
    static AudioListener* Current();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};

} // namespace engine
