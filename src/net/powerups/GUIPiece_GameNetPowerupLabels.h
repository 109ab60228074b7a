// Labels that tell who has sent what comes at this player.
#pragma once

#include "ui/core/GUIPiece.h"

namespace vantrel {

class GUIWorldSpaceLabel;

class GUIPiece_GameNetPowerupLabels : public GUIPiece {
    COMPONENT(GUIPiece_GameNetPowerupLabels, GUIPiece)
public:
    Needed<GUIWorldSpaceLabel> labelPrefab;

    // The label is destroyed once it has been hidden.
    GUIWorldSpaceLabel& AddLabel(const std::string& costumeIconName, const std::string& text,
                                 const std::string& powerupIconName, Object& followObject, Vec3 followPosOffset);
    void Reset();

protected:
    void OnUpdate() override;

private:
    float HeightInRow(const GUIWorldSpaceLabel& label) const;
    void StayBelowCommentator();

    std::vector<Ref<GUIWorldSpaceLabel>> m_labels;
};

} // namespace vantrel
