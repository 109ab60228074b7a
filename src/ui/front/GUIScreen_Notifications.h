// Asks whether the player wants to be told of presents. The first time that it could ask it gives him one instead.
#pragma once

#include "ui/core/GUIButton.h"

namespace vantrel {

class Reward_Coins;

class GUIScreen_Notifications : public GUIScreen {
    COMPONENT(GUIScreen_Notifications, GUIScreen)
public:
    static constexpr int MinRunsSinceLaunch = 1;
    static constexpr const char* HasShownKey = "notif_request_shown";
    static constexpr const char* HasGivenGiftKey = "notif_request_gift";

    Needed<GUIButton> okayButton, noThanksButton;
    // One of those that he doesn't have is the present; coins when he has them all.
    std::vector<std::string> rewardItemNames;
    Needed<Reward_Coins> fallbackReward;

    static bool ShouldShow();
    static void Show();
    // The question has to be answered.
    bool OnBack() override { return false; }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnClosed() override;

private:
    void GiveGift();
    void OnButtonClicked(GUIButton& button);

    bool m_shouldRequestAuth = false;
};

} // namespace vantrel
