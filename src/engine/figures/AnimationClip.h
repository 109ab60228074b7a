// Movements written as text: which node or field has which value at which time.
//
//     AnimationClip
//       length: 0.8
//       tracks:
//         - Torso rotation 0 0 -10 @0.4 0 0 -14 @0.8 0 0 -10
//         - Scarf Ribbon.wind 2
#pragma once

#include "engine/object/Asset.h"
#include "engine/system/Maths.h"
#include "engine/tween/Ease.h"

#include <optional>
#include <string>
#include <vector>

namespace engine {

class Object;

struct AnimationTrack {
    static constexpr const char* Expected =
        "a node, what of it (position, rotation, scale or Component.field), values, and @time before those that follow";
    static bool FromText(std::string_view text, AnimationTrack& track);

    struct Key {
        float time;
        // Rotations are kept as their angles, so that a key can ask for a whole turn.
        Vec4 value;
    };

    // A path from the animator's object, "." for itself.
    std::string node;
    std::string property;
    std::vector<Key> keys;
};

struct AnimationEvent {
    RECORD(AnimationEvent)
    float time = 0;
    std::string name;
};

// In a loop the last key of a track leads back to its first.
enum class Wrap { Once, Loop, BackAndForth };

class AnimationClip : public Asset {
    ASSET(AnimationClip, Asset)
public:
    float length = 1;
    Wrap wrap = Wrap::Loop;
    // From each key to the next. Without one the movement flows through its keys and comes to rest only where it turns.
    std::optional<Ease> ease;
    std::vector<AnimationTrack> tracks;
    std::vector<AnimationEvent> events;

    // The time within the clip.
    float Wrapped(float time) const;
    // At a time within the clip, as Wrapped gives it.
    Vec4 ValueAt(const AnimationTrack& track, float time) const;
    // Tells the receivers on the object of what passes from one time up to the other, over all rounds. They may do
    // anything, also to the object.
    void TellEvents(Object& object, float from, float to) const;
    std::string FindFault() const override;
};

// Told of the events of clips on the animator's object, as they pass.
struct AnimationEventReceiver {
    virtual void HandleEvent(const std::string& name) = 0;

protected:
    ~AnimationEventReceiver() = default;
};

} // namespace engine
