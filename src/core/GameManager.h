// The game as a whole: makes the managers that the start-up doesn't, and knows whether the player is still there.
#pragma once

#include "core/Singleton.h"
#include "engine/content/Unused.h"
#include "engine/object/Asset.h"

namespace vantrel {

// Creates a manager from each template, in their order and under its name. A template is left out when something active
// has that name already.
void CreateManagers(const std::vector<Ref<Object>>& templates, Object* parent);

class GameManager : public Singleton<GameManager> {
    COMPONENT(GameManager, Singleton<GameManager>)
public:
    // Initialising until there is a world.
    enum class State { Initialising, Title };

    std::vector<Ref<Object>> managerPrefabs;

    Event<State> OnStateChanged;
    // The clock shows another hour: one has passed, also while the computer slept, or somebody has set it.
    static inline StaticEvent<> HourChanged;

    // Whether the player is in this window. True until the window tells otherwise.
    static bool ApplicationHasFocus() { return *s_hasFocus; }
    // Everything is about to go: nothing needs to be put away in order any more.
    static bool HasApplicationQuit() { return *s_hasQuit; }

    bool Initialising() const { return m_state == State::Initialising; }
    void Initialise() { SetState(State::Title); }
    void SetState(State state);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    void OnFocusChanged(bool hasFocus) { s_hasFocus = hasFocus; }
    void OnQuitting();
    void OnWorldLoaded() { m_hasWorld = true; }
    void OnWorldUnloaded() { m_hasWorld = false; }

    static inline PerGame<bool> s_hasFocus;
    static inline PerGame<bool> s_hasQuit;
    State m_state = State::Initialising;
    bool m_hasWorld = false;
    // Since 1970.
    double m_hour = 0;
};

// The managers that differ from platform to platform.
class PlatformManager : public Singleton<PlatformManager> {
    COMPONENT(PlatformManager, Singleton<PlatformManager>)
public:
    struct PlatformDescriptor {
        RECORD(PlatformDescriptor)
        std::vector<Ref<Object>> managers;
    };
    Unused<PlatformDescriptor> editor;
    Unused<PlatformDescriptor> iOS;
    Unused<PlatformDescriptor> tvOS;
    // The one that this game is made for.
    PlatformDescriptor googlePlay;
    Unused<PlatformDescriptor> amazon;
    Unused<PlatformDescriptor> nook;
    Unused<PlatformDescriptor> unknown;

protected:
    void OnCreated() override;
};

} // namespace vantrel
