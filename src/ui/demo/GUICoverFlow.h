// One page at a time out of many: the next one slides in from one side while the old one leaves to the other.
#pragma once

#include "engine/tween/Ease.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

class GUICoverFlow : public Component {
    COMPONENT(GUICoverFlow, Component)
public:
    using CreateInstanceFunc = std::function<Object*(int pageIndex, Transform& parent)>;

    // In sizes of the canvas: 1 0 is its width to the right. The first page comes from `initialOffset`, and the last
    // one leaves to there.
    Vec2 initialOffset{0, 1};
    Vec2 showOffset;
    Vec2 prevOffset{-1, 0};
    Vec2 nextOffset{1, 0};
    float showDuration = 0.5f;
    float hideDuration = 0.5f;
    // The scale of a page before it comes in and after it has left.
    float hideScale = 0.75f;
    bool animatePanelAlpha = true;
    TransitionSoundType soundType = TransitionSoundType::Normal;

    void Init(CreateInstanceFunc createInstanceFunc) { m_createInstanceFunc = std::move(createInstanceFunc); }
    int Count() const { return m_count; }
    void SetCount(int count) { m_count = count; }
    // -1 before the first page.
    int Index() const { return m_index; }
    bool HasInstance() const { return m_instance; }

    void Show(bool forceRecreate) { SetIndex(m_index, forceRecreate); }
    void Show(int index, bool forceRecreate) { SetIndex(index, forceRecreate); }
    // The nearest page that there is. The one that is shown stays, unless it is to be made anew.
    void SetIndex(int newIndex, bool forceRecreate);
    void Hide();

private:
    Vec3 PlaceOf(Vec2 offset) const;
    void Leave(Vec2 offset);
    void Enter(int index, Vec2 offset);

    CreateInstanceFunc m_createInstanceFunc;
    int m_count = 0;
    int m_index = -1;
    Ref<Object> m_instance;
};

} // namespace vantrel
