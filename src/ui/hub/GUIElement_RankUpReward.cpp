#include "ui/hub/GUIElement_RankUpReward.h"

#include "core/GUIUtils.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "presentation/effects/Hover.h"
#include "ui/core/GUIModel.h"

namespace vantrel {

FIELDS(GUIElement_RankUpReward, frontContainer, backContainer, modelNode, titleLabel, subtitleLabel, appearEffectNode,
       appearEffect, appearTransition, flipEffectBackground, flipEffectBackgroundNode, flipEffectForeground,
       flipEffectForegroundNode, flipPivot, hoverNode, flipButton, flipDuration)

void GUIElement_RankUpReward::OnCreated()
{
    ListenForLife(flipButton->Clicked, &GUIElement_RankUpReward::OnFlipClicked);
}

void GUIElement_RankUpReward::Setup(const std::string& title, const std::string& subtitle, const GUIModel* modelPrefab)
{
    titleLabel->SetText(title);
    subtitleLabel->SetText(subtitle);
    subtitleLabel->SetEnabled(!subtitle.empty());
    if (m_modelInstance)
        Destroy(&std::exchange(m_modelInstance, {})->GetObject());
    if (modelPrefab) {
        m_modelInstance = modelPrefab->Instantiate(modelNode);
        m_modelInstance->SetEffectsEnabled(false);
        m_modelInstance->SetLookAtEnabled(false);
    }
    StopHover();
    flipPivot->SetEulerAngles({0, 180, 0});
    frontContainer->SetActive(false);
    backContainer->SetActive(true);
    m_state = State::Back;
    appearTransition->SnapHide();
}

void GUIElement_RankUpReward::StopHover()
{
    if (!hoverNode)
        return;
    hoverNode->SetEnabled(false);
    Tween::KillAll(hoverNode->GetTransform());
}

void GUIElement_RankUpReward::BeginAppear()
{
    SpawnEffect(appearEffect, appearEffectNode);
    appearTransition->Show();
}

void GUIElement_RankUpReward::BeginHover()
{
    StopHover();
    if (hoverNode)
        hoverNode->SetEnabled(true);
}

void GUIElement_RankUpReward::BeginFlip()
{
    if (m_state != State::Back)
        return;
    SpawnEffect(flipEffectBackground, flipEffectBackgroundNode, GUIUtils::RenderType::BACK);
    SpawnEffect(flipEffectForeground, flipEffectForegroundNode);
    StopHover();
    if (hoverNode)
        Tween::Position(hoverNode->GetTransform(), {}, flipDuration);
    m_flipStartTime = Time::RealSinceStart();
    m_state = State::FlipToFrontStart;
}

void GUIElement_RankUpReward::OnFrame()
{
    if (m_state != State::FlipToFrontStart && m_state != State::FlipToFrontEnd)
        return;
    auto elapsed = float(Time::RealSinceStart() - m_flipStartTime);
    float angle = 180 * EaseRatio(Ease::QuadInOut, elapsed, flipDuration);
    if (m_state == State::FlipToFrontStart && angle >= 90)
        ShowFront();
    if (angle >= 180)
        m_state = State::Front;
    flipPivot->SetEulerAngles({0, angle + 180, 0});
}

void GUIElement_RankUpReward::ShowFront()
{
    m_state = State::FlipToFrontEnd;
    frontContainer->SetActive(true);
    backContainer->SetActive(false);
    if (m_modelInstance) {
        m_modelInstance->GetTransform().SetRotation({});
        m_modelInstance->SetEffectsEnabled(true);
    }
}

void GUIElement_RankUpReward::SpawnEffect(const Ref<Object>& effect, Widget* node, GUIUtils::RenderType side)
{
    if (effect && node)
        m_activeEffects.push_back(GUIUtils::Instantiate(effect, node, side));
}

void GUIElement_RankUpReward::OnDisabled()
{
    for (const Ref<Object>& effect : std::exchange(m_activeEffects, {}))
        Pool::Despawn(effect.Get());
    if (m_modelInstance)
        Destroy(&std::exchange(m_modelInstance, {})->GetObject());
}

} // namespace vantrel
