// A snowball with a nose. It waits at the edge of the picture, says whose it is, and flies at the hero as soon as it
// sees him. Time holds its breath as it comes near.
#pragma once

#include "core/SimpleStateMachine.h"
#include "engine/content/Layers.h"
#include "engine/system/Range.h"
#include "ui/core/GUIGameObjectFollower.h"

namespace engine {
class AudioSource;
}

namespace vantrel {

class AudioSourceSettings;
class FXTrail;
class GUIWorldSpaceLabel;
class Hazard;
class Player;
class PowerupOwner;
class Sound;

class MissileBehaviour : public Component {
    COMPONENT(MissileBehaviour, Component)
public:
    // After the camera, with which it waits, and before the label that follows it.
    static constexpr int FrameOrder = GUIGameObjectFollower::FrameOrder - 1;

    enum class State { Warning, Launched };

    Ref<AudioSourceSettings> audioSourceSettings;
    std::string iconName = "gui_powerup_snowball";
    // Where it waits, in shares of the picture: beyond 1 it is not seen yet.
    Vector2Range spawnScreenPos{{1.3f, 0.7f}, {1.4f, 0.8f}};
    float warningDuration = 3;
    // What it can't see through.
    LayerMask raycastToPlayerLayerMask;
    float timeBetweenRaycasts = 0.2f;
    Ref<Sound> launchSound;
    float launchVelocity = 50;
    LayerMask collisionLayerMask;
    float collisionRadius = 1.3f;
    // The push that anybody but the hero gets who is in its way.
    Vec2 collisionKickNPC{-40, 40};
    // The powerup that sends it. The player whom it was meant for answers with one of its lines.
    std::string powerupPrefabName = "Powerup_Snowball";
    Vec3 ownerLabelOffset{0, -150, 0};
    float ownerLabelDuration = 5;
    // Distances: time slows down within the first, and comes back within the second.
    FloatRange slowTimeIntroRange{6, 30};
    FloatRange slowTimeOutroRange{3, 5};
    float slowTimeAmount = 0.1f;
    std::vector<Ref<Sound>> slowTimeSounds;
    // Drawn only while it flies.
    Ref<FXTrail> trail;

    // Where a straight flight meets somebody who goes on as he does now. If it never does, the place where he is.
    static Vec2 InterceptionPoint(Vec2 from, float speed, Vec2 target, Vec2 targetVelocity);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override { m_state.UpdateState(); }
    void OnLateFrame() override;
    void OnFixedStep() override;
    void OnDisabled() override;

private:
    // What belongs to one flight.
    struct Flight {
        Vec2 spawnScreenPos;
        double lastRaycastTime = 0;
        float ownerLabelTimer = 0;
        bool hasStartedSlowTime = false;
        // Has met something, whatever becomes of it now.
        bool isOver = false;
    };

    void OnStateEntered(State state);
    void OnOwnerChanged();
    void HideOwnerLabel();
    void WaitAtScreenEdge();
    bool SeesPlayer(const Player& player) const;
    void FlyAt(const Player& player);
    void HitPlayer(Player& player);
    void Miss(bool isAnswered);
    void Leave();
    void Answer(int ownerPlayerUID, bool wasPlayerHit) const;
    void UpdateSlowTime(Vec2 position);
    void SetTimeScale(float scale) const;

    SimpleStateMachine<State> m_state;
    Flight m_flight;
    Ref<AudioSource> m_audio;
    Ref<Hazard> m_hazard;
    Ref<PowerupOwner> m_powerupOwner;
    Ref<GUIWorldSpaceLabel> m_ownerLabel;
    std::string m_slowTimeRequestId;
};

} // namespace vantrel
