// For routines: real seconds, or until the player has had enough of it.
#pragma once

#include "engine/object/Routine.h"
#include "engine/system/Time.h"
#include "ui/core/GUIInput.h"

namespace vantrel {

class WaitForSecondsOrInteraction : public Wait {
public:
    explicit WaitForSecondsOrInteraction(float duration) : m_left(duration) {}
    bool IsOver() override
    {
        m_left -= Time::UnscaledDelta();
        return m_left <= 0 || GUICustomInput::IsJumpPressed();
    }

private:
    float m_left;
};

} // namespace vantrel
