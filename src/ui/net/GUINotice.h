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
    // Takes the place of its usual shift in upright windows during rides: there the way ahead lies where the title has
    // room for notices.
    Ref<GUIUprightPlace> place;
    Vec2 uprightShiftInRides;
    // Added in wide windows during rides.
    Vec3 wideShiftInRides;
    // Added in wide windows while a panel of the title is open: it reaches far down, and the buttons below it are away.
    Vec3 wideShiftBelowPanels;

    // The term is that of the title; with _TEXT behind it, that of the text below. The value fills the gap that the
    // title may have. Nothing happens where no notices are shown.
    static void Notify(const std::string& iconName, const std::string& term, const std::string& value = "");

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    struct Notice {
        std::string iconName;
        std::string term;
        std::string value;
        // Waits while the player is in a menu, on which it would only lie.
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
