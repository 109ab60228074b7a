// The match has ended for a reason that isn't this player's.
#pragma once

#include "core/TimeScaleManager.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"
#include "ui/run/HandsAtRest.h"

namespace engine {
class Label;
}

namespace vantrel {

class GUIScreen_GameNetDisconnected : public GUIScreen {
    COMPONENT(GUIScreen_GameNetDisconnected, GUIScreen)
public:
    Needed<Label> titleLabel, contentLabel, diagErrorLabel;
    Needed<GUIButton> okayButton;

    // Terms. Without a next screen it only goes away.
    void Setup(const std::string& title, const std::string& content, const std::string& diagError,
               GUIScreen* nextScreen);
    bool OnBack() override { return false; }
    bool HeedsKeys() const override { return m_hands.HaveRested(); }

protected:
    void OnCreated() override;
    void OnOpened() override;
    void OnClosed() override;
    void OnUpdate() override;

private:
    Ref<GUIScreen> m_nextScreen;
    HandsAtRest m_hands;
    TimeStop m_timeStop{"gui_popup"};
};

} // namespace vantrel
