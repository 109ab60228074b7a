// Covers the whole screen while worlds are exchanged, with a picture that spins in and out.
#pragma once

#include "engine/tween/Ease.h"
#include "ui/core/GUIPiece.h"

namespace engine {
class Label;
class Sprite;
} // namespace engine

namespace vantrel {

class TextureResourceLoader;

class GUIPiece_ScreenOverlay : public GUIPiece {
    COMPONENT(GUIPiece_ScreenOverlay, GUIPiece)
public:
    Needed<Transform> container;
    float containerEnterScale = 10;
    // Degrees.
    float containerEnterRotation = -90;
    float containerEnterDuration = 0.4f;
    Ease containerEnterEaseType = Ease::QuintOut;
    float containerExitScale = 10;
    float containerExitRotation = 90;
    float containerExitDelay = 0.2f;
    float containerExitDuration = 0.5f;
    Ease containerExitEaseType = Ease::QuintIn;
    Ease containerExitRotationEaseType = Ease::QuintOut;
    Ref<TextureResourceLoader> iconLoader;
    Ref<TextureResourceLoader> iconBackgroundLoader;
    // Shows the picture that has the transition's name, if there is one; otherwise its own.
    Ref<Sprite> iconSprite;
    float iconEnterDelay = 0;
    float iconEnterDuration = 0.5f;
    Ease iconEnterEaseType = Ease::QuintOut;
    float iconExitDuration = 0.3f;
    Ease iconExitEaseType = Ease::QuintIn;
    Ref<GUITransition> infoLabelTransition;
    Ref<Label> infoLabel;

    // The term is shown the next time, and the cover stays for at least this many seconds after that.
    void SetupInfoLabel(const std::string& text, float minDuration);
    bool ReadyToHide() const;
    void SetIcon(const std::string& transitionName);

protected:
    void OnCreated() override;
    void OnShowing() override;
    void OnUpdate() override;
    void OnHiding() override;

private:
    Routine FadeIconIn();
    Routine FadeIcon(float from, float to, Ease ease, float duration);
    void SetIconAlpha(float alpha);
    void OnFocusChanged(bool hasFocus);

    std::string m_ownIconName;
    bool m_hasStartedTransitionIn = false;
    std::string m_nextInfoLabelText;
    float m_nextInfoLabelMinDuration = 0;
    double m_infoLabelShowTime = 0;
};

} // namespace vantrel
