// Badges for the title: each kind knows whether it is worth a visit, and leads there. The title shows that of the news.
#pragma once

#include "ui/core/GUIButton.h"

namespace vantrel {

class Mission;

class GUITitleNotification : public Component {
    COMPONENT(GUITitleNotification, Component)
public:
    Needed<GUITransition> transition;
    Needed<GUIButton> button;
    // Opened after what the kind does by itself. May be none.
    Ref<GUIScreen> subScreen;
    std::string subScreenBackgroundName;

    virtual bool ShouldShow() { return false; }
    // Called again, it only moves the badge.
    void Show(Vec3 localPosition);
    void Hide();
    bool IsShowing() const { return m_isShowing; }

protected:
    void OnCreated() override;
    void OnDisabled() override { m_isShowing = false; }

    virtual void OnShow() {}
    virtual void OnButtonClicked() {}

private:
    bool m_isShowing = false;
};

// An advert would pay for a present.
class GUITitleNotification_Gift : public GUITitleNotification {
    COMPONENT(GUITitleNotification_Gift, GUITitleNotification)
public:
    int minRankToShow = 2;
    std::string zoneId = "cabin";

    bool ShouldShow() override;

private:
    void OnButtonClicked() override;
};

// A world is new, or cheaper today.
class GUITitleNotification_Mission : public GUITitleNotification {
    COMPONENT(GUITitleNotification_Mission, GUITitleNotification)
public:
    Needed<Sprite> itemSprite;
    Needed<Object> newObject;
    Needed<Object> discountedObject;

    bool ShouldShow() override;

private:
    void OnShow() override;
    void OnButtonClicked() override;

    Ref<Mission> m_mission;
};

// News that the player hasn't read.
class GUITitleNotification_News : public GUITitleNotification {
    COMPONENT(GUITitleNotification_News, GUITitleNotification)
public:
    Needed<Label> newsCountLabel;

    bool ShouldShow() override;

protected:
    void OnCreated() override;

private:
    void OnShow() override;
};

// The player could sign in. He is asked once.
class GUITitleNotification_Online : public GUITitleNotification {
    COMPONENT(GUITitleNotification_Online, GUITitleNotification)
public:
    static constexpr const char* HasClickedOnlineNotificationKey = "clicked_online_notification";

    int minRankToShow = 4;
    Needed<Sprite> sprite;

    bool ShouldShow() override;

private:
    void OnShow() override;
    void OnButtonClicked() override;
};

} // namespace vantrel
