// A match: every device rides its own run, and the host says what all of them see.
#pragma once

#include "missions/Mission.h"

namespace vantrel {

class SpeechBag;

class Mission_Multiplayer : public Mission {
    COMPONENT(Mission_Multiplayer, Mission)
public:
    std::string typeDisplayName = "Challenge attack";
    // What everybody begins with, and what wins.
    int startingPoints = 3;
    int maxPoints = 6;
    Ref<SpeechBag> speechOnPause;
    // Seconds from the decision to the podium.
    float showWinnerDuration = 3.5f;

    bool HasLeaderboard() const override { return false; }
    bool IsMultiplayer() const override { return true; }
    bool EnablePowerups() const override;
    bool ShowDistanceSigns() const override { return true; }
    bool ShowBestDistanceSign() const override { return false; }
    bool AllowRestart() const override { return false; }
    bool AllowPhotos() const override { return false; }
};

} // namespace vantrel
