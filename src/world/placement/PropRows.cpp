#include "world/placement/PropRows.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"
#include "world/GroundLine.h"
#include "world/Terrain.h"
#include "world/placement/Clearings.h"

namespace vantrel {

FIELDS(PropRows::Row, prefabs, every, from, to, height, depth, along, fill, buriedWidth, heights)
FIELDS(PropRows, rows, beginPrefab, endPrefab)
FIELDS(PropRowGap)

// Steps of this share of a whole never come near each other again.
static constexpr float GoldenRatio = 0.618034f;

// What is up for something of this width that stands on the ground there.
static Vec2 Up(const GroundLine& ground, float x, float width)
{
    return Vec2{ground.HeightAt(x - width / 2) - ground.HeightAt(x + width / 2), width}.Normalized();
}

// How deep what lies below the ground begins.
static constexpr float BuriedDepth = 4;

static bool IsCovered(const GroundLine& ground, float x, float width)
{
    float top = ground.HeightAt(x) - BuriedDepth;
    for (float aside = -width / 2; aside <= width / 2; aside++)
        if (ground.HeightAt(x + aside) < top)
            return false;
    return true;
}

std::string PropRows::FindFault() const
{
    for (const Row& row : rows)
        if (row.prefabs.empty() || row.every.min <= 0 || row.every.max <= 0)
            return "rows: each with prefabs, and with \"every\" above 0";
    return GetComponentInParents<GroundLine>(true) ? "" : "needs a GroundLine on its object or above";
}

void PropRows::OnCreated()
{
    m_props = &Object::Create("Rows", &GetObject(), false);
    m_props->GetTransform().SetPosition({});
    const auto* ground = GetComponentInParents<GroundLine>(true);
    if (!ground)
        return;
    // One for all rows: what makes way in one keeps clear of what did in the others.
    Clearings clearings(*ground);
    for (const Row& row : rows)
        if (!row.prefabs.empty())
            SetUp(row, *ground, clearings);
    Vec2 begin = ground->Points().front(), end = ground->Points().back();
    if (beginPrefab)
        Place(beginPrefab.Get(), begin, Up(*ground, begin.x + 0.5f, 1), {});
    if (endPrefab)
        Place(endPrefab.Get(), end, Up(*ground, end.x - 0.5f, 1), {});
}

void PropRows::SetUp(const Row& row, const GroundLine& ground, Clearings& clearings)
{
    float end = row.to > 0 ? row.to : ground.Points().back().x;
    if (row.fill)
        return Fill(row, ground, end);
    float share = Repeat(row.depth * GoldenRatio, 1), x = row.from;
    // What grows as it likes keeps away from edges and water, and from houses and the like.
    bool growsFreely = row.every.min != row.every.max && row.along == Along::Up && row.buriedWidth <= 0;
    for (size_t i = 0; x <= end; i++) {
        float at = growsFreely ? clearings.Take(x) : x;
        if (row.buriedWidth <= 0 || IsCovered(ground, x, row.buriedWidth))
            Place(row.prefabs[i % row.prefabs.size()].Get(), {at, ground.HeightAt(at)},
                  row.along == Along::Ground ? Up(ground, at, 1) : Vec2{0, 1}, row);
        share = Repeat(share + GoldenRatio, 1);
        x += std::max(0.5f, row.every.GetValue(share));
    }
}

void PropRows::Fill(const Row& row, const GroundLine& ground, float end)
{
    float begin = std::max(row.from, ground.Points().front().x);
    int count = std::max(1, int(std::lround((end - begin) / row.every.min)));
    float width = (end - begin) / float(count);
    // Pieces of different lengths begin differently, so that they don't look alike.
    float share = Repeat((begin + end) * GoldenRatio, 1);
    for (int i = 0; i < count; i++) {
        float x = begin + (float(i) + 0.5f) * width;
        Vec2 at{x, ground.HeightAt(x)}, up = Up(ground, x, width);
        // Below the ground over its whole width, also under a crest.
        float depth = 0;
        for (const Vec2& point : ground.Points())
            if (std::fabs(point.x - x) <= width / 2)
                depth = std::min(depth, Dot(point - at, up));
        Transform& prop = Place(row.prefabs[size_t(i) % row.prefabs.size()].Get(), at + up * depth, up, row);
        Vec3 scale = prop.Scale();
        prop.SetScale({scale.x * width / up.y / row.every.min, scale.y * row.heights.GetValue(share), scale.z});
        share = Repeat(share + GoldenRatio, 1);
    }
}

Transform& PropRows::Place(Object* prefab, Vec2 at, Vec2 up, const Row& row)
{
    Transform& prop = Instantiate(prefab, m_props.Get())->GetTransform();
    prop.SetPosition(Vec3(at + up * row.height, row.depth));
    prop.SetRotation(GeometryUtils::QuaternionFromUp(up) * prop.Rotation());
    return prop;
}

// All props are switched on together, whether the piece is new or used again: so they draw from chance in the same
// order, also how far behind the line they stand.
void PropRows::OnEnabled()
{
    m_props->SetActive(true);
    SetDown(1);
}

void PropRows::OnDisabled()
{
    SetDown(-1);
    m_props->SetActive(false);
    // Next time no hut may stand there.
    for (Object* prop : m_props->Children())
        prop->SetActive(true);
}

// Firs and rocks taper: they fill about half of the box around them.
static bool GrowsInto(const Object& prop, const Bounds& room)
{
    std::vector<MeshRenderer*> parts = prop.GetComponentsInChildren<MeshRenderer>();
    return std::any_of(parts.begin(), parts.end(), [&](const MeshRenderer* part) {
        Bounds box = part->GetBounds();
        return Bounds::Around(box.Center(), box.Size() / 2).Overlaps(room);
    });
}

void PropRows::Clear(const Bounds& room)
{
    for (Object* prop : m_props->Children())
        if (GrowsInto(*prop, room))
            prop->SetActive(false);
}

// Onto the surface where it lies lower than the line, or back up.
void PropRows::SetDown(float share)
{
    const auto* ground = GetComponentInParents<GroundLine>(true);
    for (int i = 0; ground && i < m_props->GetTransform().ChildCount(); i++) {
        Transform& prop = *m_props->GetTransform().Child(i);
        Vec3 position = prop.Position();
        prop.SetPosition(position - Vec3::Up * share * ground->SinksBy(position.x, position.z));
    }
}

void PropRowGap::OnEnabled()
{
    const auto* house = GetComponent<MeshRenderer>();
    if (!house || !Terrain::Instance())
        return;
    for (const Terrain::ChunkInfo& piece : Terrain::Instance()->Chunks())
        if (piece.mesh)
            for (PropRows* rows : piece.mesh->GetComponentsInChildren<PropRows>())
                rows->Clear(house->GetBounds());
}

} // namespace vantrel
