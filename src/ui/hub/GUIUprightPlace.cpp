#include "ui/hub/GUIUprightPlace.h"

#include "engine/content/Fields.h"
#include "engine/picture/Screen.h"

namespace vantrel {

FIELDS(GUIUprightPlace, shift)

std::string GUIUprightPlace::FindFault() const { return GetComponent<Widget>() ? "" : "expected a widget beside it"; }

void GUIUprightPlace::OnFrame()
{
    Vec2 wanted = Screen::Height() > Screen::Width() ? shift : Vec2();
    if (auto* widget = GetComponent<Widget>(); widget->AnchorShift() != wanted)
        widget->SetAnchorShift(wanted);
}

} // namespace vantrel
