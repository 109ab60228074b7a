// A panel whose content can be pushed about. It moves its object against its clip offset, so that the area stays.
#pragma once

#include "engine/gui/Interface.h"
#include "engine/gui/Panel.h"

namespace engine {

class ScrollView : public Panel, public TouchReceiver {
    COMPONENT(ScrollView, Panel)
public:
    static constexpr int FrameOrder = 250;

    bool movesHorizontally = false;
    bool movesVertically = true;
    // Seconds in which it loses most of its speed.
    float glide = 0.35f;

    Event<> DragFinished;

    // In canvas units.
    void MoveRelative(Vec2 offset);
    // What can be reached; found again after widgets have come, gone or grown.
    const Bounds& ContentBounds();
    // Whether there is more than fits, that way.
    bool ShouldMoveHorizontally();
    bool ShouldMoveVertically();
    void InvalidateBounds() { m_hasBounds = false; }
    // Back to where content fills the area. True when there was something to do.
    bool RestrictWithinBounds(bool instant);
    void SpringTo(Vec2 clipOffset, float duration = 0.35f);
    void ResetPosition();
    Vec2 Momentum() const { return m_momentum; }
    bool IsDragging() const { return m_isDragging; }

    void OnPress(bool pressed) override;
    void OnDrag(Vec2 pixels) override;
    void OnWheel(float notches) override;
    bool AcceptsSelection() override { return false; }

protected:
    void OnLateFrame() override;

private:
    Vec2 Overshoot();

    Bounds m_bounds;
    bool m_hasBounds = false;
    bool m_isDragging = false;
    bool m_wasDragged = false;
    Vec2 m_momentum;
    Vec2 m_springTarget;
    bool m_isSpringing = false;
    float m_springSpeed = 8;
};

// Hands what it is told on to the scroll view above: for the rows in it.
class ScrollHandle : public Component, public TouchReceiver {
    COMPONENT(ScrollHandle, Component)
public:
    void OnPress(bool pressed) override;
    void OnDrag(Vec2 pixels) override;
    void OnWheel(float notches) override;
};

// Puts the objects below it in rows.
class Grid : public Component {
    COMPONENT(Grid, Component)
public:
    Vec2 cell{200, 200};
    // 0: all in one row.
    int columns = 0;

    void Reposition();

protected:
    void OnStarted() override { Reposition(); }
};

} // namespace engine
