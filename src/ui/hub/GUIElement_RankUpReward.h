// A card that turns over and shows what the player has got.
#pragma once

#include "core/GUIUtils.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUITransition.h"

namespace vantrel {

class GUIModel;
class Hover;

class GUIElement_RankUpReward : public GUIElement_Base {
    COMPONENT(GUIElement_RankUpReward, GUIElement_Base)
public:
    enum class State { Back, FlipToFrontStart, FlipToFrontEnd, Front };

    Needed<Object> frontContainer;
    Needed<Object> backContainer;
    Needed<Widget> modelNode;
    Needed<Label> titleLabel;
    Needed<Label> subtitleLabel;
    Ref<Widget> appearEffectNode;
    Ref<Object> appearEffect;
    Needed<GUITransition> appearTransition;
    // Effects of the turn, behind the card and in front of it.
    Ref<Object> flipEffectBackground;
    Ref<Widget> flipEffectBackgroundNode;
    Ref<Object> flipEffectForeground;
    Ref<Widget> flipEffectForegroundNode;
    Needed<Transform> flipPivot;
    // Lets the card float until it is turned.
    Ref<Hover> hoverNode;
    Needed<GUIButton> flipButton;
    // Real seconds.
    float flipDuration = 0.35f;

    // Plain texts; an empty subtitle isn't shown. The model may be null.
    void Setup(const std::string& title, const std::string& subtitle, const GUIModel* modelPrefab);
    void BeginAppear();
    void BeginHover();
    void BeginFlip();
    bool IsFlipComplete() const { return m_state == State::Front; }

protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void StopHover();
    void ShowFront();
    void SpawnEffect(const Ref<Object>& effect, Widget* node, GUIUtils::RenderType side = GUIUtils::RenderType::FRONT);
    void OnFlipClicked(GUIButton&) { BeginFlip(); }

    State m_state = State::Back;
    Ref<GUIModel> m_modelInstance;
    double m_flipStartTime = 0;
    std::vector<Ref<Object>> m_activeEffects;
};

} // namespace vantrel
