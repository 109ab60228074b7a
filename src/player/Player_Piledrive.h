// Stuck in the snow, head first.
#pragma once

#include "player/Player.h"

namespace vantrel {

class Player_Piledrive : public Player {
    COMPONENT(Player_Piledrive, Player)
public:
    struct GetUpSettings {
        RECORD(GetUpSettings)
        // The body that the hero gets. Without it he becomes the mission's hero.
        Ref<Player> playerPrefab;
        bool getUpOnIgnite = true;
        float recoverDelay = 3;
        float recoverKickForwardSpeed = 20;
        float recoverKickUpSpeed = 10;
        float delayDecayPerTap = 0.1f;
        float delayBetweenTaps = 0.2f;
        float animationDuration = 1;
        float tapAnimBoolDuration = 0.05f;
    };
    struct MaterialEffects {
        RECORD(MaterialEffects)
        Ref<PhysicsMaterial2D> material;
        Ref<Object> getUpEffect;
        Ref<Object> tapEffect;
    };

    GetUpSettings getUpSettings;
    std::vector<MaterialEffects> materialEffects;

    static inline StaticEvent<Player&, Player&> PlayerPiledriveGetUp;

    // What the hero is stuck in.
    PhysicsMaterial2D* PiledriveMaterial() const { return m_piledriveMaterial; }
    void SetPiledriveMaterial(PhysicsMaterial2D* material) { m_piledriveMaterial = material; }
    void AddRecoveryTime(float duration);
    void GetUp();
    void FinishGettingUp(Level ignitionLevel);

    bool AlwaysBreakCombo() const override { return true; }
    void SetLiftInput(float liftInput) override;
    bool Ignite(Level minIgnitionLevel) override;
    bool CanDieByAvalanche() const override { return true; }

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void SpawnEffect(Ref<Object> MaterialEffects::*effect) const;

    bool m_hasPlayedInitialVO = false;
    float m_recoverTimer = 0;
    // What was left on m_recoverTimer after the last tap that counted.
    float m_recoverTimerOnTap = 0;
    bool m_tapping = false;
    float m_getUpAnimationTimer = 0;
    float m_tapAnimationTimer = 0;
    Ref<PhysicsMaterial2D> m_piledriveMaterial;
};

} // namespace vantrel
