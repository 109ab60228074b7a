#include "engine/gui/Widget.h"

#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Panel.h"
#include "engine/picture/Screen.h"

namespace engine {

FIELDS(Anchor, target, relative, offset)
FIELDS(Widget, m_width, m_height, m_depth, m_pivot, m_color, leftAnchor, rightAnchor, bottomAnchor, topAnchor,
       followsAnchors, minWidth, minHeight)

void WidgetShape::AddQuad(const Rect& area, const Rect& uv, Color32 bottom, Color32 top, Vec3 extra)
{
    auto first = uint32_t(vertices.size());
    vertices.push_back({{area.x, area.y, 0}, extra, {uv.x, uv.y}, bottom});
    vertices.push_back({{area.x, area.Top(), 0}, extra, {uv.x, uv.Top()}, top});
    vertices.push_back({{area.Right(), area.Top(), 0}, extra, {uv.Right(), uv.Top()}, top});
    vertices.push_back({{area.Right(), area.y, 0}, extra, {uv.Right(), uv.y}, bottom});
    triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void Widget::OnEnabled()
{
    GetTransform().AddFollower(*this);
    JoinPanel();
    UpdateAnchors();
}

void Widget::OnDisabled()
{
    GetTransform().RemoveFollower(*this);
    if (m_panel)
        m_panel->Remove(*this);
    m_panel = nullptr;
}

Panel* Widget::FindPanel() const { return GetComponentInParents<Panel>(true); }

void Widget::JoinPanel()
{
    if (m_panel)
        m_panel->Remove(*this);
    m_batch = SIZE_MAX;
    m_isChanged = false;
    m_panel = FindPanel();
    if (m_panel)
        m_panel->Add(*this);
}

void Widget::OnPoseSet()
{
    if (m_panel)
        MarkChanged();
    else
        JoinPanel();
}

void Widget::OnLateFrame()
{
    if (followsAnchors)
        UpdateAnchors();
}

void Widget::MarkChanged()
{
    if (m_panel && !std::exchange(m_isChanged, true))
        m_panel->Changed(*this);
}

void Widget::SetDepth(int depth)
{
    if (std::exchange(m_depth, depth) != depth && m_panel)
        m_panel->m_needsRebuild = true;
}

void Widget::SetSize(int width, int height)
{
    width = std::max(width, minWidth);
    height = std::max(height, minHeight);
    if (width == m_width && height == m_height)
        return;
    m_width = width;
    m_height = height;
    MarkChanged();
    OnSizeChanged();
}

void Widget::SetWidth(int width) { SetSize(width, m_height); }
void Widget::SetHeight(int height) { SetSize(m_width, height); }

void Widget::SetPivot(Pivot pivot)
{
    if (std::exchange(m_pivot, pivot) == pivot)
        return;
    MarkChanged();
    OnSizeChanged();
}

void Widget::SetColor(Color color)
{
    if (m_color == color)
        return;
    m_color = color;
    MarkChanged();
}

Rect Widget::LocalRect() const
{
    float right = float(int(m_pivot) % 3) / 2, down = float(int(m_pivot) / 3) / 2;
    return {-float(m_width) * right, -float(m_height) * (1 - down), float(m_width), float(m_height)};
}

std::array<Vec3, 4> Widget::WorldCorners() const
{
    Rect r = LocalRect();
    const Transform& t = GetTransform();
    return {t.ToWorld({r.x, r.y}), t.ToWorld({r.x, r.Top()}), t.ToWorld({r.Right(), r.Top()}),
            t.ToWorld({r.Right(), r.y})};
}

Bounds Widget::BoundsOf(const Object& root, const Transform& relativeTo)
{
    Bounds bounds = Bounds::Nothing();
    Mat4 inverse = relativeTo.Matrix().Inverse();
    auto add = [&](auto& self, const Object& object) -> void {
        for (const Widget* widget : object.GetComponents<Widget>())
            for (Vec3 corner : widget->WorldCorners())
                bounds.Add(inverse.Point(corner));
        for (const Object* child : object.Children())
            if (child->IsActive())
                self(self, *child);
    };
    add(add, root);
    return bounds;
}

void Widget::SetAnchorShift(Vec2 shift)
{
    m_anchorShift = shift;
    UpdateAnchors();
}

// Where an anchor lies across or up its target or the canvas, as the parent sees it.
static float PlaceOfAnchor(const Anchor& anchor, const Transform* parent, bool isHorizontal)
{
    float height = Interface::CanvasHeight(), width = height * Screen::Aspect();
    Vec3 low{-width / 2, -height / 2, 0}, high{width / 2, height / 2, 0};
    if (const Widget* target = anchor.target ? anchor.target->GetComponent<Widget>() : nullptr) {
        auto corners = target->WorldCorners();
        low = corners[0];
        high = corners[2];
    }
    if (parent) {
        low = parent->FromWorld(low);
        high = parent->FromWorld(high);
        // In a mirrored parent everything is held from the other side.
        if (low.x > high.x)
            std::swap(low.x, high.x);
    }
    return (isHorizontal ? Lerp(low.x, high.x, anchor.relative) : Lerp(low.y, high.y, anchor.relative)) + anchor.offset;
}

// What is held at one edge only keeps its size.
static void HoldEdges(const std::optional<Anchor>& low, const std::optional<Anchor>& high, const Transform* parent,
                      bool isHorizontal, float& from, float& to)
{
    float size = to - from;
    if (low)
        from = PlaceOfAnchor(*low, parent, isHorizontal);
    if (high)
        to = PlaceOfAnchor(*high, parent, isHorizontal);
    if (low && !high)
        to = from + size;
    else if (high && !low)
        from = to - size;
}

void Widget::UpdateAnchors()
{
    if (!IsAnchored())
        return;
    Transform& transform = GetTransform();
    Vec3 position = transform.Position() - Vec3(std::exchange(m_placedShift, m_anchorShift));
    Vec3 scale = transform.Scale();
    // What is mirrored has its right edge on the left.
    auto nearEdge = [&] { return scale.x < 0 ? LocalRect().Right() * scale.x : LocalRect().x * scale.x; };
    auto lowEdge = [&] { return scale.y < 0 ? LocalRect().Top() * scale.y : LocalRect().y * scale.y; };
    float left = position.x + nearEdge(), right = left + float(m_width) * std::fabs(scale.x);
    float bottom = position.y + lowEdge(), top = bottom + float(m_height) * std::fabs(scale.y);
    HoldEdges(leftAnchor, rightAnchor, transform.Parent(), true, left, right);
    HoldEdges(bottomAnchor, topAnchor, transform.Parent(), false, bottom, top);
    // Only held from both sides it is stretched: what pops in from a scale of 0 keeps its size.
    bool isStretchedX = leftAnchor && rightAnchor && scale.x != 0;
    bool isStretchedY = bottomAnchor && topAnchor && scale.y != 0;
    SetSize(isStretchedX ? int(std::lround((right - left) / std::fabs(scale.x))) : m_width,
            isStretchedY ? int(std::lround((top - bottom) / std::fabs(scale.y))) : m_height);
    Vec3 wanted = Vec3{left - nearEdge(), bottom - lowEdge(), position.z} + Vec3(m_anchorShift);
    if (Distance(wanted, transform.Position()) > 0.01f)
        transform.SetPosition(wanted);
}

Panel* Widget::GetPanel() const { return m_panel; }

int Widget::DrawQueue() const { return m_panel && m_panel->IsActiveAndEnabled() ? m_panel->QueueOf(*this) : 0; }

void Widget::MakeRoomForModels()
{
    if (!std::exchange(m_hasModels, true) && m_panel)
        m_panel->m_needsRebuild = true;
}

} // namespace engine
