// In windows that are higher than wide its widget stands so far from where its anchors hold it.
#pragma once

#include "core/Common.h"
#include "engine/gui/Widget.h"

namespace vantrel {

class GUIUprightPlace : public Component {
    COMPONENT(GUIUprightPlace, Component)
public:
    Vec2 shift;

    std::string FindFault() const override;

protected:
    void OnEnabled() override { OnFrame(); }
    void OnFrame() override;
};

} // namespace vantrel
