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

void Follower::OnFrame()
{
    // Metres a second; slower than any leader, or he would be seen to ride backwards.
    constexpr float fallsBackBy = 10;
    m_missingDistance = std::max(0.0f, m_missingDistance - fallsBackBy * Time::Delta());
}

void Follower::OnDisabled()
{
    // The mesh may change meanwhile.
    m_harnessNode = nullptr;
    m_missingDistance = 0;
}

} // namespace vantrel
