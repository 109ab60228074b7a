// Where a run is seen: what a mission tells and asks, in the order of a ride. This one shows nothing and never holds
// anybody up, so that a mission runs where there are no screens. Theirs is ui/run/RunScreens.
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

    // It lives, and wants to hear what the screens answer.
    virtual void Follow(Mission&) {}
    // It was chosen, and begins now or waits for him on the title.
    virtual void OnMissionLoaded(bool /*beginsNow*/) {}
    virtual void OpenTitle() {}

    // False where no run begins: then the way leads on to where the mission is asked to begin once more.
    virtual bool AllowsBegin() { return true; }
    // Who gives false leaves it to the mission to go on: here to Mission::OnGameLoaded,
    virtual bool Load() { return false; }
    virtual void Ride() {}
    virtual void Pause() {}
    virtual void Resume() {}
    virtual bool IsPaused() const { return false; }

    virtual bool AllowsDeath() const { return true; }
    // to OnDeadScreenFinished,
    virtual bool OfferSecondChance() { return false; }
    // As long as he may still get one he isn't lost.
    virtual bool MayOfferSecondChance() const { return false; }
    virtual void ShowResult(const Mission&, int /*score*/, std::shared_ptr<SaveGameLeaderboardEntry>) {}
    virtual void ShowFailure(const std::string& /*reason*/) {}

    // He gives up. What he has reached so far is seen first.
    virtual void Leave() {}
    virtual bool HasRankToShow() const { return false; }
    // and to OnReadyToRestart.
    virtual bool Restart() { return false; }

protected:
    ~RunView() = default;
    static inline engine::PerGame<RunView*> s_instance;

private:
    static RunView s_none;
};

inline RunView RunView::s_none;

} // namespace vantrel
