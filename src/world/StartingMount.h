// What the player may begin a ride on: `npc` waits at the start until the hero arrives on his mount in its place. The
// mission only reads the template. A copy of it, as `--show` makes one, turns to the viewer as it appears.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Attachment;
class Player;
class SpawnParams;

class StartingMount : public Component {
    COMPONENT(StartingMount, Component)
public:
    // The one that was made last.
    static Ref<StartingMount> Instance() { return *s_instance; }

    // It waits beside the hero before the ride, too.
    Ref<Object> npc;
    // Without an `npc` the figure of the hero waits there.
    bool useDefaultPlayerNPC = false;
    // From the place where the run begins.
    Vec2 npcOffset{-10, 0};
    // Seconds from the start of the run until `npc` and the hero appear. The camera glides to the hero for as long.
    float npcSpawnDelay = 0;
    float playerSpawnDelay = 2.8f;
    // The hero on his mount. Null where he rides as always.
    Ref<Player> playerPrefab;
    std::vector<Ref<Attachment>> playerAttachments;
    // Who doesn't pass by on the title while this is chosen.
    std::vector<Ref<SpawnParams>> excludeTitleSpawnParams;

protected:
    void OnCreated() override;

private:
    static inline PerGame<Ref<StartingMount>> s_instance;
};

} // namespace vantrel
