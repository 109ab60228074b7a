#include "ui/demo/GUIWidgetDemo.h"

#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/system/Time.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUIWidgets.h"
#include "ui/demo/GUICoverFlow.h"

namespace vantrel {

FIELDS(GUIWidgetDemo, rows, pageFlow, pages, mirrored, sticker, indicator, changing, interval)

void GUIWidgetDemo::OnStarted()
{
    pageFlow->Init(
        [this](int page, Transform& parent) { return Instantiate(pages.at(size_t(page)).Get(), &parent.GetObject()); });
    pageFlow->SetCount(int(pages.size()));
    Invoke(&GUIWidgetDemo::TakeTurn, 0, interval);
}

void GUIWidgetDemo::TakeTurn()
{
    int turn = m_turn++;
    FillRows(turn % 4 == 3 ? 5 : 12);
    pageFlow->Show(turn % std::max(pageFlow->Count(), 1), false);
    mirrored->UpdateFlip(turn % 2 == 1);
    sticker->SetShowing(turn % 2 == 0);
    indicator->SetCount(turn % 3 * 617);
}

void GUIWidgetDemo::FillRows(int count)
{
    rows->ClearElements();
    for (int i = 0; i < count; i++) {
        auto* row = rows->AddElement<GUIElement_Sprite>();
        row->sprite->SetColor(i % 2 == 0 ? Color() : Color(0.8f, 0.88f, 1));
        row->GetComponentInChildren<Label>()->SetText(Concat("Row ", i + 1));
        auto* marks = row->GetComponentInChildren<GUIElementList>();
        marks->Resize(i % 4 + 1);
        marks->UpdateElementPositions();
        for (int mark = 0; mark < marks->ElementCount(); mark++)
            marks->GetElementAt<GUIElement_CommonToggleSprite>(mark)->SetToggled(mark <= m_turn % 4, true);
    }
    rows->UpdateElementPositions();
}

void GUIWidgetDemo::OnFrame()
{
    auto now = float(Time::UnscaledNow());
    changing->SetAlpha(0.6f + 0.4f * Sin(now * 120));
    changing->SetWidth(200 + int(80 * Sin(now * 90)));
}

} // namespace vantrel
