#include "engine/gui/Panel.h"

#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"

namespace engine {

FIELDS(Panel, depth, m_alpha, clips, clipSize, m_clipOffset)

namespace {
struct Panels {
    std::vector<Panel*> all;
    bool isSorted = false;
};
PerGame<Panels> s_panels;
} // namespace

// Puts all panels in order, and gives what they draw its numbers in the order of drawing. Between two of these there is
// room for models.
const std::vector<Panel*>& Panel::All()
{
    constexpr int step = 10;
    auto& all = s_panels->all;
    if (std::exchange(s_panels->isSorted, true))
        return all;
    // What belongs to one tree stays together, and what is below in it comes later.
    struct Place {
        int depth;
        uint64_t tree;
        int level;
        uint64_t id;
        Panel* panel;
        auto operator<=>(const Place&) const = default;
    };
    static std::vector<Place> places;
    places.clear();
    for (Panel* panel : all) {
        Place place{0, 0, 0, panel->Id(), panel};
        for (const Panel* one = panel; one; one = one->Above()) {
            place.depth += one->depth;
            place.tree = one->Id();
            place.level++;
        }
        places.push_back(place);
    }
    std::sort(places.begin(), places.end());
    int queue = Material::InterfaceQueue;
    for (size_t i = 0; i < places.size(); i++) {
        all[i] = places[i].panel;
        for (Batch& batch : all[i]->m_batches)
            batch.queue = queue += step;
    }
    return all;
}

int Panel::QueueOf(const Widget& widget) const
{
    All();
    return widget.m_batch < m_batches.size() ? m_batches[widget.m_batch].queue : 0;
}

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

void Panel::OnEnabled()
{
    Renderer::OnEnabled();
    s_panels->all.push_back(this);
    s_panels->isSorted = false;
}

void Panel::OnDisabled()
{
    std::erase(s_panels->all, this);
    Renderer::OnDisabled();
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
    auto isBehind = [](Widget* a, Widget* b) { return a->Depth() < b->Depth(); };
    // Mostly it is in order, and to sort costs memory.
    if (!std::is_sorted(m_widgets.begin(), m_widgets.end(), isBehind))
        std::stable_sort(m_widgets.begin(), m_widgets.end(), isBehind);
    static WidgetShape shape;
    auto hasModels = [this](int depth) {
        return std::any_of(m_widgets.begin(), m_widgets.end(),
                           [depth](const Widget* one) { return one->m_hasModels && one->Depth() == depth; });
    };
    bool isApart = false;
    for (Widget* widget : m_widgets) {
        Shape(*widget, shape);
        widget->m_isChanged = false;
        widget->m_vertexCount = shape.vertices.size();
        widget->m_triangleCount = shape.triangles.size();
        if (!shape.material) {
            widget->m_batch = SIZE_MAX;
            continue;
        }
        // Widgets that follow each other with the same material are drawn in one go, unless there are models between
        // their depths.
        bool isNext = m_batches.empty() || m_batches.back().depth != widget->Depth();
        bool wasApart = isApart;
        if (isNext)
            isApart = hasModels(widget->Depth());
        if (m_batches.empty() || m_batches.back().material != shape.material || (isNext && (isApart || wasApart)))
            m_batches.push_back({shape.material, {}, {}, widget->Depth()});
        m_batches.back().depth = widget->Depth();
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
    static std::vector<Widget*> changed;
    changed.clear();
    changed.swap(m_changed);
    for (Widget* widget : changed) {
        if (widget->FindPanel() != this) {
            // It was put below another one.
            widget->JoinPanel();
            if (widget->m_panel)
                widget->m_panel->Rebuild();
        } else if (!m_needsRebuild) {
            Refresh(*widget);
        }
    }
    if (m_needsRebuild)
        Rebuild();
    s_panels->isSorted = false;
}

Bounds Panel::GetBounds() const
{
    // Whether any of it is on the screen isn't worth a look.
    return {Vec3::One * -1e6f, Vec3::One * 1e6f};
}

Rect Panel::ClipOn(const Camera& camera) const
{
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
    return clip;
}

void Panel::Draw(DrawList& list, const Camera& camera) const
{
    All();
    float alpha = WholeAlpha();
    Rect clip = ClipOn(camera);
    for (const Batch& batch : m_batches)
        list.FrameModels(batch.queue, clip, alpha);
    if (alpha <= 0.002f)
        return;
    static std::vector<Vertex> faded;
    for (const Batch& batch : m_batches) {
        if (!batch.material)
            continue;
        std::span<const Vertex> vertices = batch.vertices;
        if (alpha < 1) {
            faded.assign(vertices.begin(), vertices.end());
            for (Vertex& vertex : faded)
                vertex.color.a = uint8_t(float(vertex.color.a) * alpha);
            vertices = faded;
        }
        // On the flat canvas the order of drawing is enough. A camera in the world also sees what stands before a
        // panel.
        if (camera.isOrthographic)
            list.Add(vertices, batch.triangles, *batch.material, batch.queue, clip);
        else
            list.AddInWorld(vertices, batch.triangles, *batch.material, GetObject().WorldPosition(), clip);
    }
}

} // namespace engine
