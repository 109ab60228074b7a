#include "ui/run/HandsAtRest.h"

#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/system/Time.h"
#include "ui/core/GUIInput.h"

namespace vantrel {

// A player who hammers for this long isn't thinking of the ride any more.
static constexpr double Longest = 10;
// The same for a finger or the mouse, which aims at what it presses.
static constexpr double LongestTouch = 5;

void HandsAtRest::Begin(double seconds, double rest)
{
    m_rest = rest;
    m_leastSeconds = seconds;
    m_readyTime = Time::RealSinceStart() + std::max(seconds, rest - GUICustomInput::RestSincePress());
    m_beginTime = Time::RealSinceStart();
    m_haveRested = false;
}

void HandsAtRest::Update()
{
    double now = Time::RealSinceStart();
    if (Controls::IsHeld(Actions::Jump) || Controls::IsHeld(Actions::Submit) || !Input::Touches().empty())
        m_readyTime = std::max(m_readyTime, now + m_rest);
    m_haveRested |= now >= std::min(m_readyTime, m_beginTime + Longest);
}

void HandsAtRest::PressByJumpKey()
{
    Update();
    if (m_haveRested)
        GUICustomInput::PressSelected(Actions::JumpKey);
}

bool HandsAtRest::DoesTouchCount()
{
    m_haveRested |= GUICustomInput::RestBeforePress() >= m_rest || Seconds() >= LongestTouch;
    return m_haveRested;
}

double HandsAtRest::Seconds() const { return Time::RealSinceStart() - m_beginTime; }

bool HandsAtRest::MaySpend() const
{
    return m_haveRested || (Seconds() >= m_leastSeconds && GUICustomInput::RestBeforePress() >= m_rest);
}

bool HandsAtRest::IsAnswer() const
{
    constexpr double SecondsToRead = 1.2;
    return Seconds() >= SecondsToRead ||
           (Seconds() >= m_leastSeconds && GUICustomInput::RestBeforePress() >= ShortRest);
}

} // namespace vantrel
