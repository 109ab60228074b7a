// What hangs and who sits on ropes. The rope brings them, tells them their place along it, from 0 at its left end to 1,
// and calls them late in every frame.
#pragma once

#include "core/Common.h"
#include "core/SimpleStateMachine.h"
#include "engine/object/Asset.h"
#include "engine/physics/Contact2D.h"
#include "engine/system/Range.h"

namespace engine {
class AnimationClip;
class ClipPlayer;
} // namespace engine

namespace vantrel {

class RandomSoundEffect;
class Rope;

// Hangs on the rope until somebody who rides there knocks it off. Without an effect or a replacement it stays.
class RopeAttachment : public Component {
    COMPONENT(RopeAttachment, Component)
public:
    bool rotateWithRope = true;
    // Half of what it takes up.
    float attachmentRadius = 0.5f;
    // Stays upright.
    Ref<Transform> hangingNode;
    Ref<Object> detachEffect;
    Ref<Object> detachReplacementPrefab;

    bool CanDetach() const { return detachEffect || detachReplacementPrefab; }
    void AttachToRope(Rope& rope, float xPercent);
    void OnRopeUpdate();
    void DetachFromRope();

protected:
    void OnDisabled() override { m_rope = nullptr; }

private:
    Ref<Rope> m_rope;
    float m_xPercent = 0;
};

class RopeNPC : public Component {
    COMPONENT(RopeNPC, Component)
public:
    bool rotateWithRope = true;
    float npcRadius = 0.5f;

    // The hero has driven one off.
    static inline StaticEvent<> PlayerInteracted;

    bool IsAttachedToRope() const { return m_isAttachedToRope; }
    void AssignRope(Rope& rope, float xPercent);
    void OnRopeUpdate();
    virtual void OnPlayerHitRope() {}

protected:
    void OnDisabled() override;

    bool m_isAttachedToRope = false;

private:
    Ref<Rope> m_rope;
    float m_xPercent = 0;
    // The rope's last movement that this has followed. While the rope rests there is nothing to do.
    double m_lastModifiedTime = 0;
};

// Flies away when the hero lands on the rope or comes near.
class RopeNPCBird : public RopeNPC, public TriggerReceiver {
    COMPONENT(RopeNPCBird, RopeNPC)
public:
    // Seconds between two things it does while it sits.
    FloatRange idleDelay{1, 3};
    // Turned to where it flies.
    Ref<Transform> rotateNode;
    Ref<Object> takeOffEffect;
    Ref<RandomSoundEffect> takeOffSound;
    Needed<ClipPlayer> anim;
    std::vector<Ref<AnimationClip>> idleClips;
    Needed<AnimationClip> takeOffClip;
    Needed<AnimationClip> flyClip;
    // Degrees, counted from the right upwards, and towards or away from the viewer.
    FloatRange flyAngle{30, 60};
    FloatRange flySpeed{30, 40};
    FloatRange flyZVel{0, 0};
    // Seconds.
    float takeOffDuration = 0.5f;
    float flyAccelerationDuration = 0.5f;
    float flyRotationDuration = 0.5f;
    float flyLifetime = 6;

    void StartFlying();
    void OnPlayerHitRope() override { StartFlying(); }
    void OnTriggerEnter(Collider2D& other) override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    enum class State { Idle, TakeOff, Fly };
    void OnStateEntered(State state);
    void OnStateUpdated(State state, float realTime, float gameTime);
    void Idle();
    void Fly();

    struct Flight {
        Vec3 velocity;
        Quat rotation;
        // Shares of the way to full speed and to the final rotation.
        float velocityPercent = 0;
        float rotationPercent = 0;
    };

    Ref<Collider2D> m_collider;
    SimpleStateMachine<State> m_state;
    Flight m_flight;
    float m_idleTimer = 0;
};

} // namespace vantrel
