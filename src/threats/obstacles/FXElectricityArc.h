// Lightning from a trigger to an actor. It clings to him, and he is heavier meanwhile.
#pragma once

#include "core/Common.h"

namespace engine {
class ParticleSystem;
class Renderer;
} // namespace engine

namespace vantrel {

class Actor;
class ElectricityTrigger;
class Player;

class FXElectricityArc : public Component {
    COMPONENT(FXElectricityArc, Component)
public:
    // Runs along its z, and is stretched.
    Needed<Transform> root;
    Needed<Renderer> electricityRenderer;
    // How long the arc is when the root isn't stretched.
    float baseLength = 8;
    // Short of the target's middle.
    float targetRadiusOffset = 0.5f;
    std::vector<Ref<ParticleSystem>> otherParticles;
    float gravityMultiplier = 2;
    float fadeOutDuration = 1;
    Ref<Object> fadeOutEffectPrefab;

    // The trigger may be null.
    static inline StaticEvent<Player&, ElectricityTrigger*> PlayerZapBegin;
    static inline StaticEvent<Player&, ElectricityTrigger*> PlayerZapEnd;

    // Null once it has gone, also when the pool has handed the same body to somebody else.
    Actor* Target() const;
    void SetTarget(Actor* target);
    float RootDistanceOffset() const { return m_rootDistanceOffset; }
    void SetRootDistanceOffset(float offset);
    Ref<ElectricityTrigger> ElecTrigger;

    // Back to full strength, also while it fades.
    void Refresh();
    void FadeOut();
    bool IsReadyToDespawn() const;
    std::string FindFault() const override { return baseLength > 0 ? "" : "baseLength: above 0"; }

protected:
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    void Show(bool isShown);
    void MultiplyGravity(float& value);

    Ref<Actor> m_target;
    uint64_t m_targetSerial = 0;
    float m_rootDistanceOffset = 0;
    bool m_isFadingOut = false;
    double m_fadeOutStartTime = 0;
};

} // namespace vantrel
