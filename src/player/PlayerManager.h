// Who takes part in a run, and the only place where a body is made, exchanged for another, or taken away.
#pragma once

#include "player/HeroSource.h"
#include "player/Player.h"

namespace vantrel {

class PlayerManager : public Component {
    COMPONENT(PlayerManager, Component)
public:
    enum class PlayerType { Human_Local, AI_1, COUNT, None = COUNT };
    enum class PlayerGroup { Human, All };

    // The body that goes, while it still stands.
    static inline StaticEvent<Player&> PlayerRemoved;
    // The new body and the one before it, or null.
    static inline StaticEvent<Player&, Player*> PlayerAdded;

    // None outside of runs.
    static inline PerGame<Ref<HeroSource>> Hero;
    // As whom he gets up, gets off or comes free. Null when there is nobody to become.
    static Player* GetHeroPrefab() { return *Hero ? (*Hero)->GetDefaultPlayerPrefab() : nullptr; }

    static Player* SpawnPlayer(Player* playerPrefab, PlayerType type, Vec3 position, const Quat& rotation);
    static Player* GetPlayer(PlayerType type);
    static bool IsHumanPlayer(const Player* player) { return player && player == Player::Instance(); }
    // The local player's body, or null once he was caught: what is left of him sets nothing off.
    static Player* LivingPlayer();
    static std::vector<Player*> GetPlayers(PlayerGroup group);

    // Whether there is a template to change to, and a registered body to change.
    static bool CanReplace(const Player& currentPlayer, const Player* newPlayerPrefab);
    // The new body, or the old one when it has to stay. His fire, his look and his trails go over as they were; riders,
    // followers and the view are lost with the old one, unless a ChangeOfBody takes them along.
    static Player* ReplacePlayer(Player& currentPlayer, Player* newPlayerPrefab, Vec3 position, const Quat& rotation,
                                 Vec2 velocity, FlamePowerup::Level ignitionLevel);
    // One who rides on somebody else's body.
    static void ReplacePlayer(Player& player, Attachment& attachment);
    static void ReplacePlayer(Attachment& attachment, Player& player);
    static void RemovePlayer(PlayerType type);

private:
    static Player* FinishSpawn(Object* spawned);
    static void SetLocalPlayer(Player* player);
    static Vec3 LiftOutOfGround(const Player& prefab, Vec3 position);

    static inline PerGame<std::map<PlayerType, Ref<Player>>> s_players;
    static inline PerGame<std::map<PlayerType, Ref<Attachment>>> s_attachments;
};

// From one state to the next. Each begins in its own way, and says so: where, turned how, how fast, burning how high.
// All else comes along by this, and whoever changes his body otherwise loses it.
class ChangeOfBody {
public:
    // Takes the riders off him. Whoever is to go another way is taken out of the lists before he changes.
    explicit ChangeOfBody(Player& before);
    Player* To(Player* prefab, Vec3 position, const Quat& rotation, Vec2 velocity, Player::Level ignitionLevel);

    std::vector<Ref<Attachment>> riders;
    // Nobody, unless said.
    Player::FollowerList followers;
    // Out of the body before. Whoever was seen on it already would first sink into it.
    bool springsUp = true;

private:
    Player& m_before;
    Vec3 m_lookedAt;
};

// Caught. It can't happen twice.
class Player_Dead : public Player {
    COMPONENT(Player_Dead, Player)
public:
    bool IsCaught() const override { return true; }
    bool IsInvulnerable() const override { return true; }
    bool AlwaysBreakCombo() const override { return true; }
    bool CanDieByAvalanche() const override { return false; }
};

// A hero: as he rides by himself, as he waits, and as he sits on others.
class PlayerReference : public Component {
    COMPONENT(PlayerReference, Component)
public:
    Needed<Player> playerPrefab;
    Ref<Object> npcPrefab;
    Ref<Attachment> playerAttachment;
};

// Stays with the local player, whichever body he has.
class PlayerFollower : public Component {
    COMPONENT(PlayerFollower, Component)
public:
    bool copyRotation = false;

protected:
    void OnFrame() override;
};

} // namespace vantrel
