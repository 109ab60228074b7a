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

    // Says who the hero is. Null outside of missions.
    static inline PerGame<Ref<HeroSource>> Hero;
    // As whom the hero gets up, gets off or comes free. Null when there is nobody to become.
    static Player* GetHeroPrefab() { return *Hero ? (*Hero)->GetDefaultPlayerPrefab() : nullptr; }

    static Player* SpawnPlayer(Player* playerPrefab, PlayerType type, Vec3 position, const Quat& rotation);
    static Player* GetPlayer(PlayerType type);
    static bool IsHumanPlayer(const Player* player) { return player && player == Player::Instance(); }
    // The local player's body, or null once he was caught: what is left of him sets nothing off.
    static Player* LivingPlayer();
    static std::vector<Player*> GetPlayers(PlayerGroup group);

    // Whether there is a template to change to, and a registered body to change.
    static bool CanReplace(const Player& currentPlayer, const Player* newPlayerPrefab);
    // Gives the new body, or the old one when it has to stay. The hero is seen on it as before, a fire that had this
    // ignitionLevel already goes on, and his trails stay behind and fade. Riders, followers and the view are lost with
    // the old body, unless a ChangeOfBody takes them along.
    static Player* ReplacePlayer(Player& currentPlayer, Player* newPlayerPrefab, Vec3 position, const Quat& rotation,
                                 Vec2 velocity, FlamePowerup::Level ignitionLevel);
    // One who had a body of his own goes on as a rider on somebody else's, and the other way round.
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

// Takes the hero from one state to the next. Each begins in its own way, and says so: where, turned how, how fast,
// burning how high. All else comes along by this, and is lost when his body is changed in any other way.
class ChangeOfBody {
public:
    // Takes the riders off the old body. Those who aren't to come along have to leave the list before To is called.
    explicit ChangeOfBody(Player& before);
    Player* To(Player* prefab, Vec3 position, const Quat& rotation, Vec2 velocity, Player::Level ignitionLevel);

    std::vector<Ref<Attachment>> riders;
    // Empty, unless the caller wants somebody to follow the new body.
    Player::FollowerList followers;
    // The new body grows out of the one before. Not when the hero gets off his mount: he was seen on it all the time,
    // and would first sink into it.
    bool springsUp = true;

private:
    Player& m_before;
    Vec3 m_lookedAt;
};

// What is left of a hero whom the threat has caught. It can't be caught again.
class Player_Dead : public Player {
    COMPONENT(Player_Dead, Player)
public:
    bool IsCaught() const override { return true; }
    bool IsInvulnerable() const override { return true; }
    bool AlwaysBreakCombo() const override { return true; }
    bool CanDieByAvalanche() const override { return false; }
};

// One hero in three forms: as he rides by himself, as he waits at the start, and as he sits on a mount.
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
