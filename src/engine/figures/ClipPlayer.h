// Plays single clips on an object and what is below it.
#pragma once

#include "engine/figures/Pose.h"
#include "engine/object/Component.h"

namespace engine {

class ClipPlayer : public Component {
    COMPONENT(ClipPlayer, Component)
public:
    std::vector<Ref<AnimationClip>> clips;
    bool playsAtStart = true;
    float speed = 1;
    bool usesUnscaledTime = false;

    // By the clip's name, or the first one.
    bool HasClip(std::string_view name = "") const { return Find(name); }
    void Play(std::string_view name = "");
    void PlayClip(AnimationClip& clip);
    void Stop() { m_isPlaying = false; }
    bool IsPlaying() const { return m_isPlaying; }
    AnimationClip* Current() const { return m_current; }
    // Within the current clip: 1 at its end, and more in further rounds.
    float NormalisedTime() const;
    void SetNormalisedTime(float time);
    float Length() const { return m_current ? m_current->length : 0; }
    // Shows the pose of this moment at once.
    void Sample();

protected:
    void OnCreated() override { m_puppet.emplace(GetObject()); }
    void OnEnabled() override;
    void OnFrame() override;

private:
    AnimationClip* Find(std::string_view name) const;

    std::optional<Puppet> m_puppet;
    // Written anew for each pose; a member only so that its memory is used again.
    Puppet::Pose m_pose;
    Ref<AnimationClip> m_current;
    float m_time = 0;
    bool m_isPlaying = false;
};

} // namespace engine
