// Stunts that build up over several moments of a run: flips until the landing, glides until the next flame, metres on a
// rail, a ride right before the threat. Of all descriptions the first that fits is taken.
#pragma once

#include "core/WorldPoint.h"
#include "player/Player.h"
#include "scoring/stunts/StuntManager.h"

namespace vantrel {

class Stunt_Trick : public Stunt {
    COMPONENT(Stunt_Trick, Stunt)
public:
    struct ConsecutiveTrickConfig {
        RECORD(ConsecutiveTrickConfig)
        Ref<Sound> sound;
        Ref<Object> effect;
        FlamePowerup::Level ignitionLevel = FlamePowerup::Level::None;
        int comboIncrease = 0;
    };
    ModifiableFloat scoreMultiplier = 1;
    // For the first, the second... of one jump; the last one goes on.
    std::vector<ConsecutiveTrickConfig> consecutiveTricks;

    static Ref<Stunt_Trick> Instance() { return *s_instance; }
    void OnReset() override { m_consecutiveAirTricks = 0; }

protected:
    void OnCreated() override { s_instance = this; }
    void OnEnabled() override;

private:
    void OnLanded(Player&) { OnReset(); }
    void OnDamageTaken(Player&, Player&) { OnReset(); }
    void OnMounted(Player& before, Player& now, Actor* source, bool wasDamageDone);
    void OnTrickFinished(Player& player, const Player::Trick& trick, bool success);

    static inline PerGame<Ref<Stunt_Trick>> s_instance;
    int m_consecutiveAirTricks = 0;
};

class Stunt_Backflip : public Stunt {
    COMPONENT(Stunt_Backflip, Stunt)
public:
    struct MountDescriptor {
        RECORD(MountDescriptor)
        std::string modelCategory;
        // For one flip, for two...
        std::vector<std::string> descriptions;
        std::string multiDescription = "Backflips!";
        // For each.
        int score = 50;
    };
    std::vector<MountDescriptor> mountDescriptors;
    MountDescriptor defaultDescriptor;

    static inline StaticEvent<int, const std::string&> OnBackflipLanded;
    void OnReset() override { m_currentCount = 0; }

protected:
    void OnEnabled() override;

private:
    void OnBackflipped(Player&) { m_currentCount++; }
    void OnDamageTaken(Player&, Player&) { OnReset(); }
    void CheckFlips(Player& player);

    int m_currentCount = 0;
};

class Stunt_Glide : public Stunt {
    COMPONENT(Stunt_Glide, Stunt)
public:
    struct GlideLevel {
        RECORD(GlideLevel)
        std::string description = "Re-entry!";
        ModifiableFloat minGlideDuration = 0;
        ModifiableFloat score = 200;
    };
    struct GlideDescriptor {
        RECORD(GlideDescriptor)
        std::string category;
        // Chosen by the flame that burns already: the first when none does.
        std::vector<GlideLevel> glideLevels;
    };
    std::vector<GlideDescriptor> descriptors;
    // Shorter interruptions don't count.
    float glideMissToleranceDuration = 0.25f;

    static Ref<Stunt_Glide> Instance() { return *s_instance; }
    static inline StaticEvent<Player&, FlamePowerup::Level> Ignited;
    void OnReset() override { ResetGlide(); }

protected:
    void OnCreated() override { s_instance = this; }
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void ResetGlide();
    void OnLanded(Player&) { ResetGlide(); }
    void OnChanged(Player&, Player&) { ResetGlide(); }
    void OnMounted(Player& before, Player& now, Actor* source, bool wasDamageDone);
    void OnIgnoredFreeze(Player& player);
    void OnActorJumped(Actor& actor);

    static inline PerGame<Ref<Stunt_Glide>> s_instance;
    float m_glideTimer = 0;
    float m_glideMissTimer = 0;
    const GlideDescriptor* m_currentGlideDescriptor = nullptr;
    Ref<Player> m_currentPlayer;
};

class Stunt_LineSlide : public Stunt {
    COMPONENT(Stunt_LineSlide, Stunt)
public:
    struct MountDescriptor {
        RECORD(MountDescriptor)
        std::string modelCategory;
        std::string description = "Slide!";
        int score = 50;
    };
    struct LineDescriptor {
        RECORD(LineDescriptor)
        std::string colliderCategory;
        float minSpeed = 20;
        // Also when the hero leaves it into the air.
        bool allowTakeoff = true;
        std::vector<MountDescriptor> mountDescriptors;
        MountDescriptor defaultDescriptor;
    };
    std::vector<LineDescriptor> lineDescriptors;

    static inline StaticEvent<Player&, CollisionHandler&> OnLineSlide;
    void OnReset() override { m_lastCollisionHandler = nullptr; }

protected:
    void OnEnabled() override;

private:
    void OnCollided(Player& player, const Actor::ContactInfo& contact);
    void OnLeftGround(Player& player);
    void LeaveLine(Player& player, bool isTakeoff);

    Ref<CollisionHandler> m_lastCollisionHandler;
};

class Stunt_RailSlide : public Stunt {
    COMPONENT(Stunt_RailSlide, Stunt)
public:
    struct PlayerDescriptor {
        RECORD(PlayerDescriptor)
        std::string playerCategory;
        std::string description = "Grind!";
        int baseScore = 100;
        int scorePerMetre = 20;
    };
    struct LineDescriptor {
        RECORD(LineDescriptor)
        std::string lineCategory;
        std::vector<PlayerDescriptor> playerDescriptors;
    };
    std::vector<LineDescriptor> lineDescriptors;

    void OnReset() override
    {
        m_lineDescriptor = nullptr;
        m_playerDescriptor = nullptr;
    }
    // The metres that the hero has slid before the catch still score.
    void OnCaught() override { FinishSlide(); }

protected:
    void OnEnabled() override;
    // Adds up the metres here: a rail is long, but tells of the hero only when he first touches it.
    void OnFixedStep() override;

private:
    void OnCollided(Player& player, const Actor::ContactInfo& contact);
    void OnLeftGround(Player&) { FinishSlide(); }
    void OnChanged(Player&, Player&) { FinishSlide(); }
    void OnMounted(Player&, Player&, Actor*, bool) { FinishSlide(); }
    void FinishSlide();
    void UpdateDistance(Vec3 position);

    WorldPoint m_lastPosition;
    float m_distance = 0;
    const LineDescriptor* m_lineDescriptor = nullptr;
    const PlayerDescriptor* m_playerDescriptor = nullptr;
};

class Stunt_NarrowEscape : public Stunt {
    COMPONENT(Stunt_NarrowEscape, Stunt)
public:
    struct ThreatDescriptor {
        RECORD(ThreatDescriptor)
        std::string threatCategory = "avalanche";
        int score = 400;
        std::string description = "STUNT_NARROWESCAPE_AVALANCHE";
    };
    // Metres to the threat: nearer than the first the hero rides it, beyond the second he has escaped.
    float rideDistance = 10;
    float escapeDistance = 10;
    float minRideDuration = 0.5f;
    // Shown where the hero has escaped.
    Ref<Object> effect;
    std::vector<ThreatDescriptor> threatDescriptors;

    static inline StaticEvent<Player&> RideAvalanche;
    void OnReset() override { m_rideTimer = 0; }

protected:
    void OnFixedStep() override;

private:
    float m_rideTimer = 0;
};

} // namespace vantrel
