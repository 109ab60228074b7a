// The hero rolled up in a snowball that grows until it bursts.
#pragma once

#include "player/Player.h"

namespace vantrel {

class Actor_Snowball;
class FXCameraShake;
class FXTrail;

class Player_Snowball : public Player {
    COMPONENT(Player_Snowball, Player)
public:
    struct BreakSettings {
        RECORD(BreakSettings)
        // What becomes of the ball when the hero changes to a mount: it comes along, or stays behind.
        Ref<Attachment> mounteeAttachment;
        Ref<Object> mounteePrefab;
        ModifiableFloat lifeTime = 10;
        // After minLifeTime seconds the ball breaks when it becomes slower than minSpeed.
        float minLifeTime = 1;
        float minSpeed = 10;
        std::vector<std::string> breakOnPassCategories;
        // Balls smaller than this pass unharmed.
        float breakOnPassRadius = 2;
        std::vector<std::string> breakOnCollisionAbortCategories;
        Ref<Object> effect;
    };
    struct SnowballEffectsSettings {
        RECORD(SnowballEffectsSettings)
        // The track in the snow, as wide as the ball.
        Ref<FXTrail> ballTrail;
        // Shakes harder, the faster the ball is.
        Ref<FXCameraShake> cameraShake;
    };

    BreakSettings breakSettings;
    SnowballEffectsSettings snowballEffectsSettings;

    static inline StaticEvent<Player_Snowball&> BreakOnCollision;

    void BreakSnowball(bool collided);
    float LiftInput() const override;
    void SetLiftInput(float liftInput) override;
    bool HasTimeToLive() const override { return breakSettings.lifeTime > 0; }
    float TimeToLiveRatio() const override;
    Player* OnMount(Player& newPlayer) override;

protected:
    void OnAbortedCollision(const Actor::ContactInfo& contact) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    struct State {
        float airTimer = 0;
        float groundTimer = 0;
        float lifeTimer = 0;
    };

    void OnInteractionTriggerPassed(InteractionTrigger& trigger, Player& player);
    void UpdateGround();
    void UpdateEffects() const;

    Ref<Actor_Snowball> m_snowball;
    float m_ballTrailStartWidth = 0;
    float m_cameraShakeDefaultMagnitude = 0;
    State m_state;
};

} // namespace vantrel
