// Draws the widgets below it, all with one alpha and, when it clips, only within its area.
//
// Shapes are kept from frame to frame: a widget that changes costs what it is made of, one that doesn't costs nothing.
#pragma once

#include "engine/gui/Widget.h"
#include "engine/picture/Renderer.h"

namespace engine {

class Panel : public Renderer {
    COMPONENT(Panel, Renderer)
public:
    static constexpr int FrameOrder = 300;

    // Panels never mix: one is drawn wholly before the next. Counted from that of the panel above.
    int depth = 0;
    // Fades all panels below, too.
    float Alpha() const { return m_alpha; }
    void SetAlpha(float alpha) { m_alpha = alpha; }

    bool clips = false;
    // Around the object's own place, shifted by the offset: scroll views move both the object and the offset.
    Vec2 clipSize{1000, 1000};
    Vec2 ClipOffset() const { return m_clipOffset; }
    void SetClipOffset(Vec2 offset) { m_clipOffset = offset; }
    Rect ClipRect() const;

    // Whether this place in the world is within the areas of this panel and those above.
    bool Shows(Vec3 worldPoint) const;
    float WholeAlpha() const;
    // The narrowest of all areas that clip, in pixels. Empty when none does.
    Rect ClipOn(const Camera& camera) const;

    // From the rearmost to the foremost.
    static const std::vector<Panel*>& All();
    const std::vector<Widget*>& Widgets() const { return m_widgets; }
    Bounds GetBounds() const override;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    friend class Widget;

    struct Batch {
        // Null when it was a widget's own one, and the widget is gone.
        Ref<const Material> material;
        std::vector<Vertex> vertices;
        std::vector<uint32_t> triangles;
        int depth = 0;
        int queue = 0;
    };

    void Add(Widget& widget);
    void Remove(Widget& widget);
    void Changed(Widget& widget) { m_changed.push_back(&widget); }
    int QueueOf(const Widget& widget) const;
    void Rebuild();
    void Refresh(Widget& widget);
    static void Shape(Widget& widget, WidgetShape& shape);
    void Draw(DrawList& list, const Camera& camera) const override;
    Panel* Above() const;

    float m_alpha = 1;
    Vec2 m_clipOffset;
    std::vector<Widget*> m_widgets;
    std::vector<Widget*> m_changed;
    std::vector<Batch> m_batches;
    bool m_needsRebuild = false;
};

} // namespace engine
