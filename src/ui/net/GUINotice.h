// Short notices at the lower edge, one at a time: an achievement, a sign-in, progress from another computer. They stay
// whatever screens come and go.
#pragma once

#include "core/Singleton.h"
#include "ui/core/GUITransition.h"
#include "ui/core/GUIUprightPlace.h"

#include <deque>
#include <optional>

namespace engine {
class Label;
class Sprite;
} // namespace engine

namespace vantrel {

class OnlineAccount;

class GUINotice : public Singleton<GUINotice> {
    COMPONENT(GUINotice, Singleton<GUINotice>)
public:
    Ref<GUITransition> transition;
    Ref<Sprite> iconSprite;
    Ref<Label> titleLabel;
    Ref<Label> textLabel;
    // Real seconds.
    float showDuration = 3;
    // In upright windows the way ahead of a ride lies where the title has room for them.
    Ref<GUIUprightPlace> place;
    Vec2 uprightShiftInRides;
    // And in wide ones where he rides alone.
    Vec3 wideShiftInRides;
    // A panel of the title reaches far down, and the buttons below it are away.
    Vec3 wideShiftBelowPanels;

    // The term of the title; with _TEXT behind it the one of the text. What the title has a place for comes last.
    // Nothing happens where no notices are shown.
    static void Notify(const std::string& iconName, const std::string& term, const std::string& value = "");

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    struct Notice {
        std::string iconName;
        std::string term;
        std::string value;
        // It would only lie on the menu that he is in.
        bool isForRides = false;
    };

    void OnAchievementUnlocked(const std::string& id) { m_waiting.push_back({"MedalGold", id, "", true}); }
    void OnAuthenticated(OnlineAccount& account);
    void OnDeauthenticated(OnlineAccount&) { Notify("Cloud", "ONLINE_SIGNED_OUT"); }
    void ChoosePlace();
    void OnSynchronised();

    std::deque<Notice> m_waiting;
    Notice m_shown;
    double m_hideTime = 0;
    // Until then nobody is told again that progress has come in.
    double m_mergedUntil = 0;
    Vec2 m_uprightShift;
    std::optional<Vec3> m_ownPosition;
};

} // namespace vantrel
