// Notices for later. They wait in a file of the data folder. What falls due is shown by the game while it runs, and by
// a timer of the desktop otherwise.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace platform {

struct Notification {
    // Given when it is scheduled; from 1 on.
    int id = 0;
    // Seconds since 1970.
    double date = 0;
    std::string title;
    std::string text;
    // As content names it. Not shown: the desktop shows the game's own.
    std::string icon;
    // What it leads to, as a link. The game reads it when the notice has called the player.
    std::string data;
    bool wasShown = false;
};

struct Notifications {
    static bool AreAvailable();
    static int Schedule(Notification notification);
    // Only what isn't due yet. What was shown already stays until the player has followed it.
    static void Cancel(int id);
    static void CancelAll();
    // All that are due, the latest last: one of them may have called the player to the game, or back to its window.
    static std::vector<Notification> Due();
    // Forgets all notices with these data: the player has come by one, and has what it promised.
    static void Finish(const std::string& data);

    // Shows what is due, each notice once, and of those with the same data only the latest.
    static void ShowDue(const std::function<void(const Notification&)>& show);
    // For the timer's program: the game may have written others meanwhile.
    static void ReadAgain();
};

} // namespace platform
