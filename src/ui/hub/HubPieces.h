// What the places of the hut have in common: the picture behind them, their name, and how the camera looks meanwhile.
#pragma once

#include "ui/core/GUIScreen.h"

namespace engine {
class Label;
class ParticleSystem;
} // namespace engine

namespace vantrel {

// Also false for what can't be loaded: nobody has to wait for that.
bool IsLoading(const BundleList& bundles);

// Makes something swell for a moment, from its own size.
void Punch(Transform& pivot, float scale, float duration);

// Covers the world, which isn't drawn as long as it can't be seen.
class GUIPiece_HubScreenBackground : public GUIPiece {
    COMPONENT(GUIPiece_HubScreenBackground, GUIPiece)
public:
    struct Background {
        RECORD(Background)
        std::string name;
        Ref<GUITransition> transition;
        // Covers what is seen through the background, as the map, until the place has it taken away.
        Ref<Widget> screenOverlay;
        std::vector<Ref<ParticleSystem>> particles;
    };
    // Frames in which the world is drawn before it is uncovered.
    static constexpr int HideWaitFrameCount = 3;

    // The first one also stands in for names that aren't among them.
    std::vector<Background> backgrounds;
    // Lets nothing of the world through while one goes and the other comes.
    Ref<Object> crossFadeBackground;

    Event<const std::string&> BackgroundShowing;
    Event<const std::string&> BackgroundHiding;

    void ShowBackground(const std::string& backgroundName, bool snap = false);
    void EnableWorldRenderingAndHide();
    bool IsTransitioning() const;
    void ShowCurrentScreenOverlay(float duration);
    void HideCurrentScreenOverlay(float duration);

    std::string FindFault() const override;

protected:
    void OnShowing() override { m_hideDelayFrameCount = 0; }
    void OnUpdate() override;
    void OnHiding() override;
    void OnHidden() override { m_current = nullptr; }

private:
    const Background& Find(const std::string& backgroundName) const;
    void LeaveCurrent(bool snap);
    void SetEmitting(const Background& background, bool isEmitting) const;
    void SwitchOverlayOff();
    void SetCrossFading(bool isCrossFading) const;

    // One of the backgrounds, or null.
    const Background* m_current = nullptr;
    int m_hideDelayFrameCount = 0;
};

// The name of the place, and the way back from it.
class GUIPiece_HubScreenTitle : public GUIPiece {
    COMPONENT(GUIPiece_HubScreenTitle, GUIPiece)
public:
    Needed<Label> titleLabel;
    // Keys don't need it: they have one that goes back.
    Ref<Object> closeButtonObject;

    // A term.
    static void SetTitleText(const std::string& term);

protected:
    void OnCreated() override;
    void OnShowing() override;

private:
    void ShowCloseButton();
};

// Another picture in some worlds: what lies on the sheets is snow, and sand where it never snows.
class GUIWorldSprite : public Component {
    COMPONENT(GUIWorldSprite, Component)
public:
    // As their missions are called.
    std::vector<std::string> worlds;
    std::string spriteName;

protected:
    void OnEnabled() override;

private:
    std::string m_usualSpriteName;
};

// A place of the hut: the shop, the map, the photos.
class GUIScreen_HubPlace : public GUIScreen {
    COMPONENT(GUIScreen_HubPlace, GUIScreen)
public:
    CameraTargetSettings cameraTargetSettings;
    Ease cameraEaseType = Ease::CubicOut;
    float cameraEaseDuration = 0.5f;

    bool ShouldLookAtUICamera() const override { return true; }
    // Only above the hut: elsewhere the camera stays with the screens below.
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
};

} // namespace vantrel
