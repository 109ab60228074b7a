// Pages of one place, one at a time, each with a button that opens it.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUITransition.h"

namespace vantrel {

struct HubTab {
    // A term, for the name of the place.
    std::string title;
    Needed<GUIButton> tabButton;
    Needed<GUITransition> transition;

    Delegate<void()> Selected;
    Delegate<void()> Deselected;
};

// Owned by the screen whose pages they are. Which one is open outlasts its closing.
class HubTabs {
public:
    // The first one is open at first.
    void Add(Thing& screen, HubTab& tab);
    HubTab* Current() const { return m_current; }
    void SetCurrent(HubTab& tab) { m_current = &tab; }
    // When the screen opens: the same page again, with all that belongs to it.
    void Open();
    void Select(HubTab& tab, bool force = false);

private:
    std::vector<HubTab*> m_tabs;
    HubTab* m_current = nullptr;
};

} // namespace vantrel
