// A ride with a purpose. The current one owns the run: its world, its hero, its beginning and its end.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Attachment;
class Location;
class Player;
class PlayerReference;

class Mission : public Component {
    COMPONENT(Mission, Component)
public:
    // Null outside of missions.
    static Mission* Instance() { return *s_instance; }

    Ref<Location> location;
    // Who rides.
    Ref<PlayerReference> playerReference;

    static inline StaticEvent<Mission&> MissionStarted;
    static inline StaticEvent<> Stopped;
    static inline StaticEvent<Player&> PlayerSpawned;

    void Begin();
    void Pause();
    void Resume();
    void Abort();
    void Restart();
    bool IsRunning() const { return m_isRunning; }
    // Also while it loads.
    bool IsRunningOrStopped() const { return m_isRunning; }
    // Whole metres since the start.
    int CurrentDistance() const { return m_currentDistance; }

    Player* GetDefaultPlayerPrefab() const;
    // The hero as he sits on what he rides.
    Attachment* GetPlayerAttachment() const;
    // Where the hero begins.
    Vec3 StartPos() const;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFixedStep() override;

private:
    void Stop();

    static inline PerGame<Ref<Mission>> s_instance;
    bool m_isRunning = false;
    int m_currentDistance = 0;
};

} // namespace vantrel
