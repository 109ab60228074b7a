#include "world/placement/PropRows.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "world/GroundLine.h"

namespace vantrel {

FIELDS(PropRows::Row, prefabs, every, from, to, height, depth, along)
FIELDS(PropRows, rows)

// Steps of this share of a whole never come near each other again.
static constexpr float GoldenRatio = 0.618034f;

std::string PropRows::FindFault() const
{
    for (const Row& row : rows)
        if (row.prefabs.empty() || row.every.min <= 0 || row.every.max <= 0)
            return "rows: each with prefabs, and every greater than 0";
    return GetComponentInParents<GroundLine>(true) ? "" : "wants a GroundLine on its object or above";
}

void PropRows::OnCreated()
{
    m_props = &Object::Create("Rows", &GetObject(), false);
    m_props->GetTransform().SetPosition({});
    for (const Row& row : rows)
        SetUp(row);
}

void PropRows::SetUp(const Row& row)
{
    const auto* ground = GetComponentInParents<GroundLine>(true);
    if (!ground || row.prefabs.empty())
        return;
    float end = row.to > 0 ? row.to : ground->Points().back().x;
    float share = Repeat(row.depth * GoldenRatio, 1), x = row.from;
    for (size_t i = 0; x <= end; i++) {
        Vec2 at{x, ground->HeightAt(x)};
        Vec2 along = Vec2{x + 0.5f, ground->HeightAt(x + 0.5f)} - Vec2{x - 0.5f, ground->HeightAt(x - 0.5f)};
        Vec2 up = row.along == Along::Ground ? Vec2{-along.y, along.x}.Normalized() : Vec2{0, 1};
        Transform& prop = Instantiate(row.prefabs[i % row.prefabs.size()].Get(), m_props.Get())->GetTransform();
        prop.SetPosition(Vec3(at + up * row.height, row.depth));
        prop.SetRotation(GeometryUtils::QuaternionFromUp(up) * prop.Rotation());
        share = Repeat(share + GoldenRatio, 1);
        x += std::max(0.5f, row.every.GetValue(share));
    }
}

// All at one point, whether the piece is new or used again: what they draw comes in the same order.
void PropRows::OnEnabled() { m_props->SetActive(true); }
void PropRows::OnDisabled() { m_props->SetActive(false); }

} // namespace vantrel
