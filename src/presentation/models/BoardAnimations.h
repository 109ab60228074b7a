// What a board does by itself: springs that shoot out when its rider jumps, the lean and stance of the figure on it,
// and how a pair of skis stands.
#pragma once

#include "engine/system/Range.h"
#include "engine/tween/Tween.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/models/ModelMesh.h"

namespace vantrel {

class ModelRenderer;

class BoardSpringAnimation : public Component, public ModelEventReceiver {
    COMPONENT(BoardSpringAnimation, Component)
public:
    std::vector<Ref<Transform>> springNodes;
    Vec3 punchBaseScale = Vec3::One;
    // A jump swings the springs towards this and back.
    Vec3 punchExtendedScale{1, 1, 4};
    float punchScaleDuration = 0.5f;
    Vec3 retractScale{1, 1, 0};
    float retractDelay = 0.5f;
    float retractDuration = 1;
    std::string jumpModelEvent = "jump";
    // The shop shows the springs out, without a movement.
    std::string shopModelEvent = "shop";
    Ref<AudioSourceSettings> audioSourceSettings;
    std::vector<Ref<Sound>> jumpSounds;
    FloatRange jumpSoundVolume{0.7f, 1};

    void OnModelEvent(const ModelMesh::ModelEvent& ev) override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { m_audio->Stop(); }

private:
    void Jump();
    void SetScales(Vec3 scale);

    // One for each spring, made at the first jump.
    std::vector<Tween> m_tweens;
    Ref<AudioSource> m_audio;
};

// Tells the animation how far the board's angle is ahead of a smoothed copy of itself: its rider leans into sudden
// turns.
class BoardParamAnimator : public Component {
    COMPONENT(BoardParamAnimator, Component)
public:
    Ref<ModelRenderer> model;
    // The share of the way per second.
    float angleFilter = 5;

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    float m_lastAngle = 0;
};

// Stands beside the renderer of what a figure rides on, and tells the figure's animation whether that is skis. It does
// so in every state of the hero, also when he is frozen or head down in the snow.
class BoardStance : public Component {
    COMPONENT(BoardStance, Component)
protected:
    void OnFrame() override;
};

// Two skis. They lie one ahead of the other, as they are ridden. Where nobody wears them, in the shop and beside the
// waiting hero, they stand on their ends, and this puts them level: else one would hang in the air.
class SkiPair : public Component {
    COMPONENT(SkiPair, Component)
public:
    Needed<Transform> near, far;

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void Spread(float share);

    float m_ahead = 0;
};

} // namespace vantrel
