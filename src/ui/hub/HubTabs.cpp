#include "ui/hub/HubTabs.h"

#include "ui/hub/HubPieces.h"

namespace vantrel {

void HubTabs::Add(Thing& screen, HubTab& tab)
{
    m_tabs.push_back(&tab);
    if (!m_current)
        m_current = &tab;
    tab.tabButton->Clicked.Add({&screen, [this, &tab](GUIButton&) { Select(tab); }});
}

void HubTabs::Open()
{
    for (HubTab* tab : m_tabs)
        tab->tabButton->SetSelected(tab == m_current);
    if (m_current)
        Select(*m_current, true);
}

void HubTabs::Select(HubTab& tab, bool force)
{
    if (&tab == m_current && !force)
        return;
    if (m_current) {
        m_current->transition->Hide();
        m_current->tabButton->SetSelected(false);
        if (m_current->Deselected)
            m_current->Deselected();
    }
    m_current = &tab;
    tab.tabButton->SetSelected(true);
    tab.transition->Show();
    if (tab.Selected)
        tab.Selected();
    GUIPiece_HubScreenTitle::SetTitleText(tab.title);
}

} // namespace vantrel
