// The hero before his ride: a figure that waits where the ride will begin, dressed as he will be, with his mount. Then
// it jumps on its board or on that mount, and is gone in the frame in which the hero's body (`Player`) stands in its
// place. Bodies on the slope are larger, to be seen from afar: his grows while the camera draws back.
#pragma once

#include "core/Common.h"
#include "engine/system/Range.h"

namespace engine {
class AnimationClip;
class Animator;
class ClipPlayer;
} // namespace engine

namespace vantrel {

class ModelMesh;
class ModelRenderer;
class Player;

class WaitingHero : public Component {
    COMPONENT(WaitingHero, Component)
public:
    // Holds all that is seen of him, the board and the bird, too. When he jumps it plays the clip that moves these: its
    // own, or that of the mount that waits with him.
    Needed<ClipPlayer> scene;
    Needed<ModelRenderer> model;
    // Sits on his board, and flies up when he jumps. The clips move its parent, so it flies from wherever it sat.
    Ref<Animator> bird;
    Needed<AnimationClip> waitClip;
    // Now and then, after this many seconds.
    Needed<AnimationClip> boredClip;
    FloatRange boredPeriod{12, 20};
    Needed<AnimationClip> jumpClip;
    // Seconds until his body on the slope has its full size.
    float growDuration = 0.5f;
    // He stands where rides begin, beside his mount. Otherwise wherever his object is, and alone.
    bool isAtStart = true;

protected:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    static bool IsWaiting();
    void Appear();
    void BringMount();
    AnimationClip& SceneClip() const;
    void StandOnGround();
    void SeatBird();
    void Prepare();
    void Play(AnimationClip& clip, float speed = 1);
    void JumpOn();
    void OnPlayerSpawned(Player& player);
    void Grow();
    void SlideIntoPlace();

    Ref<ClipPlayer> m_body;
    Ref<Object> m_mountPrefab;
    Ref<Object> m_mount;
    // Where the bird sits on this board or figure.
    Ref<ModelMesh> m_seatMesh;
    Vec3 m_seat;
    float m_boredTimer = 0;
    bool m_isOff = false;
    // The body that has taken over and grows, the size at which it began, and the seconds since.
    Ref<ModelRenderer> m_grown;
    float m_grownFrom = 1;
    float m_growTime = 0;
    // The hero on that body, where the hips of the waiting figure were last, and how far from his place he began.
    Ref<ModelMesh> m_rider;
    Vec3 m_landed;
    Vec3 m_slide;
};

} // namespace vantrel
