// What the player sees of a run, and where each of its screens leads. Its source is the way of a run, in order.
#pragma once

#include "core/Common.h"
#include "missions/RunView.h"

namespace vantrel {

class RunScreens : public Component, public RunView {
    COMPONENT(RunScreens, Component)
public:
    void Follow(Mission& mission) override;
    void OnMissionLoaded(bool beginsNow) override;
    void OpenTitle() override;

    bool AllowsBegin() override;
    bool Load() override;
    void Ride() override;
    void Pause() override;
    void Resume() override;
    bool IsPaused() const override;

    bool AllowsDeath() const override;
    bool OfferSecondChance() override;
    bool MayOfferSecondChance() const override;
    void ShowResult(const Mission& mission, int score, std::shared_ptr<SaveGameLeaderboardEntry> entry) override;
    void ShowFailure(const std::string& reason) override;

    void Leave(bool wantsHome) override;
    bool HasRankToShow() const override;
    bool Restart() override;

    // Where the buttons of the result, the credits and the rank screen lead.
    static void ShowRank();
    static void GoHome();
    static void ReturnToTitle();

protected:
    void OnCreated() override;
    void OnDestroyed() override;
};

} // namespace vantrel
