// Where a run is seen: what its mission tells and asks, in the order of a ride. The game's own is ui/run/RunScreens;
// this one shows nothing, so that a mission runs without any screen.
#pragma once

#include "engine/system/PerGame.h"

#include <memory>
#include <string>

namespace vantrel {

class Mission;
class SaveGameLeaderboardEntry;

class RunView {
public:
    static RunView& Get() { return *s_instance ? **s_instance : s_none; }

    // The mission lives, and is told from now on what the player does on the screens.
    virtual void Follow(Mission&) {}
    // The mission that the player has chosen is there. It begins now, or waits for him on the title.
    virtual void OnMissionLoaded(bool /*beginsNow*/) {}
    virtual void OpenTitle() {}

    // False on screens from which no run can begin. The view then opens one that begins the mission again.
    virtual bool AllowsBegin() { return true; }
    // This, OfferSecondChance and Restart answer later, by Mission::OnGameLoaded, OnDeadScreenFinished and
    // OnReadyToRestart. Where they give false nobody will, and the mission goes on at once.
    virtual bool Load() { return false; }
    virtual void Ride() {}
    virtual void Pause() {}
    virtual void Resume() {}
    virtual bool IsPaused() const { return false; }

    virtual bool AllowsDeath() const { return true; }
    virtual bool OfferSecondChance() { return false; }
    // As long as it is true, a hero who was caught isn't lost.
    virtual bool MayOfferSecondChance() const { return false; }
    virtual void ShowResult(const Mission&, int /*score*/, std::shared_ptr<SaveGameLeaderboardEntry>) {}
    virtual void ShowFailure(const std::string& /*reason*/) {}

    // The player gives up. What he has reached so far is shown first.
    virtual void Leave(bool /*wantsHome*/) {}
    virtual bool HasRankToShow() const { return false; }
    virtual bool Restart() { return false; }

protected:
    ~RunView() = default;
    static inline engine::PerGame<RunView*> s_instance;

private:
    static RunView s_none;
};

inline RunView RunView::s_none;

} // namespace vantrel
