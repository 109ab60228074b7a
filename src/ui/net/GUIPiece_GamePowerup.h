// What a crate has brought: an icon flies into the slot, a wheel turns through all that there is, and what stays can be
// fired once.
#pragma once

#include "core/SimpleStateMachine.h"
#include "ui/core/GUIPiece.h"

namespace engine {
class AudioSource;
class Sprite;
} // namespace engine

namespace vantrel {

class AudioSourceSettings;
class GUIButton;
class Powerup;

class GUIPiece_GamePowerup : public GUIPiece {
    COMPONENT(GUIPiece_GamePowerup, GUIPiece)
public:
    enum class PowerupState { Empty, Tweening, Cycling, Selected, Used };

    // Steps of the wheel. The greater number is never reached.
    int cycleCountMin = 15;
    int cycleCountMax = 20;
    float cycleStepDuration = 0.1f;
    // Seconds of the icon's flight.
    float tweenDuration = 0.7f;
    Needed<GUITransition> transition;
    // Where it lands.
    Needed<Transform> pivot;
    Needed<Sprite> powerupIcon;
    // Tells the player that he can aim by pressing somebody's face.
    Needed<Sprite> targetIndicator;
    float showTargetIndicatorDuration = 0.25f;
    Needed<GUITransition> gamepadButtonTransition;
    Needed<Sprite> gamepadButtonSprite;
    std::string spriteNameAndroidTV;
    Needed<GUIButton> powerupButton;
    Needed<Sprite> uiAnimSprite;
    Ref<Object> uiPickupEffect, uiLandedEffect;
    Ref<AudioSourceSettings> audioSourceSettings;
    Ref<Sound> rouletteActiveSound, rouletteEndSound;

    // The icon flies in from this crate. Without one the wheel turns at once.
    void OnPickUpPowerup(Object* powerupObject);
    void UsePowerup();
    void Reset();
    // Null for none.
    void SetPowerup(Powerup* powerup);
    void ClearTargetIndicator();
    PowerupState CurrentState() const { return m_powerupState.State(); }
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnShowing() override;
    void OnHiding() override;
    void OnUpdate() override { m_powerupState.UpdateState(); }

private:
    void InitGamepadIcon();
    void ShowGamepadTransition(bool snap);
    void OnLanded();
    void OnStateEntered(PowerupState state);
    void OnStateUpdated(PowerupState state, float realTime, float gameTime);
    void BeginCycling();
    void UpdateCycling();
    void Hold();
    void ShowTargetIndicator();
    void HoldButtonDown(bool isDown);
    void PlaySound(const Ref<Sound>& sound, bool loops);
    void StopFlight();
    void OnButtonClicked(GUIButton&) { UsePowerup(); }

    SimpleStateMachine<PowerupState> m_powerupState;
    Ref<AudioSource> m_audio;
    // What the wheel shows next stands first.
    std::vector<Ref<Powerup>> m_randomPowerupJukebox;
    Ref<Powerup> m_currentPowerup;
    float m_cycleTimer = 0;
    float m_cycleStepTimer = 0;
};

} // namespace vantrel
