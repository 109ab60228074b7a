// Scrolls by itself once the player has left it alone for a while: long texts, credits. At each end it rests and turns.
#pragma once

#include "core/Common.h"
#include "engine/gui/ScrollView.h"

namespace vantrel {

class GUIAutoScroll : public Component {
    COMPONENT(GUIAutoScroll, Component)
public:
    Ref<ScrollView> scrollView;
    // Real seconds.
    float delayAfterDrag = 2;
    float timeToMaxScrollSpeed = 1;
    // Canvas units a second.
    Vec3 maxScrollSpeed{0, 100, 0};

    void ResetDelay();
    void RecalculateBounds();

protected:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    bool CanScroll() const;
    void FollowHistory(Vec3 position, float step);

    double m_lastDraggedTime = 0;
    // Where the content lay in the last frames, the newest first.
    std::vector<Vec3> m_positionHistory;
    bool m_reverseDirection = false;
};

} // namespace vantrel
