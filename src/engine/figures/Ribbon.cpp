#include "engine/figures/Ribbon.h"

#include "engine/content/Fields.h"
#include "engine/picture/DrawList.h"
#include "engine/system/Time.h"

namespace engine {

FIELDS(Ribbon, segments, length, width, endWidth, startColor, endColor, wind, weight, flutter, softness, turn)

std::string Ribbon::FindFault() const
{
    return segments > 0 && length > 0 ? "" : "segments, length: a ribbon needs some of both";
}

Bounds Ribbon::GetBounds() const
{
    Bounds bounds = Bounds::Nothing();
    for (Vec3 knot : m_knots)
        bounds.Add(knot);
    if (bounds.IsNothing())
        return {GetObject().WorldPosition(), GetObject().WorldPosition()};
    Vec3 reach = Vec3::One * (std::max(width, endWidth) / 2);
    return {bounds.min - reach, bounds.max + reach};
}

void Ribbon::OnEnabled()
{
    Renderer::OnEnabled();
    GetTransform().AddFollower(*this);
    m_angles.assign(size_t(segments), PullAngle({}));
    m_lastTilt = Tilt();
    // No two flutter alike.
    m_phase = float(Id() % 36 * 10);
    m_knots.assign(size_t(segments) + 1, GetTransform().WorldPosition());
    PlaceKnots(0);
}

void Ribbon::OnDisabled()
{
    GetTransform().RemoveFollower(*this);
    Renderer::OnDisabled();
}

void Ribbon::OnMoved(Vec3 offset)
{
    for (Vec3& knot : m_knots)
        knot += offset;
}

float Ribbon::PullAngle(Vec3 velocity) const
{
    Vec3 pull = wind - velocity - Vec3{0, weight};
    return std::atan2(pull.y, pull.x) * RadToDeg;
}

// The angle of what the ribbon is tied to.
float Ribbon::Tilt() const
{
    const Transform* parent = GetTransform().Parent();
    Vec3 right = parent ? parent->WorldRight() : Vec3::Right;
    return std::atan2(right.y, right.x) * RadToDeg;
}

void Ribbon::PlaceKnots(float speed)
{
    float step = length * GetTransform().WorldScale().y / float(segments);
    float flap = flutter * softness * Lerp(0.75f, 1, speed / 30);
    Vec3 out{Cos(turn), 0, Sin(turn)};
    m_knots[0] = GetTransform().WorldPosition();
    for (size_t i = 0; i < m_angles.size(); i++) {
        // Waves run to the end and grow on their way.
        float along = float(i) / float(m_angles.size());
        float angle = m_angles[i] + flap * (0.3f + along) * Sin(m_phase - along * 400);
        m_knots[i + 1] = m_knots[i] + (out * Cos(angle) + Vec3::Up * Sin(angle)) * step;
    }
}

void Ribbon::OnLateFrame()
{
    float seconds = Time::Delta();
    float scale = std::fabs(GetTransform().WorldScale().y);
    // Its figure may move, grow and shrink while time stands still.
    if (seconds <= 0 || scale < 1e-4f)
        return PlaceKnots(0);
    // In the figure's own measure: shown in the interface it is hundreds of units high, and would seem to race.
    Vec3 velocity = (GetTransform().WorldPosition() - m_knots[0]) / (seconds * scale);
    // Put somewhere else: that wasn't a movement.
    if (velocity.Length() > 300)
        velocity = {};
    float speed = (velocity - wind).Length();
    m_phase = Repeat(m_phase + seconds * (100 + 28 * std::min(speed, 40.0f)), 360);
    float target = PullAngle(velocity);
    float share = softness * (1 - std::exp(-seconds * (12 + speed * 2)));
    float tilt = Tilt();
    float carried = (1 - softness) * DeltaAngle(std::exchange(m_lastTilt, tilt), tilt);
    for (float& angle : m_angles) {
        angle = LerpAngle(angle + carried, target, share);
        target = angle;
    }
    PlaceKnots(speed);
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
        Vec3 along = m_knots[std::min(i + 1, m_knots.size() - 1)] - m_knots[i > 0 ? i - 1 : 0];
        // Broad towards the viewer, and turned a little by the waves, so that its folds take the light.
        float turn = 28 * Sin(m_phase - float(i) * 65 + 90);
        Vec3 across = Vec3{-along.y, along.x}.Normalized() * Cos(turn) + Vec3{0, 0, Sin(turn)};
        float t = float(i) / float(m_knots.size() - 1);
        return across * (Lerp(width, endWidth, t) / 2 * scale);
    };
    for (size_t i = 0; i + 1 < m_knots.size(); i++) {
        Vec3 a = m_knots[i], b = m_knots[i + 1];
        Vec3 edgeA = edge(i), edgeB = edge(i + 1);
        Vec3 corners[] = {a - edgeA, a + edgeA, b + edgeB, b - edgeB};
        Vec3 normal = Cross(corners[2] - corners[0], corners[3] - corners[1]).Normalized();
        float t = float(i) / float(m_knots.size() - 1);
        float next = float(i + 1) / float(m_knots.size() - 1);
        Vec2 uvs[] = {{t, 0}, {t, 1}, {next, 1}, {next, 0}};
        Color32 tint = Lerp(startColor, endColor, t) * color;
        // Both sides, each with its own light.
        for (int side = 0; side < 2; side++) {
            auto first = uint32_t(vertices.size());
            for (size_t corner = 0; corner < 4; corner++)
                vertices.push_back({corners[corner], side == 0 ? -normal : normal, uvs[corner], tint});
            uint32_t second = first + (side == 0 ? 3 : 1), last = first + (side == 0 ? 1 : 3);
            triangles.insert(triangles.end(), {first, second, first + 2, first, first + 2, last});
        }
    }
    list.Add(vertices, triangles, *material, m_knots[0]);
}

} // namespace engine
