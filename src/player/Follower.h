// A creature, or the hero on his sled, that trails behind a leader.
#pragma once

#include "player/Attachment.h"

namespace vantrel {

class Actor;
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
    // He starts to follow from where he is, and falls back to his place: nobody is seen to jump there.
    void BeginAt(float distance) { m_missingDistance = std::max(0.0f, followDistance - distance); }
    float CurrentDistance() const { return followDistance - m_missingDistance; }
    // The trail will lead along elsewhere: he comes over to it from where he is seen.
    void ChangeTrail(Vec3 seenAt) { m_seenBefore = seenAt; }
    // There on the trail, after so much of a way. He turns as it runs while he falls back, from how he was harnessed.
    void PlaceAt(Vec3 position, const Quat& rotation, Vec3 way);
    // As fast as the one that leads, and with its feet in the air where that one leapt.
    void RunAs(const Actor& leader) const;

protected:
    void OnFrame() override;
    void OnDisabled() override;

private:
    Ref<Transform> m_harnessNode;
    float m_missingDistance = 0;
    std::optional<Vec3> m_seenBefore;
    // From the trail to him.
    Vec3 m_aside;
};

} // namespace vantrel
