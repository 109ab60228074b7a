// Somebody waits at the start, vanishes, and the hero arrives on his mount. The template is read by the mission; a copy
// stands in menus and turns into view.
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

    // It also waits beside the hero before the run.
    Ref<Object> npc;
    // Without an npc: the one that waits for whoever rides.
    bool useDefaultPlayerNPC = false;
    // From the start of the run.
    Vec2 npcOffset{-10, 0};
    // Seconds from the start of the run; the camera glides to it as long.
    float npcSpawnDelay = 0;
    float playerSpawnDelay = 2.8f;
    // Null for the hero as he rides by himself.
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
