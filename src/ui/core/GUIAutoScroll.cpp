#include "ui/core/GUIAutoScroll.h"

#include "engine/content/Fields.h"
#include "engine/input/Input.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(GUIAutoScroll, scrollView, delayAfterDrag, timeToMaxScrollSpeed, maxScrollSpeed)

static constexpr float StationaryEpsilonSqr = 0.01f;
static constexpr size_t PositionHistoryLength = 5;

void GUIAutoScroll::OnEnabled()
{
    Listen(scrollView->DragFinished, &GUIAutoScroll::ResetDelay);
    m_reverseDirection = false;
    ResetDelay();
    RecalculateBounds();
    // Once more for texts that find their size late.
    Invoke(&GUIAutoScroll::RecalculateBounds, 1);
}

void GUIAutoScroll::OnDisabled() { CancelInvoke(&GUIAutoScroll::RecalculateBounds); }

void GUIAutoScroll::ResetDelay()
{
    m_lastDraggedTime = Time::RealSinceStart();
    m_positionHistory.clear();
}

void GUIAutoScroll::RecalculateBounds() { scrollView->InvalidateBounds(); }

bool GUIAutoScroll::CanScroll() const
{
    return (maxScrollSpeed.y != 0 && scrollView->ShouldMoveVertically()) ||
           (maxScrollSpeed.x != 0 && scrollView->ShouldMoveHorizontally());
}

void GUIAutoScroll::OnFrame()
{
    auto idle = float(Time::RealSinceStart() - m_lastDraggedTime) - delayAfterDrag;
    if (!CanScroll() || idle <= 0)
        return;
    const Transform& content = scrollView->GetTransform();
    bool wasMoved = !m_positionHistory.empty() && content.Position() != m_positionHistory.front();
    if (wasMoved || scrollView->Momentum() != Vec2() || !Input::Touches().empty())
        return ResetDelay();
    float ramp = timeToMaxScrollSpeed > 0 ? Clamp01(idle / timeToMaxScrollSpeed) : 1;
    Vec2 step = maxScrollSpeed.XY() * (Time::Delta() * ramp);
    scrollView->MoveRelative(m_reverseDirection ? -step : step);
    scrollView->RestrictWithinBounds(true);
    FollowHistory(content.Position(), step.Length());
}

// Turns round at the end of the content, which shows by the content standing still. Steps that are too small to tell,
// as in the first moments of high frame rates and while the game stands still, prove nothing.
void GUIAutoScroll::FollowHistory(Vec3 position, float step)
{
    m_positionHistory.insert(m_positionHistory.begin(), position);
    if (m_positionHistory.size() <= PositionHistoryLength)
        return;
    m_positionHistory.pop_back();
    if (step * float(PositionHistoryLength) < 2 * std::sqrt(StationaryEpsilonSqr))
        return;
    bool isStuck = std::all_of(m_positionHistory.begin(), m_positionHistory.end(),
                               [&](Vec3 one) { return (one - position).SqrLength() <= StationaryEpsilonSqr; });
    if (isStuck) {
        m_reverseDirection = !m_reverseDirection;
        ResetDelay();
    }
}

} // namespace vantrel
