#include "threats/obstacles/YieldToHead.h"

#include "engine/content/Fields.h"
#include "engine/content/Layers.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"

namespace vantrel {

FIELDS(YieldToHead, isCloth, effect)

// How many metres of the mesh share one of m_tops.
constexpr float Step = 0.25f;

std::string YieldToHead::FindFault() const
{
    return GetComponent<MeshRenderer>() ? "" : "needs a MeshRenderer on its object";
}

void YieldToHead::OnCreated()
{
    m_renderer = GetComponent<MeshRenderer>();
    m_whole = m_renderer->mesh;
}

void YieldToHead::OnEnabled()
{
    m_renderer->mesh = m_whole;
    m_own = nullptr;
}

void YieldToHead::OnLateFrame()
{
    // Far enough for cloth to fall back behind a fast hero.
    constexpr float Reach = 25;
    const Player* player = PlayerManager::LivingPlayer();
    if (!player || std::abs(player->GetTransform().WorldPosition().x - GetTransform().WorldPosition().x) > Reach)
        return;
    MeasureHero(*player);
    // A hero on foot often brushes it with his cap. That leaves it whole.
    constexpr float Brush = 1.3f;
    auto isMet = [this](Vec3 corner) { return corner.y < TopAt(corner) - Brush; };
    if (!m_own && std::ranges::any_of(m_whole->positions, isMet)) {
        m_own = m_whole->OwnCopy();
        m_renderer->mesh = m_own.get();
    }
    if (m_own)
        GiveWay();
}

void YieldToHead::MeasureHero(const Player& player)
{
    const Bounds& bounds = m_whole->bounds;
    m_tops.assign(size_t(bounds.Size().x / Step) + 1, -Infinity);
    Mat4 fromWorld = GetTransform().Matrix().Inverse();
    m_middle = fromWorld.Point(player.GetTransform().WorldPosition()).y;
    player.GetObject().EachInChildren<MeshRenderer>([&](const MeshRenderer& part) {
        Mat4 toHere = fromWorld * part.GetTransform().Matrix();
        if (!part.GetObject().IsActiveInHierarchy() || !part.mesh ||
            !part.mesh->bounds.Transformed(toHere).Overlaps(bounds) ||
            part.GetObject().Layer() == Layers::Number("Effects"))
            return;
        for (Vec3 corner : part.mesh->positions) {
            Vec3 at = toHere.Point(corner);
            if (at.x < bounds.min.x || at.x > bounds.max.x)
                continue;
            float& top = m_tops[size_t((at.x - bounds.min.x) / Step)];
            top = std::max(top, at.y);
        }
    });
}

float YieldToHead::TopAt(Vec3 corner) const
{
    // What stands behind the way or before it stays as it is, such as the poles of a washing line, and so does what the
    // hero flies over.
    constexpr float HalfDepth = 1.2f;
    if (std::abs(corner.z) > HalfDepth || corner.y < m_middle)
        return -Infinity;
    // Ice breaks unevenly, but corners in one place stay together.
    float uneven = isCloth ? 0 : 0.5f * std::abs(std::sin(corner.x * 9));
    return m_tops[size_t((corner.x - m_whole->bounds.min.x) / Step)] - uneven;
}

void YieldToHead::GiveWay()
{
    constexpr float FallSpeed = 16;
    Vec3 sum;
    int count = 0;
    bool hasMoved = false;
    for (size_t i = 0; i < m_own->positions.size(); i++) {
        Vec3 whole = m_whole->positions[i];
        float& y = m_own->positions[i].y;
        float before = y;
        if (isCloth)
            y = std::max(y - FallSpeed * Time::Delta(), whole.y);
        if (float top = TopAt(whole); y < top) {
            if (y == whole.y) {
                sum += whole;
                count++;
            }
            y = top;
        }
        hasMoved |= y != before;
    }
    if (!hasMoved)
        return;
    if (!isCloth)
        DropLooseParts();
    m_own->MarkChanged();
    if (count == 0)
        return;
    // One effect moves on with the hero's head: otherwise each tip would make its own sound.
    Vec3 place = GetTransform().ToWorld(sum / float(count));
    if (Object* going = m_effect.Get())
        going->GetTransform().SetWorldPosition(place);
    else
        m_effect = Pool::Spawn(effect.Get(), place);
}

// Drops triangles of which less than a third is left, and those that would stick out above their place. Otherwise the
// stump of a tip would float below the tooth that it was on.
void YieldToHead::DropLooseParts()
{
    const std::vector<Vec3>& whole = m_whole->positions;
    const std::vector<Vec3>& now = m_own->positions;
    for (size_t i = 0; i < m_own->triangles.size(); i += 3) {
        uint32_t* corners = &m_own->triangles[i];
        auto [low, high] = std::minmax({whole[corners[0]].y, whole[corners[1]].y, whole[corners[2]].y});
        auto [lowest, highest] = std::minmax({now[corners[0]].y, now[corners[1]].y, now[corners[2]].y});
        if (highest > high || high - lowest < (high - low) / 3)
            corners[1] = corners[2] = corners[0];
    }
}

} // namespace vantrel
