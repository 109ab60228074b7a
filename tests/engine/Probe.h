// Components that write down what happens to them.
#pragma once

#include "engine/object/Asset.h"
#include "engine/object/Object.h"
#include "engine/system/Range.h"
#include "engine/system/Text.h"

#include <functional>

using namespace engine;

struct Greeter {
    virtual ~Greeter() = default;
    virtual int Greet() = 0;
};

class Probe : public Component, public Greeter {
    COMPONENT(Probe, Component)
public:
    // Shared by all probes, so entries of several objects stand in the order of their calls until
    // TakeLog empties it.
    static inline std::string log;
    // Leaves an empty log behind, so a test sees just what happened since the last call.
    static std::string TakeLog() { return std::exchange(log, {}); }

    // The numbers have gaps, so a value is not its place in the list: Merry comes second but is 4.
    enum class Mood { Calm, Merry = 4, Wild = 8 };
    struct Part {
        RECORD(Part)
        float weight = 1;
        Ref<Object> prefab;
    };

    float speed = 1;
    int count = 0;
    std::string text;
    Mood mood = Mood::Calm;
    Vec3 offset;
    Color color;
    FloatRange range;
    std::vector<Part> parts;
    std::vector<float> numbers;
    Ref<Object> target;
    std::vector<Ref<Object>> others;
    Ref<Probe> friendProbe;
    Ref<Transform> pivot;
    Ref<Asset> asset;
    // May stay empty. The view it gets is valid just during the call, as Hear passes text from a
    // temporary string.
    std::function<void(std::string_view hook)> onHook;

    int Greet() override { return count; }
    // Equal bounds pass; a min of 2 with a max of 1 gives the message. An empty string means no
    // fault.
    std::string FindFault() const override { return range.min > range.max ? "range: upside down" : ""; }
    void Call() { Note("call"); }
    void Hear(int number) { Note(Concat("hear", number).c_str()); }

    using Component::Listen;
    using Component::ListenForLife;
    using Component::Unlisten;

protected:
    void OnCreated() override { Note("created"); }
    void OnEnabled() override { Note("enabled"); }
    void OnStarted() override { Note("started"); }
    void OnFixedStep() override { Note("step"); }
    void OnFrame() override { Note("frame"); }
    void OnLateFrame() override { Note("late"); }
    void OnDisabled() override { Note("disabled"); }
    void OnDestroyed() override { Note("destroyed"); }

private:
    // Sets a space before each entry but the first, as in "owner.created owner.enabled". The log
    // is written before onHook runs, so a callback that reads it finds its own hook there.
    void Note(const char* hook)
    {
        log += Concat(log.empty() ? "" : " ", Name(), ".", hook);
        if (onHook)
            onHook(hook);
    }
};

// Overrides nothing, so nothing is called.
class Quiet : public Component {
    COMPONENT(Quiet, Component)
public:
    int value = 0;
};

// Has fields that content must fill.
class Keeper : public Component {
    COMPONENT(Keeper, Component)
public:
    struct Item {
        RECORD(Item)
        Needed<Object> thing;
    };

    Needed<Object> kept;
    std::vector<Item> items;
};

class Tune : public Asset {
    ASSET(Tune, Asset)
public:
    float volume = 1;
};
