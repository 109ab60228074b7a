// What an account of a game service watches: achievements, which are reached once, and statistics, which grow. Each
// listens only while somebody is signed in and his progress is loaded.
#pragma once

#include "core/Common.h"

#include <string>

namespace vantrel {

class OnlineAccount;

class OnlineAchievement : public Component {
    COMPONENT(OnlineAchievement, Component)
public:
    std::string Id;
    Ref<OnlineAccount> Account;
    // How much of how much.
    Event<OnlineAchievement&, int, int> Changed;
    Event<OnlineAchievement&> Unlocked;

    void Load();
    void Unload();

protected:
    // Begins to listen, and looks at once whether it is reached.
    virtual void DoLoad() {}
    virtual void DoUnload() {}
    void HandleChanged(int value, int total) { Changed.Raise(*this, value, total); }
    void HandleUnlocked() { Unlocked.Raise(*this); }
    bool IsLoaded() const { return m_isLoaded; }

private:
    bool m_isLoaded = false;
};

class OnlineStatistic : public Component {
    COMPONENT(OnlineStatistic, Component)
public:
    std::string Id;
    Ref<OnlineAccount> Account;
    Event<OnlineStatistic&, int> Incremented;

    void Load();
    void Unload();

protected:
    virtual void DoLoad() {}
    virtual void DoUnload() {}
    void HandleIncremented(int amount) { Incremented.Raise(*this, amount); }

private:
    bool m_isLoaded = false;
};

} // namespace vantrel
