// He waits where the next ride begins, dressed as he will ride, and his mount with him. When it does he jumps on his
// board or on what he rides, and he is gone in the frame in which the player stands in his place. Riders are larger
// than he is, to be seen from afar: the player grows while the camera draws back.
#pragma once

#include "core/Common.h"
#include "engine/system/Range.h"

namespace engine {
class AnimationClip;
class Animator;
class ClipPlayer;
} // namespace engine

namespace vantrel {

class ModelRenderer;
class Player;

class WaitingHero : public Component {
    COMPONENT(WaitingHero, Component)
public:
    // Everything that is seen, the board and the bird, too. It plays what they do when he jumps: its own clip, or that
    // of the mount that waits with him.
    Needed<ClipPlayer> scene;
    Needed<ModelRenderer> model;
    // Sits on his board, and flies up when he jumps.
    Ref<Animator> bird;
    Needed<AnimationClip> waitClip;
    // Now and then, after so many seconds.
    Needed<AnimationClip> boredClip;
    FloatRange boredPeriod{12, 20};
    Needed<AnimationClip> jumpClip;
    // Seconds until the player has his size.
    float growDuration = 0.5f;
    // Otherwise he stands wherever his object is.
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
    void Prepare();
    void Play(AnimationClip& clip, float speed = 1);
    void JumpOn();
    void OnPlayerSpawned(Player& player);
    void Grow();

    Ref<ClipPlayer> m_body;
    Ref<Object> m_mountPrefab;
    Ref<Object> m_mount;
    float m_boredTimer = 0;
    bool m_isOff = false;
    // Who has taken over, from what size, and for how long.
    Ref<ModelRenderer> m_grown;
    float m_grownFrom = 1;
    float m_growTime = 0;
};

} // namespace vantrel
