// The name of the game, as a thing that stands in the world of the title. At first something covers it.
#pragma once

#include "core/Singleton.h"
#include "engine/tween/Tween.h"

namespace vantrel {

class Title : public Singleton<Title> {
    COMPONENT(Title, Singleton<Title>)
public:
    // Grows and shrinks with the name, and is put where the world wants that to be.
    Needed<Transform> pivot;
    float showDuration = 0.5f;
    Ease showEaseType = Ease::BackOut;
    float hideDuration = 0.5f;
    Ease hideEaseType = Ease::BackOut;
    // Smaller where the window shows less of the world than this. 0: never.
    float width = 0;
    // Mirrored with the picture, so that one can read it.
    Needed<Transform> flipNode;
    Ref<Object> normalModel;
    // The name while it is covered. Without this model nothing is revealed.
    Ref<Object> coveredModel;
    Ref<Object> revealEffects;
    float revealDelay = 2;
    // Seconds after which the name may be covered and revealed again.
    float minTimeBetweenReveals = 20;

    // `snap`: at once.
    static void Show(bool snap);
    static void Hide();

protected:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    void DoShow(bool snap);
    void DoHide();
    void ShowModels(bool isCovered);
    void FitView();
    void HideCover() { ShowModels(false); }

    Vec3 m_initialPivotPos;
    bool m_isShowing = false;
    double m_lastRevealTime = -std::numeric_limits<double>::infinity();
    // Seconds until the cover goes. 0 while there is none to go.
    float m_revealTimer = 0;
};

} // namespace vantrel
