#include "ui/hub/GUIUprightPlace.h"

#include "engine/content/Fields.h"
#include "engine/picture/Screen.h"
#include "ui/core/GUITransition.h"

namespace vantrel {

FIELDS(GUIUprightPlace, shift, scale)

std::string GUIUprightPlace::FindFault() const
{
    return shift == Vec2() || GetComponent<Widget>() ? "" : "expected a widget beside it";
}

void GUIUprightPlace::OnFrame()
{
    bool isUpright = Screen::Height() > Screen::Width();
    Vec2 wanted = isUpright ? shift : Vec2();
    if (auto* widget = GetComponent<Widget>(); widget && widget->AnchorShift() != wanted)
        widget->SetAnchorShift(wanted);
    if (scale == 1)
        return;
    float size = isUpright ? scale : 1;
    // What pops in does so to this size.
    auto* transition = GetComponent<GUITransition>();
    bool popsIn = transition && transition->hideScale != 1;
    if (popsIn)
        transition->showScale = size;
    if ((!popsIn || transition->IsShown()) && GetTransform().Scale().x != size)
        GetTransform().SetScale(size);
}

} // namespace vantrel
