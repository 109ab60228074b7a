// A creature, or the hero on his sled, that trails behind a leader.
#pragma once

#include "core/WorldPoint.h"
#include "player/Attachment.h"

namespace vantrel {

class Actor;
class Player;

class Follower : public Component {
    COMPONENT(Follower, Component)
public:
    std::string followerCategory;
    Needed<ModelRenderer> model;
    // The body that the hero gets when the leader is lost and this one comes first.
    Ref<Player> leaderPrefab;
    Ref<Object> detachedPrefab;
    // Along the trail, behind the one before it.
    float followDistance = 2;
    Vec3 cameraOffset;
    std::vector<AttachmentSeat> seats;

    Transform* HarnessNode();
    // The follower begins this far behind the one before it, where it is seen, and falls back to its place: nobody is
    // seen to jump there.
    void BeginAt(float distance) { m_missingDistance = std::max(0.0f, followDistance - distance); }
    float CurrentDistance() const { return followDistance - m_missingDistance; }
    // There is a new leader, whose trail will run elsewhere: the follower comes over from where it is seen.
    void ChangeTrail(Vec3 seenAt) { m_seenBefore = seenAt; }
    // Puts the follower onto the trail, on which the leader goes leaderWay in this frame. As long as it falls back it
    // turns to the trail only bit by bit.
    void PlaceAt(Vec3 position, const Quat& rotation, Vec3 leaderWay);
    // The figure runs as fast as the leader, and has its feet in the air where that one leapt.
    void RunAs(const Actor& leader) const;

protected:
    void OnFrame() override;
    void OnDisabled() override;

private:
    Ref<Transform> m_harnessNode;
    float m_missingDistance = 0;
    std::optional<WorldPoint> m_seenBefore;
    // From the follower's place on the trail to where it is seen, until it has come over.
    Vec3 m_aside;
};

} // namespace vantrel
