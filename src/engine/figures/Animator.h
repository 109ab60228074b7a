// Moves a figure by states. The game only sets parameters; what they mean stands in an AnimatorStates asset.
#pragma once

#include "engine/figures/Pose.h"
#include "engine/object/Component.h"
#include "engine/system/Range.h"

namespace engine {

// "on_ground & speed > 0.5", "!in_water", "idle = 2", "trick" (a flag, or a trigger that is used up by it)
struct AnimatorCondition {
    static constexpr const char* Expected = "parameters joined by &, like on_ground & speed > 0.5";
    static bool FromText(std::string_view text, AnimatorCondition& condition);

    struct Test {
        std::string parameter;
        char comparison; // '?' true, '!' false, '>' '<' '='
        float value;
    };
    std::vector<Test> tests;
};

struct AnimatorState {
    RECORD(AnimatorState)

    std::string name;
    // One clip, or several between which the parameter blends: they lie evenly over the range and keep step with the
    // first.
    std::vector<Ref<AnimationClip>> clips;
    std::string blendParameter;
    FloatRange blendRange{0, 1};
    float speed = 1;
};

struct AnimatorTransition {
    RECORD(AnimatorTransition)

    // Empty: from any other state.
    std::string from;
    std::string to;
    AnimatorCondition when;
    // Only once the clip has run through.
    bool afterEnd = false;
    // Seconds.
    float blend = 0.15f;
};

// A state that is put on top of whatever plays: how far its clips lead away from the figure at rest is added.
struct AnimatorOverlay {
    RECORD(AnimatorOverlay)

    std::string state;
    AnimatorCondition when;
    // Seconds.
    float blend = 0.2f;
};

struct AnimatorParameter {
    RECORD(AnimatorParameter)

    std::string name;
    float value = 0;
};

class AnimatorStates : public Asset {
    ASSET(AnimatorStates, Asset)
public:
    // What parameters begin with, where that isn't 0.
    std::vector<AnimatorParameter> parameters;
    // A figure begins with the first.
    std::vector<AnimatorState> states;
    std::vector<AnimatorOverlay> overlays;
    // The first that fits is taken.
    std::vector<AnimatorTransition> transitions;

    std::string FindFault() const override;
    int FindState(std::string_view name) const;
};

class Animator : public Component {
    COMPONENT(Animator, Component)
public:
    // Before everything that looks at the figure in the late frame.
    static constexpr int FrameOrder = -100;

    // An exchange takes effect when the component is enabled the next time.
    Ref<AnimatorStates> states;
    bool usesUnscaledTime = false;

    // Parameters that no state asks for are simply kept.
    void SetBool(std::string_view name, bool value) { SetFloat(name, value); }
    bool GetBool(std::string_view name) const { return GetFloat(name) != 0; }
    void SetInteger(std::string_view name, int value) { SetFloat(name, float(value)); }
    int GetInteger(std::string_view name) const { return int(GetFloat(name)); }
    void SetFloat(std::string_view name, float value) { Set(name, {value, false}); }
    float GetFloat(std::string_view name) const;
    // Set until a transition has used it.
    void SetTrigger(std::string_view name) { Set(name, {1, true}); }

    const std::string& CurrentState() const;
    // At once, without blending.
    void Play(std::string_view state);
    // Takes over what another figure with the same states is just doing, so that one can take the other's place unseen.
    void GoOnFrom(const Animator& other);

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;

private:
    struct Parameter {
        float value;
        bool isTrigger;
    };
    struct Playing {
        int state = 0;
        float time = 0;
        float weight = 1;
        float blend = 0;
    };

    void Set(std::string_view name, Parameter parameter);
    bool Holds(const AnimatorCondition& condition) const;
    void UseTriggers(const AnimatorCondition& condition);
    void ChooseState();
    void Advance(Playing& playing, float seconds) const;
    void AddState(const Playing& playing, float weight, bool isOverlay);

    Ref<AnimatorStates> m_states;
    std::map<std::string, Parameter, std::less<>> m_parameters;
    std::optional<Puppet> m_puppet;
    // The newest last; those before it fade out beneath.
    std::vector<Playing> m_playing;
    // One for each overlay of the states.
    std::vector<Playing> m_overlays;
    Puppet::Pose m_pose;
};

} // namespace engine
