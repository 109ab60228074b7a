#include "engine/gui/Panel.h"

#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"

namespace engine {

FIELDS(Panel, depth, m_alpha, clips, clipSize, m_clipOffset)

Panel* Panel::Above() const
{
    Object* parent = GetObject().Parent();
    return parent ? parent->GetComponentInParents<Panel>(true) : nullptr;
}

float Panel::WholeAlpha() const
{
    float alpha = 1;
    for (const Panel* panel = this; panel; panel = panel->Above())
        alpha *= panel->m_alpha;
    return alpha;
}

int Panel::WholeDepth() const
{
    int whole = 0;
    for (const Panel* panel = this; panel; panel = panel->Above())
        whole += panel->depth;
    return whole;
}

Rect Panel::ClipRect() const
{
    return {m_clipOffset.x - clipSize.x / 2, m_clipOffset.y - clipSize.y / 2, clipSize.x, clipSize.y};
}

bool Panel::Shows(Vec3 worldPoint) const
{
    for (const Panel* panel = this; panel; panel = panel->Above())
        if (panel->clips && !panel->ClipRect().Contains(panel->GetTransform().FromWorld(worldPoint).XY()))
            return false;
    return true;
}

void Panel::Add(Widget& widget)
{
    m_widgets.push_back(&widget);
    m_needsRebuild = true;
}

void Panel::Remove(Widget& widget)
{
    std::erase(m_widgets, &widget);
    std::erase(m_changed, &widget);
    m_needsRebuild = true;
}

void Panel::OnDisabled()
{
    Renderer::OnDisabled();
    // Its widgets find their next panel when they are switched on again.
    for (Widget* widget : m_widgets)
        widget->m_panel = nullptr;
    m_widgets.clear();
    m_changed.clear();
    m_batches.clear();
}

void Panel::Shape(Widget& widget, WidgetShape& shape)
{
    shape.material = nullptr;
    shape.vertices.clear();
    shape.triangles.clear();
    widget.MakeShape(shape);
    const Mat4& matrix = widget.GetTransform().Matrix();
    for (Vertex& vertex : shape.vertices)
        vertex.position = matrix.Point(vertex.position);
}

void Panel::Rebuild()
{
    m_needsRebuild = false;
    m_changed.clear();
    m_batches.clear();
    std::stable_sort(m_widgets.begin(), m_widgets.end(), [](Widget* a, Widget* b) { return a->Depth() < b->Depth(); });
    WidgetShape shape;
    for (Widget* widget : m_widgets) {
        Shape(*widget, shape);
        widget->m_isChanged = false;
        widget->m_vertexCount = shape.vertices.size();
        widget->m_triangleCount = shape.triangles.size();
        if (!shape.material) {
            widget->m_batch = SIZE_MAX;
            continue;
        }
        // Whatever follows with the same material goes along. Models between two depths need a seam there.
        if (m_batches.empty() || m_batches.back().material != shape.material)
            m_batches.push_back({shape.material, {}, {}, widget->Depth() * 2});
        Batch& batch = m_batches.back();
        widget->m_batch = m_batches.size() - 1;
        widget->m_firstVertex = batch.vertices.size();
        for (uint32_t index : shape.triangles)
            batch.triangles.push_back(uint32_t(batch.vertices.size()) + index);
        batch.vertices.insert(batch.vertices.end(), shape.vertices.begin(), shape.vertices.end());
    }
}

void Panel::Refresh(Widget& widget)
{
    static WidgetShape shape;
    widget.m_isChanged = false;
    Shape(widget, shape);
    const Material* material = widget.m_batch == SIZE_MAX ? nullptr : m_batches[widget.m_batch].material;
    if (shape.material != material || shape.vertices.size() != widget.m_vertexCount ||
        shape.triangles.size() != widget.m_triangleCount) {
        m_needsRebuild = true;
        return;
    }
    if (material)
        std::copy(shape.vertices.begin(), shape.vertices.end(),
                  m_batches[widget.m_batch].vertices.begin() + ptrdiff_t(widget.m_firstVertex));
}

void Panel::OnLateFrame()
{
    for (size_t i = 0; i < m_changed.size() && !m_needsRebuild; i++)
        Refresh(*m_changed[i]);
    m_changed.clear();
    if (m_needsRebuild)
        Rebuild();
}

Bounds Panel::GetBounds() const
{
    // Whether any of it is on the screen isn't worth a look.
    return {Vec3::One * -1e6f, Vec3::One * 1e6f};
}

void Panel::Draw(DrawList& list, const Camera& camera) const
{
    float alpha = WholeAlpha();
    if (alpha <= 0.002f)
        return;
    // The narrowest of all areas that clip.
    Rect clip;
    for (const Panel* panel = this; panel; panel = panel->Above()) {
        if (!panel->clips)
            continue;
        Rect own = panel->ClipRect();
        Vec3 low = camera.WorldToScreen(panel->GetTransform().ToWorld({own.x, own.y}));
        Vec3 high = camera.WorldToScreen(panel->GetTransform().ToWorld({own.Right(), own.Top()}));
        if (clip.width > 0) {
            low = Max(low, {clip.x, clip.y});
            high = Min(high, {clip.Right(), clip.Top(), high.z});
        }
        clip = {low.x, low.y, std::max(high.x - low.x, 0.01f), std::max(high.y - low.y, 0.01f)};
    }
    int order = WholeDepth() * 1000;
    static std::vector<Vertex> faded;
    for (const Batch& batch : m_batches) {
        std::span<const Vertex> vertices = batch.vertices;
        if (alpha < 1) {
            faded.assign(vertices.begin(), vertices.end());
            for (Vertex& vertex : faded)
                vertex.color.a = uint8_t(float(vertex.color.a) * alpha);
            vertices = faded;
        }
        list.Add(vertices, batch.triangles, *batch.material, order + batch.order, clip);
    }
}

} // namespace engine
