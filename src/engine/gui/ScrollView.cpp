#include "engine/gui/ScrollView.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"

namespace engine {

FIELDS(ScrollView, movesHorizontally, movesVertically, glide)
FIELDS(ScrollHandle)
FIELDS(Grid, cell, columns)

void ScrollView::MoveRelative(Vec2 offset)
{
    if (!movesHorizontally)
        offset.x = 0;
    if (!movesVertically)
        offset.y = 0;
    GetTransform().SetPosition(GetTransform().Position() + Vec3(offset));
    SetClipOffset(ClipOffset() - offset);
}

const Bounds& ScrollView::ContentBounds()
{
    if (m_hasBounds)
        return m_bounds;
    // What has yet to pop in has no size to be measured by; it stays as it is until somebody asks again.
    Vec3 scale = GetTransform().WorldScale();
    bool hasSize = scale.x != 0 && scale.y != 0;
    m_bounds = hasSize ? Widget::BoundsOf(GetObject(), GetTransform()) : Bounds::Nothing();
    // Before it is seen it may still grow, and is measured each time.
    m_hasBounds = hasSize && IsActiveAndEnabled();
    return m_bounds;
}

bool ScrollView::ShouldMoveHorizontally()
{
    return movesHorizontally && ContentBounds().max.x - ContentBounds().min.x > clipSize.x + 0.5f;
}

bool ScrollView::ShouldMoveVertically()
{
    return movesVertically && ContentBounds().max.y - ContentBounds().min.y > clipSize.y + 0.5f;
}

// How far it would have to move for the content to fill the area; content that is smaller stays at its start.
Vec2 ScrollView::Overshoot()
{
    const Bounds& content = ContentBounds();
    if (content.IsNothing())
        return {};
    Rect area = ClipRect();
    auto along = [](float low, float high, float areaLow, float areaHigh, bool startsHigh) {
        if (high - low <= areaHigh - areaLow)
            return startsHigh ? areaHigh - high : areaLow - low;
        return low > areaLow ? areaLow - low : high < areaHigh ? areaHigh - high : 0.0f;
    };
    Vec2 over{along(content.min.x, content.max.x, area.x, area.Right(), false),
              along(content.min.y, content.max.y, area.y, area.Top(), true)};
    return {movesHorizontally ? over.x : 0, movesVertically ? over.y : 0};
}

bool ScrollView::RestrictWithinBounds(bool instant)
{
    Vec2 over = Overshoot();
    // At once even the least is taken back, or slow scrolling would tremble at its end. A spring isn't begun for so
    // little.
    if (over.Length() < (instant ? 0.001f : 0.5f))
        return false;
    if (instant)
        MoveRelative(over);
    else
        SpringTo(ClipOffset() - over);
    m_momentum = {};
    return true;
}

void ScrollView::SpringTo(Vec2 clipOffset, float duration)
{
    m_springTarget = clipOffset;
    m_springSpeed = 3 / std::max(duration, 0.01f);
    m_isSpringing = true;
}

void ScrollView::ResetPosition()
{
    m_isSpringing = false;
    m_momentum = {};
    m_hasBounds = false;
    MoveRelative(ClipOffset());
    const Bounds& content = ContentBounds();
    if (content.IsNothing())
        return;
    Rect area = ClipRect();
    MoveRelative({area.x - content.min.x, area.Top() - content.max.y});
}

void ScrollView::OnPress(bool pressed)
{
    bool wasDragging = std::exchange(m_isDragging, pressed);
    if (pressed) {
        m_isSpringing = false;
        m_momentum = {};
        m_hasBounds = false;
    } else if (wasDragging) {
        RestrictWithinBounds(false);
        DragFinished.Raise();
    }
}

void ScrollView::OnDrag(Vec2 pixels)
{
    Vec2 offset = pixels * Interface::PixelSizeAdjustment();
    // Beyond the end it gives way only half.
    Vec2 over = Overshoot();
    if (over.x * offset.x < 0)
        offset.x /= 2;
    if (over.y * offset.y < 0)
        offset.y /= 2;
    MoveRelative(offset);
    float seconds = std::max(Time::UnscaledDelta(), 0.001f);
    m_momentum = Lerp(m_momentum, offset / seconds, 0.5f);
    m_wasDragged = true;
}

void ScrollView::OnWheel(float notches)
{
    Vec2 offset = movesVertically ? Vec2{0, -notches * 160} : Vec2{notches * 160, 0};
    MoveRelative(offset);
    RestrictWithinBounds(true);
}

void ScrollView::OnLateFrame()
{
    float seconds = Time::UnscaledDelta();
    // A finger that rests before it lets go throws nothing.
    if (m_isDragging && !std::exchange(m_wasDragged, false))
        m_momentum *= 0.5f;
    if (m_isSpringing) {
        Vec2 left = ClipOffset() - m_springTarget;
        Vec2 step = left * std::min(1.0f, seconds * m_springSpeed);
        m_isSpringing = left.Length() > 0.5f;
        MoveRelative(m_isSpringing ? step : left);
    } else if (!m_isDragging && m_momentum.Length() > 1) {
        MoveRelative(m_momentum * seconds);
        m_momentum *= std::exp(-seconds * 3 / std::max(glide, 0.01f));
        if (Overshoot().Length() > 0.5f)
            RestrictWithinBounds(false);
    } else if (!m_isDragging) {
        m_momentum = {};
    }
    Panel::OnLateFrame();
}

static void ForView(Component& component, const std::function<void(ScrollView&)>& what)
{
    if (auto* view = component.GetComponentInParents<ScrollView>())
        what(*view);
}
void ScrollHandle::OnPress(bool pressed)
{
    ForView(*this, [&](ScrollView& view) { view.OnPress(pressed); });
}
void ScrollHandle::OnDrag(Vec2 pixels)
{
    ForView(*this, [&](ScrollView& view) { view.OnDrag(pixels); });
}
void ScrollHandle::OnWheel(float notches)
{
    ForView(*this, [&](ScrollView& view) { view.OnWheel(notches); });
}

void Grid::Reposition()
{
    std::vector<Object*> shown;
    for (Object* child : GetObject().Children())
        if (child->IsActive())
            shown.push_back(child);
    int perRow = columns > 0 ? columns : std::max(int(shown.size()), 1);
    for (size_t i = 0; i < shown.size(); i++) {
        int along = int(i) % perRow, row = int(i) / perRow;
        shown[i]->GetTransform().SetPosition({float(along) * cell.x, -float(row) * cell.y, 0});
    }
}

} // namespace engine
