// Asks a player who has ridden for a while whether he would tell others of the game.
#pragma once

#include "ui/core/GUIButton.h"

namespace vantrel {

class Mission;

class GUIScreen_Rating : public GUIScreen {
    COMPONENT(GUIScreen_Rating, GUIScreen)
public:
    static constexpr int MinRunsSinceLaunch = 2;
    // Seconds of riding.
    static constexpr float MinRunDurationSinceLaunch = 300;
    static constexpr int MinRunsSinceLastRating = 20;
    static constexpr const char* RunsUntilNextRating = "runs_until_next_rating";
    static constexpr const char* LastRatedVersionKeyBase = "rated_version_";

    // Two layouts with the same buttons. Only the second one is ever seen.
    Needed<Object> defaultContainer;
    Needed<GUIButton> okayButton, notNowButton;
    Needed<Object> googlePlayContainer;
    Needed<GUIButton> okayButton2, notNowButton2;
    // Where it can be told. Without one nobody is asked.
    std::string storePageAddress;

    static bool ShouldShow();
    static void Show();
    // A player who goes back isn't asked again.
    bool OnBack() override;

protected:
    void OnCreated() override;
    void OnOpening() override;

private:
    static std::string LastRatedVersionKey();
    void OnMissionStarted(Mission& mission);
    void OnButtonClicked(GUIButton& button);
    static void RememberRating();
    static void Close();
};

} // namespace vantrel
