// The pieces of the interface. A widget is a rectangle around its object; what derives from it fills the rectangle.
//
// The interface has a canvas of its own, 2048 units high and as wide as the window's shape asks for, with the origin in
// the middle. Upright windows are 4266 high, and higher where they would be less than 2400 wide. Widgets belong to the
// nearest Panel above them.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/Transform.h"
#include "engine/picture/DrawList.h"
#include "engine/picture/Material.h"

namespace engine {

class Panel;

enum class Pivot { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };

// Where an edge of a widget is held: this far across the target, and this many units from there.
struct Anchor {
    RECORD(Anchor)
    // Another widget; none is the canvas.
    Ref<Object> target;
    // 0 its left or lower edge, 1 its right or upper one.
    float relative = 0;
    float offset = 0;
};

// Corners for one frame and the material that they want.
struct WidgetShape {
    const Material* material = nullptr;
    std::vector<Vertex> vertices;
    std::vector<uint32_t> triangles;

    void AddQuad(const Rect& area, const Rect& uv, Color32 bottom, Color32 top, Vec3 extra = {});
    void AddQuad(const Rect& area, const Rect& uv, Color32 color) { AddQuad(area, uv, color, color); }
};

class Widget : public Component, PoseFollower {
    COMPONENT(Widget, Component)
public:
    // After whatever moves widgets in this frame, and before their panels.
    static constexpr int FrameOrder = 200;
    static constexpr int CanvasHeight = 2048;

    // Higher ones are in front, within their panel.
    int Depth() const { return m_depth; }
    void SetDepth(int depth);
    int Width() const { return m_width; }
    int Height() const { return m_height; }
    void SetWidth(int width);
    void SetHeight(int height);
    void SetSize(int width, int height);
    Pivot GetPivot() const { return m_pivot; }
    void SetPivot(Pivot pivot);
    Color GetColor() const { return m_color; }
    void SetColor(Color color);
    float Alpha() const { return m_color.a; }
    void SetAlpha(float alpha) { SetColor(m_color.WithAlpha(alpha)); }

    // Around the object's own place.
    Rect LocalRect() const;
    // In the world: lower left, upper left, upper right, lower right.
    std::array<Vec3, 4> WorldCorners() const;
    // Holds all widgets from there on down, as that object sees them. The root itself may still be switched off.
    static Bounds BoundsOf(const Object& root, const Transform& relativeTo);

    std::optional<Anchor> leftAnchor, rightAnchor, bottomAnchor, topAnchor;
    // In every frame. Otherwise anchors act only when the widget is switched on, and by UpdateAnchors.
    bool followsAnchors = true;
    int minWidth = 0;
    int minHeight = 0;
    void UpdateAnchors();
    // How far it is from where the anchors hold it, as its parent sees it: what slides in from a corner.
    Vec2 AnchorShift() const { return m_anchorShift; }
    void SetAnchorShift(Vec2 shift);
    bool IsAnchored() const { return leftAnchor || rightAnchor || bottomAnchor || topAnchor; }

    Panel* GetPanel() const;
    // The number in the order of drawing, for models that lie right behind or before it; 0 while it isn't drawn.
    int DrawQueue() const;
    // Has the widget drawn apart from the others: among widgets that are drawn in one go no model finds room.
    void MakeRoomForModels();

    // The shape has to be made anew before it is seen.
    void MarkChanged();

protected:
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

    // In the rectangle's own units. A plain widget is an empty rectangle.
    virtual void MakeShape(WidgetShape&) const {}
    // Also after a change of the pivot.
    virtual void OnSizeChanged() {}

private:
    friend class Panel;
    Panel* FindPanel() const;
    void JoinPanel();
    void OnPoseSet() override;
    void OnMoved(Vec3) override { MarkChanged(); }

    int m_width = 100;
    int m_height = 100;
    int m_depth = 0;
    Pivot m_pivot = Pivot::Center;
    Color m_color;
    Vec2 m_anchorShift;
    // The m_anchorShift with which it was last placed: the object's position contains it.
    Vec2 m_placedShift;

    Ref<Panel> m_panel;
    bool m_isChanged = false;
    bool m_hasModels = false;
    // Where its corners lie in the panel's batches.
    size_t m_batch = SIZE_MAX;
    size_t m_firstVertex = 0;
    size_t m_vertexCount = 0;
    size_t m_triangleCount = 0;
};

} // namespace engine
