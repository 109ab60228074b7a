// A notice on the board.
#pragma once

#include "save/SaveGameManager.h"

namespace vantrel {

struct OnlineNewsItem {
    RECORD(OnlineNewsItem)
    std::string id;
    // The date as it is shown.
    std::string postedDate;
    // For this player alone.
    bool isPersonal = false;
    // Terms, or plain text.
    std::string title;
    std::string message;
    // The address of a texture, of which the upper half is seen. May be none.
    std::string imageResourceName;
    // As DeepLink reads it. May be none.
    std::string link;

    bool IsViewed() const { return std::ranges::count(SaveGameManager::ViewedNewsItemIds(), id) > 0; }
    void MarkViewed() const { SaveGameManager::MarkNewsItemViewed(id); }
};

} // namespace vantrel
