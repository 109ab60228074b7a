// What one can press in the hut and at its door.
#pragma once

#include "core/BundleManager.h"
#include "ui/core/GUIButton.h"

namespace engine {
class AnimationClip;
}

namespace vantrel {

class MissionStartingMount;
class ModelRenderer;

// Points at the door for a player who stays on the title for a while.
class GUIWorldHubHint : public Component {
    COMPONENT(GUIWorldHubHint, Component)
public:
    Needed<GUITransition> transition;

protected:
    void OnFrame() override;
};

// A thing in the world that can be touched only while its screen is open.
class GUIWorldScreenObject : public Component {
    COMPONENT(GUIWorldScreenObject, Component)
public:
    Needed<GUIScreen> screen;
    // Seen only as long as the thing can be touched.
    Ref<Panel> panel;

protected:
    void OnStarted() override;

private:
    void SetOpen(bool isOpen);
};

// The door: into the hut.
class GUIButton_WorldHub : public GUIButton {
    COMPONENT(GUIButton_WorldHub, GUIButton)
private:
    void DoClick() override;
};

// A thing that stands for one of the hut's places.
class GUIButton_WorldHubObject : public GUIButton {
    COMPONENT(GUIButton_WorldHubObject, GUIButton)
public:
    Needed<GUIScreen> screen;
    std::string backgroundName = "profile";
    // Played by the ClipPlayer beside it when the thing is pressed.
    Ref<AnimationClip> pressedClip;

    std::string FindFault() const override;

private:
    void DoClick() override;
};

// The sign that shows what the player begins his ride on. A press takes the next mount that he has won.
class GUIButton_WorldHubStartingMount : public GUIButton {
    COMPONENT(GUIButton_WorldHubStartingMount, GUIButton)
public:
    Needed<ModelRenderer> signModel;
    float punchDuration = 0.5f;
    float punchScale = 1.25f;

protected:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void DoClick() override;
    void RefreshSign();
    void SetBundles(const BundleList& bundles);

    Ref<MissionStartingMount> m_mountConfig;
    BundleList m_signBundles;
};

} // namespace vantrel
