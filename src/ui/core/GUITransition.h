// How a piece of the interface comes and goes: between the pose in which it is seen and the one in which it is hidden.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"
#include "engine/tween/Ease.h"
#include "presentation/audio/SoundKinds.h"

namespace engine {
class Panel;
class Widget;
} // namespace engine

namespace vantrel {

class GUITransition : public Component {
    COMPONENT(GUITransition, Component)
public:
    enum class State { Hidden, Showing, Shown, Hiding };

    // With its screen or piece, by itself.
    bool autoShow = true;
    float showDelay = 0;
    float showDuration = 0.5f;
    float hideDuration = 0.5f;
    float hideDelay = 0;
    // Where content says nothing, it is the object's place in its template. A widget that is held by anchors slides
    // from where they hold it, as far as these positions lie from its place in the template.
    std::optional<Vec3> showPos;
    std::optional<Vec3> hidePos;
    float showScale = 1;
    float hideScale = 1;
    Color showColor;
    Color hideColor;
    bool deactivateOnHide = true;
    Ease easeType = Ease::QuintOut;
    TransitionSoundType soundType = TransitionSoundType::Silent;
    Ref<Sound> showSound;
    Ref<Sound> hideSound;

    bool IsHidden() const { return m_state == State::Hidden; }
    bool IsShowing() const { return m_state == State::Showing || m_state == State::Shown; }
    bool IsShown() const { return m_state == State::Shown; }
    bool IsTransitioning() const { return m_state == State::Showing || m_state == State::Hiding; }

    // Real seconds until it is done; 0 when there is nothing to do.
    float Show();
    float Hide();
    void SnapShow();
    void SnapHide();
    float SetVisible(bool show, bool snap = false);

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    // Only what differs between the two poses is ever touched.
    void SetPose(bool shown);
    void TweenTo(bool shown, float duration, float delay);
    void StopTweens();
    Vec3 Place() const;
    void SetPlace(Vec3 place);
    float Alpha() const;
    void SetAlpha(float alpha);
    void PlaySounds(Sound* shared, Sound* own);

    State m_state = State::Hidden;
    float m_timer = 0;
    Vec3 m_authoredPlace;
    bool m_animatePosition = false;
    bool m_animateScale = false;
    bool m_animateColor = false;
    bool m_animateAlpha = false;
    Ref<Widget> m_widget;
    Ref<Panel> m_panel;
};

using GUITransitions = std::vector<Ref<GUITransition>>;

// For many at once; the longest time counts.
struct GUITransitionUtils {
    static float ShowAll(const GUITransitions& transitions);
    static float HideAll(const GUITransitions& transitions);
    static float AutoShowAll(const GUITransitions& transitions);
    static void SnapHideAll(const GUITransitions& transitions);
    static void SetVisibleAll(const GUITransitions& transitions, bool visible);
    static void SetActiveAll(const GUITransitions& transitions, bool active);
    static bool AreAnyShowing(const GUITransitions& transitions);
    static bool AreAllHidden(const GUITransitions& transitions);
    // All below an object, inactive ones too, with their objects switched on so that they can get ready.
    static GUITransitions Collect(Object& root);
};

} // namespace vantrel
