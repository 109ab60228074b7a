#include "engine/figures/Ribbon.h"

#include "engine/content/Fields.h"
#include "engine/picture/DrawList.h"
#include "engine/system/Time.h"

namespace engine {

FIELDS(Ribbon, segments, length, width, endWidth, startColor, endColor, wind, gravity, drag, flutter)

std::string Ribbon::FindFault() const
{
    return segments > 0 && length > 0 ? "" : "segments, length: a ribbon needs some of both";
}

Bounds Ribbon::GetBounds() const
{
    Bounds bounds = Bounds::Nothing();
    for (const Knot& knot : m_knots)
        bounds.Add(knot.position);
    if (bounds.IsNothing())
        return {GetObject().WorldPosition(), GetObject().WorldPosition()};
    Vec3 reach = Vec3::One * (std::max(width, endWidth) / 2);
    return {bounds.min - reach, bounds.max + reach};
}

void Ribbon::OnEnabled()
{
    Renderer::OnEnabled();
    GetTransform().AddFollower(*this);
    HangDown();
}

void Ribbon::OnDisabled()
{
    GetTransform().RemoveFollower(*this);
    Renderer::OnDisabled();
}

void Ribbon::OnMoved(Vec3 offset)
{
    for (Knot& knot : m_knots)
        knot.position += offset;
}

void Ribbon::HangDown()
{
    float step = length * GetTransform().WorldScale().y / float(segments);
    m_knots.clear();
    for (int i = 0; i <= segments; i++)
        m_knots.push_back({GetTransform().WorldPosition() + Vec3{-0.5f, -0.8f} * (step * float(i)), {}});
}

void Ribbon::OnLateFrame()
{
    Vec3 start = GetTransform().WorldPosition();
    // Put somewhere else: nothing streams across the world.
    if (Distance(start, m_knots[0].position) > length * 4)
        HangDown();
    // Small steps of even length keep it calm on slow machines.
    float seconds = std::min(Time::Delta(), 0.1f);
    auto steps = int(std::ceil(seconds / 0.009f));
    Vec3 from = m_knots[0].position;
    for (int i = 1; i <= steps; i++)
        Step(seconds / float(steps), LerpUnclamped(from, start, float(i) / float(steps)));
}

void Ribbon::Step(float seconds, Vec3 start)
{
    float step = length * GetTransform().WorldScale().y / float(segments);
    m_knots[0].velocity = (start - m_knots[0].position) / seconds;
    m_knots[0].position = start;
    float speed = (m_knots[0].velocity - wind).Length();
    m_phase += seconds * (5 + speed * 0.35f);
    for (size_t i = 1; i < m_knots.size(); i++) {
        Knot& knot = m_knots[i];
        const Knot& last = m_knots[i - 1];
        Vec3 along = (knot.position - last.position).Normalized();
        // Waves run to the end and grow on their way.
        float wave = std::sin(m_phase - float(i) * 0.85f) * flutter * speed * (1 + float(i) * 0.4f);
        Vec3 push = (wind - knot.velocity) * drag + Vec3{-along.y, along.x} * wave * 3 - Vec3{0, gravity};
        knot.velocity += push * seconds;
        Vec3 place = knot.position + knot.velocity * seconds;
        // It stays near the plane in which it is tied.
        place.z = Lerp(place.z, start.z, seconds * 8);
        Vec3 way = place - last.position;
        place = last.position + (way == Vec3() ? along : way.Normalized()) * step;
        knot.velocity = (place - knot.position) / seconds;
        knot.position = place;
    }
}

void Ribbon::Draw(DrawList& list, const Camera&) const
{
    const Material* material = SharedMaterial();
    if (!material || m_knots.size() < 2)
        return;
    static std::vector<Vertex> vertices;
    static std::vector<uint32_t> triangles;
    vertices.clear();
    triangles.clear();
    float scale = GetTransform().WorldScale().y;
    auto edge = [&](size_t i) {
        Vec3 along = m_knots[std::min(i + 1, m_knots.size() - 1)].position - m_knots[i > 0 ? i - 1 : 0].position;
        // Broad towards the viewer, and turned a little by the waves, so that its folds take the light.
        float turn = 35 * std::sin(m_phase * 0.7f - float(i) * 1.1f);
        Vec3 across = Vec3{-along.y, along.x}.Normalized() * Cos(turn) + Vec3{0, 0, Sin(turn)};
        float t = float(i) / float(m_knots.size() - 1);
        return across * (Lerp(width, endWidth, t) / 2 * scale);
    };
    for (size_t i = 0; i + 1 < m_knots.size(); i++) {
        Vec3 a = m_knots[i].position, b = m_knots[i + 1].position;
        Vec3 edgeA = edge(i), edgeB = edge(i + 1);
        Vec3 corners[] = {a - edgeA, a + edgeA, b + edgeB, b - edgeB};
        Vec3 normal = Cross(corners[2] - corners[0], corners[3] - corners[1]).Normalized();
        float t = float(i) / float(m_knots.size() - 1);
        Color32 tint = Lerp(startColor, endColor, t) * color;
        // Both sides, each with its own light.
        for (int side = 0; side < 2; side++) {
            auto first = uint32_t(vertices.size());
            for (Vec3 corner : corners)
                vertices.push_back({corner, side == 0 ? -normal : normal, {}, tint});
            uint32_t second = first + (side == 0 ? 3 : 1), last = first + (side == 0 ? 1 : 3);
            triangles.insert(triangles.end(), {first, second, first + 2, first, first + 2, last});
        }
    }
    list.Add(vertices, triangles, *material, m_knots[0].position);
}

} // namespace engine
