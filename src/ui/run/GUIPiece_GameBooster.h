// What is running out: the booster that acts, or the body that the hero has for a while.
#pragma once

#include "engine/gui/Pictures.h"
#include "ui/core/GUIPiece.h"

namespace vantrel {

class GUIPiece_GameBooster : public GUIPiece {
    COMPONENT(GUIPiece_GameBooster, GUIPiece)
public:
    Needed<Sprite> iconSprite;
    // For a body that has no model, like the snowball.
    std::string iconWithoutModel;
    Needed<Sprite> barSprite;
    // Moved out of the way of whatever else stands in its corner.
    Needed<Transform> offsetNode;
    float defaultOffset = 200;
    // How much room it makes for the list of challenges, for the one that has just moved, for the coins, and in the
    // pause.
    float offsetPadding = 60;
    float challengeListProgressOffset = 150;
    float coinCountOffset = 150;
    float pauseOffset = 200;

    void ShowIfNeeded();
    bool ShouldShow() const;

protected:
    void OnCreated() override;
    void OnShowing() override;
    void OnUpdate() override;

private:
    void UpdateIcon();
    void UpdateOffset();
    float FindOffset() const;

    float m_targetOffset = 0;
};

} // namespace vantrel
