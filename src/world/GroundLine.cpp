#include "world/GroundLine.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"

namespace vantrel {

FIELDS(GroundLine, nodes, startSlope, endSlope, segmentWidth, side, physicsMaterial, material, nearDepth, farDepth,
       thickness, seaLevel)

std::string GroundLine::FindFault() const
{
    bool runsRight =
        nodes.size() >= 2 && std::is_sorted(nodes.begin(), nodes.end(), [](Vec2 a, Vec2 b) { return a.x <= b.x; });
    return runsRight ? "" : "nodes: at least two, each further right than the one before";
}

const std::vector<Vec2>& GroundLine::Points() const
{
    if (!m_points.empty())
        return m_points;
    size_t count = nodes.size();
    std::vector<float> slopes(count);
    for (size_t i = 0; i < count; i++)
        slopes[i] = i == 0           ? startSlope
                    : i == count - 1 ? endSlope
                                     : (nodes[i + 1].y - nodes[i - 1].y) / (nodes[i + 1].x - nodes[i - 1].x);

    float begin = nodes.front().x, length = nodes.back().x - begin;
    int segments = std::max(1, int(std::lround(length / segmentWidth)));
    size_t node = 0;
    for (int i = 0; i <= segments; i++) {
        float x = begin + length * float(i) / float(segments);
        while (node + 2 < count && x > nodes[node + 1].x)
            node++;
        Vec2 from = nodes[node], to = nodes[node + 1];
        float width = to.x - from.x, t = (x - from.x) / width, t2 = t * t, t3 = t2 * t;
        m_points.push_back({x, (2 * t3 - 3 * t2 + 1) * from.y + (t3 - 2 * t2 + t) * width * slopes[node] +
                                   (3 * t2 - 2 * t3) * to.y + (t3 - t2) * width * slopes[node + 1]});
    }
    return m_points;
}

float GroundLine::HeightAt(float x) const
{
    const std::vector<Vec2>& points = Points();
    float step = points[1].x - points[0].x;
    float at = Clamp((x - points[0].x) / step, 0.0f, float(points.size() - 1));
    size_t i = std::min(size_t(at), points.size() - 2);
    return LerpUnclamped(points[i].y, points[i + 1].y, at - float(i));
}

void GroundLine::OnCreated()
{
    MakeCollider();
    if (material) {
        auto& renderer = GetObject().AddComponent<MeshRenderer>();
        MakeMesh();
        renderer.mesh = &m_surface.GetMesh();
        renderer.SetSharedMaterial(material);
    }
    SetPropsDown();
}

void GroundLine::MakeCollider()
{
    std::vector<Vec2> points = Points();
    // A little beyond its ends, so that nobody feels where pieces meet.
    points.insert(points.begin(), points.front() - Vec2{1, startSlope} * 0.5f);
    points.push_back(points.back() + Vec2{1, endSlope} * 0.5f);
    Object* solid = &GetObject();
    if (side == Side::Above) {
        // Solid only from below: a hero who flew in above a roof sinks back under it, and doesn't ride on unseen in the
        // rock.
        solid = &TransformUtils::CreateChild("Underside", &GetTransform()).GetObject();
        solid->SetLayer(GetObject().Layer());
        solid->GetTransform().SetEulerAngles({0, 0, 180});
        for (Vec2& point : points)
            point = -point;
        solid->AddComponent<PlatformEffector2D>();
    }
    auto& edge = solid->AddComponent<EdgeCollider2D>();
    edge.material = physicsMaterial;
    edge.SetPoints(std::move(points));
}

// How high the line is at each point, cliffs rounded off to slopes. Its ends stay where neighbours go on.
static std::vector<float> Rounded(const std::vector<Vec2>& points)
{
    const size_t reach = 9;
    std::vector<float> heights;
    for (size_t i = 0; i < points.size(); i++) {
        size_t width = std::min({reach, i, points.size() - 1 - i});
        float sum = 0;
        for (size_t other = i - width; other <= i + width; other++)
            sum += points[other].y;
        heights.push_back(sum / float(2 * width + 1));
    }
    return heights;
}

// The face towards the viewer, and the surface that leads away behind the line. Shaders read two distances from the
// texture coordinates: y is the depth below the line, negative on the surface; x is how far the nearer end of the line
// is, where one ground may turn into another. Deep down, depth is counted from the rounded line, so that layers in the
// rock don't follow each cliff.
void GroundLine::MakeMesh()
{
    float down = side == Side::Below ? -1 : 1, skin = std::min(4.0f, thickness), core = std::min(13.0f, thickness);
    const std::vector<Vec2>& points = Points();
    std::vector<float> rounded = Rounded(points);
    Mesh& mesh = m_surface.GetMesh();
    const size_t rows = 6;
    m_surface.Resize(points.size(), rows);
    mesh.normals.resize(mesh.positions.size());
    for (size_t i = 0; i < points.size(); i++) {
        Vec2 along = points[std::min(i + 1, points.size() - 1)] - points[i > 0 ? i - 1 : 0];
        Vec3 up = Vec3{-along.y, along.x, 0}.Normalized() * -down;
        Vec3 at(points[i]);
        float fromEnd = std::min(at.x - points.front().x, points.back().x - at.x);
        float deeper = core < thickness ? std::max(down * (at.y - rounded[i]), skin - core) : 0;
        struct {
            Vec3 position, normal;
            float depth;
        } const corners[rows] = {
            {at + Vec3{0, down * thickness, -nearDepth}, -Vec3::Forward, thickness + deeper},
            {at + Vec3{0, down * core, -nearDepth}, -Vec3::Forward, core + deeper},
            {at + Vec3{0, down * skin, -nearDepth}, -Vec3::Forward, skin},
            {at + Vec3{0, 0, -nearDepth}, -Vec3::Forward, 0},
            {at + Vec3{0, 0, -nearDepth}, up, -0.01f},
            {at + Vec3{0, 0, farDepth}, up, -farDepth},
        };
        for (size_t row = 0; row < rows; row++) {
            // The strip's rows go from the bottom up. A roof has its line at the bottom.
            size_t corner = m_surface.Corner(i, side == Side::Below ? row : rows - 1 - row);
            mesh.positions[corner] = corners[row].position;
            mesh.normals[corner] = corners[row].normal;
            mesh.uvs[corner] = {fromEnd, corners[row].depth};
        }
    }
    m_surface.Finish();
}

// Content gives the height of what stands in /Props above the ground there, not above the piece.
void GroundLine::SetPropsDown()
{
    Transform* props = GetTransform().Find("Props");
    for (int i = 0; props && i < props->ChildCount(); i++) {
        Transform& prop = *props->Child(i);
        Vec3 position = prop.Position();
        prop.SetPosition(position + Vec3::Up * (HeightAt(position.x) - SinksBy(position.x, position.z)));
    }
}

float GroundLine::SinksBy(float x, float depth) const
{
    // What stands on the way itself stays on the line.
    if (depth <= 0)
        return 0;
    float aboveSea = HeightAt(x) - seaLevel, high = InverseLerp(5, 7.5f, aboveSea);
    float atFarEnd = std::max(aboveSea + 1.4f, 0.0f) * (1 - high * high * (3 - 2 * high));
    return atFarEnd * (depth + nearDepth) / (farDepth + nearDepth);
}

} // namespace vantrel
