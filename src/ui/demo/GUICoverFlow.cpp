#include "ui/demo/GUICoverFlow.h"

#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/tween/Tween.h"

namespace vantrel {

FIELDS(GUICoverFlow, initialOffset, showOffset, prevOffset, nextOffset, showDuration, hideDuration, hideScale,
       animatePanelAlpha, soundType)

Vec3 GUICoverFlow::PlaceOf(Vec2 offset) const
{
    Vec2 size = GUIUtils::UISize();
    return {offset.x * size.x, offset.y * size.y, 0};
}

void GUICoverFlow::SetIndex(int newIndex, bool forceRecreate)
{
    if (m_count < 1) {
        Hide();
        m_index = -1;
        return;
    }
    newIndex = Clamp(newIndex, 0, m_count - 1);
    if (!m_instance || m_index < 0)
        return Enter(newIndex, initialOffset);
    if (newIndex == m_index && !forceRecreate)
        return;
    bool isBack = newIndex < m_index;
    Leave(isBack ? nextOffset : prevOffset);
    Enter(newIndex, isBack ? prevOffset : nextOffset);
}

void GUICoverFlow::Hide()
{
    if (m_instance)
        Leave(initialOffset);
}

static void Fade(Panel& panel, float to, float duration)
{
    Tween::KillAll(panel);
    Tween::Value(panel, &Panel::Alpha, &Panel::SetAlpha, to, duration).SetEase(Ease::QuintOut);
}

void GUICoverFlow::Leave(Vec2 offset)
{
    Ref<Object> page = std::exchange(m_instance, nullptr);
    Transform& transform = page->GetTransform();
    Tween::KillAll(transform);
    Tween::Scale(transform, Vec3::One * hideScale, hideDuration).SetEase(Ease::QuintOut);
    Tween::Position(transform, PlaceOf(offset), hideDuration)
        .SetEase(Ease::QuintOut)
        .OnDone(Delegate<void()>(this, [page] { Destroy(page.Get()); }));
    if (Panel* panel = animatePanelAlpha ? page->GetComponent<Panel>() : nullptr)
        Fade(*panel, 0, hideDuration);
    SoundManager::PlaySound(SoundManager::GetTransitionHideSound(soundType), SoundGroup::UI);
}

void GUICoverFlow::Enter(int index, Vec2 offset)
{
    m_index = index;
    m_instance = m_createInstanceFunc ? m_createInstanceFunc(index, GetTransform()) : nullptr;
    if (!m_instance)
        return;
    Transform& transform = m_instance->GetTransform();
    transform.SetPosition(PlaceOf(offset));
    transform.SetScale(hideScale);
    Tween::Position(transform, PlaceOf(showOffset), showDuration).SetEase(Ease::QuintOut);
    Tween::Scale(transform, Vec3::One, showDuration).SetEase(Ease::QuintOut);
    if (Panel* panel = animatePanelAlpha ? m_instance->GetComponent<Panel>() : nullptr) {
        panel->SetAlpha(0);
        Fade(*panel, 1, showDuration);
    }
    SoundManager::PlaySound(SoundManager::GetTransitionShowSound(soundType), SoundGroup::UI);
}

} // namespace vantrel
