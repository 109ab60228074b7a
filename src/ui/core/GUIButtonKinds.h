// Buttons by what a click on them does.
#pragma once

#include "engine/content/Unused.h"
#include "ui/core/GUIButton.h"

namespace vantrel {

class GUIButton_Back : public GUIButton {
    COMPONENT(GUIButton_Back, GUIButton)
    void DoClick() override;
};

class GUIButton_Language : public GUIButton {
    COMPONENT(GUIButton_Language, GUIButton)
public:
    std::string languageName = "English";

private:
    void DoClick() override;
};

class GUIButton_MusicToggle : public GUIButton {
    COMPONENT(GUIButton_MusicToggle, GUIButton)
public:
    Ref<Object> activeSprite;
    Ref<Object> inactiveSprite;

protected:
    void OnEnabled() override;

private:
    void DoClick() override;
    void Refresh();
};

class GUIButton_SFXToggle : public GUIButton {
    COMPONENT(GUIButton_SFXToggle, GUIButton)
public:
    Ref<Object> activeSprite;
    Ref<Object> inactiveSprite;

protected:
    void OnEnabled() override;

private:
    void DoClick() override;
    void Refresh();
};

class GUIButton_OpenURL : public GUIButton {
    COMPONENT(GUIButton_OpenURL, GUIButton)
public:
    std::string url;

protected:
    void OnCreated() override;

private:
    void DoClick() override;
};

// Opens the game's page on the web: this computer has no app for it.
class GUIButton_FacebookLink : public GUIButton {
    COMPONENT(GUIButton_FacebookLink, GUIButton)
public:
    Unused<std::string> appUrl;
    std::string webUrl;

private:
    void DoClick() override;
};

class GUIButton_PushScreen : public GUIButton {
    COMPONENT(GUIButton_PushScreen, GUIButton)
public:
    Ref<GUIScreen> screen;

private:
    void DoClick() override;
};

class GUIButton_PopAndPushScreen : public GUIButton {
    COMPONENT(GUIButton_PopAndPushScreen, GUIButton)
public:
    struct StateColours {
        RECORD(StateColours)
        Ref<Widget> sprite;
        Color normalColour;
        Color activeColour{1, 1, 0};
    };
    Ref<GUIScreen> screen;
    // Colours a widget of the button by whether that screen is open.
    StateColours stateColours;

protected:
    void OnFrame() override;

private:
    void DoClick() override;
};

class GUIButton_Toggle : public GUIButton {
    COMPONENT(GUIButton_Toggle, GUIButton)
public:
    Ref<Object> activeSprite;
    Ref<Object> inactiveSprite;
    Event<GUIButton_Toggle&, bool> Toggled;

    bool IsToggled() const { return m_isToggled; }
    void SetToggled(bool toggled);

protected:
    void OnEnabled() override;
    virtual void UpdateToggleThemeState();
    State ShownState() const override;

private:
    void DoClick() override;
    bool m_isToggled = false;
};

} // namespace vantrel
