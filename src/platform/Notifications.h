// Notices for later. They wait in a file of the data folder. While the game runs, the desktop shows those that fall
// due.
#pragma once

#include <optional>
#include <string>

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
    // 0 when it can't be written down.
    static int Schedule(Notification notification);
    static void Cancel(int id);
    static void CancelAll();
    // The latest that was due when the game started counts as what has opened it. It and all before it are gone then.
    static std::optional<Notification> TakeOpening();
};

} // namespace platform
