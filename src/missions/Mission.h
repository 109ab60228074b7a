// A ride with a purpose. The current one is an instance of its template and owns the run.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Attachment;
class Player;
class PlayerReference;

class Mission : public Component {
    COMPONENT(Mission, Component)
public:
    // Null outside of missions.
    static Mission* Instance() { return *s_instance; }

    // Who rides.
    Ref<PlayerReference> playerReference;

    static inline StaticEvent<Mission*> MissionStarted;
    static inline StaticEvent<> Stopped;

    void Begin();
    void Pause();
    void Resume();
    void Abort();
    void Restart();
    bool IsRunning() const { return m_isRunning; }
    // Also while it loads.
    bool IsRunningOrStopped() const { return m_isRunning; }
    Player* GetDefaultPlayerPrefab() const;
    // The hero as he sits on what he rides.
    Attachment* GetPlayerAttachment() const;
    // Where the hero begins.
    Vec3 StartPos() const;

protected:
    void OnCreated() override { s_instance = this; }

private:
    static inline PerGame<Ref<Mission>> s_instance;
    bool m_isRunning = false;
};

} // namespace vantrel
