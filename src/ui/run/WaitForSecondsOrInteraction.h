// For routines: real seconds, or until the player has had enough of it.
#pragma once

#include "engine/input/Controls.h"
#include "engine/object/Routine.h"
#include "engine/system/Time.h"
#include "ui/core/GUIInput.h"

namespace vantrel {

// A player who has seen enough holds or hammers whatever he answers with.
inline bool IsHurrying() { return GUICustomInput::IsJumpPressed() || Controls::IsHeld(Actions::Submit); }

class WaitForSecondsOrInteraction : public Wait {
public:
    explicit WaitForSecondsOrInteraction(float duration) : m_left(duration) {}
    bool IsOver() override
    {
        m_left -= Time::UnscaledDelta();
        return m_left <= 0 || IsHurrying();
    }

private:
    float m_left;
};

} // namespace vantrel
