#include "player/Follower.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(Follower, followerCategory, model, leaderPrefab, detachedPrefab, followDistance, cameraOffset, seats)

Transform* Follower::HarnessNode()
{
    if (!m_harnessNode)
        m_harnessNode = model ? model->FindNode("harness", false) : &GetTransform();
    return m_harnessNode;
}

// Metres a second; slower than any leader, or the follower would be seen to ride backwards.
static constexpr float FallsBackBy = 10;

void Follower::OnFrame()
{
    constexpr float comesOver = 6;
    m_missingDistance = std::max(0.0f, m_missingDistance - FallsBackBy * Time::Delta());
    m_aside = Lerp(m_aside, {}, comesOver * Time::Delta());
}

void Follower::PlaceAt(Vec3 position, const Quat& rotation, Vec3 leaderWay)
{
    if (m_seenBefore)
        m_aside = Vec3(*std::exchange(m_seenBefore, {})) + leaderWay - position;
    // A hero who gets a leader while he flies has a trail that leads steeply down to the ground. He turns to it bit by
    // bit while he falls back, or he would dive after it head first.
    float turned = 2 * FallsBackBy * Time::Delta();
    float share = m_missingDistance > 0 ? turned / (turned + m_missingDistance) : 1;
    GetTransform().SetWorldPose(position + m_aside, Slerp(GetTransform().WorldRotation(), rotation, share));
}

void Follower::RunAs(const Actor& leader) const
{
    PhysicsManager* physics = PhysicsManager::Instance();
    if (!model || !physics)
        return;
    // Up to this height the follower still runs, as the trail doesn't follow each bump.
    constexpr float mostOnGround = 0.7f;
    Vec2 feet = GetTransform().WorldPosition().XY() - Vec2{0, leader.MinHeightAboveGround()};
    std::optional<float> ground = physics->GetGroundHeightBelow(feet + Vec2{0, 1});
    model->SetBool("on_ground", ground && feet.y - *ground < mostOnGround);
    // Worked out here, as the model of a leader that was only just harnessed doesn't know its speed yet.
    float maxSpeed = leader.basePhysics.maxSpeed;
    model->SetFloat("speed", maxSpeed > 0 ? leader.Velocity().Length() / maxSpeed : 0);
}

void Follower::OnDisabled()
{
    // Looked for again later, as the mesh may change meanwhile.
    m_harnessNode = nullptr;
    m_missingDistance = 0;
    m_seenBefore = {};
    m_aside = {};
}

} // namespace vantrel
