// A creature, or the hero on his sled, that trails behind a leader.
#pragma once

#include "player/Attachment.h"

namespace vantrel {

class Player;

class Follower : public Component {
    COMPONENT(Follower, Component)
public:
    std::string followerCategory;
    Needed<ModelRenderer> model;
    // What the player becomes when this one has to lead.
    Ref<Player> leaderPrefab;
    Ref<Object> detachedPrefab;
    // Along the trail, behind the one before it.
    float followDistance = 2;
    Vec3 cameraOffset;
    std::vector<AttachmentSeat> seats;

    Transform* HarnessNode();

protected:
    // The mesh may change meanwhile.
    void OnDisabled() override { m_harnessNode = nullptr; }

private:
    Ref<Transform> m_harnessNode;
};

} // namespace vantrel
