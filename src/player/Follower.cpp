#include "player/Follower.h"

#include "engine/content/Fields.h"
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

} // namespace vantrel
