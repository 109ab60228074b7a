#include "player/Follower.h"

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

// Metres a second; slower than any leader, or he would be seen to ride backwards.
static constexpr float FallsBackBy = 10;

void Follower::OnFrame() { m_missingDistance = std::max(0.0f, m_missingDistance - FallsBackBy * Time::Delta()); }

void Follower::PlaceAt(Vec3 position, const Quat& rotation)
{
    // The trail falls steeply from where he flew to where the leader ran: he would dive after it, head first.
    float turned = 2 * FallsBackBy * Time::Delta();
    float share = m_missingDistance > 0 ? turned / (turned + m_missingDistance) : 1;
    GetTransform().SetWorldPose(position, Slerp(GetTransform().WorldRotation(), rotation, share));
}

void Follower::OnDisabled()
{
    // The mesh may change meanwhile.
    m_harnessNode = nullptr;
    m_missingDistance = 0;
}

} // namespace vantrel
