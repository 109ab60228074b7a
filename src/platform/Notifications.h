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
    // As the desktop's theme names it.
    std::string icon;
    // Kept for whoever is opened by it.
    std::string data;
    bool wasShown = false;
};

struct Notifications {
    static bool AreAvailable();
    static int Schedule(Notification notification);
    // What is due already has been shown. It stays until somebody has followed it.
    static void Cancel(int id);
    static void CancelAll();
    // For whoever comes to the game, or back to its window: those that may have called him, the latest last.
    static std::vector<Notification> Due();
    // Forgets all notices with these data: whoever came by one has what it promised.
    static void Finish(const std::string& data);

    // Each once.
    static void ShowDue(const std::function<void(const Notification&)>& show);
    // The game may have written others meanwhile.
    static void ReadAgain();
};

} // namespace platform
