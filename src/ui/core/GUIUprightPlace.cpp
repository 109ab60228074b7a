#include "ui/core/GUIUprightPlace.h"

#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Panel.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Screen.h"
#include "ui/core/GUITransition.h"

namespace vantrel {

FIELDS(GUIUprightPlace, shift, staysNearMiddle, narrowShift, scale, size)

static constexpr float NarrowAspect = 1.4f;

void GUIUprightPlace::OnFrame()
{
    bool isUpright = Screen::Height() > Screen::Width();
    bool isNarrow = float(Screen::Width()) < NarrowAspect * float(Screen::Height());
    SetShift(isUpright ? UprightShift() : isNarrow ? narrowShift : Vec2());
    if (scale != 1)
        SetScale(isUpright ? scale : 1);
    if (auto* widget = GetComponent<Widget>(); widget && size != Vec2()) {
        if (m_ownSize == Vec2())
            m_ownSize = {float(widget->Width()), float(widget->Height())};
        Vec2 wanted = isUpright ? size : m_ownSize;
        widget->SetSize(int(wanted.x), int(wanted.y));
    } else if (auto* panel = GetComponent<Panel>(); panel && size != Vec2()) {
        if (m_ownSize == Vec2())
            m_ownSize = panel->clipSize;
        panel->clipSize = isUpright ? size : m_ownSize;
    }
}

Vec2 GUIUprightPlace::UprightShift() const
{
    const Camera* canvas = Interface::GetCamera();
    auto* widget = GetComponent<Widget>();
    if (!staysNearMiddle || !canvas || !widget)
        return shift;
    float wider = canvas->HalfHeight() * canvas->Aspect() - canvas->uprightSize.x;
    return {shift.x + (widget->leftAnchor ? wider : -wider), shift.y};
}

void GUIUprightPlace::SetShift(Vec2 wanted)
{
    Vec2 way = wanted - std::exchange(m_shift, wanted);
    if (way == Vec2())
        return;
    if (auto* widget = GetComponent<Widget>(); widget && widget->IsAnchored())
        widget->SetAnchorShift(widget->AnchorShift() + way);
    else
        GetTransform().SetPosition(GetTransform().Position() + Vec3(way));
    // A transition that slides has to end at the shifted place.
    if (auto* transition = GetComponent<GUITransition>(); transition && transition->showPos != transition->hidePos) {
        *transition->showPos += Vec3(way);
        *transition->hidePos += Vec3(way);
    }
}

void GUIUprightPlace::SetScale(float wanted)
{
    // A transition that pops in has to end at this size.
    auto* transition = GetComponent<GUITransition>();
    bool popsIn = transition && transition->hideScale != 1;
    if (popsIn)
        transition->showScale = wanted;
    if ((!popsIn || transition->IsShown()) && GetTransform().Scale().x != wanted)
        GetTransform().SetScale(wanted);
}

} // namespace vantrel
