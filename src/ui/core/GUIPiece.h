// A block of the interface that outlives screens: counters, bars, the commentator. Screens list those that they want.
#pragma once

#include "ui/core/GUITransition.h"

namespace vantrel {

class GUIPiece : public Component {
    COMPONENT(GUIPiece, Component)
public:
    enum class State { Hidden, Showing, Hiding };

    // Showing and hiding take at least this many real seconds.
    float minShowDuration = 0;
    float minHideDuration = 0;

    Event<> Showing;
    Event<> Hiding;

    // The one of exactly this type; null when there is none.
    template <class T>
    static T* Get()
    {
        return static_cast<T*>(Find(T::StaticType()));
    }
    static GUIPiece* Find(const Type& type);
    static GUIPiece* Find(std::string_view pieceName);
    // Does nothing where there is no such piece.
    template <class T>
    static void SetVisible(bool isVisible)
    {
        if (GUIPiece* piece = Get<T>())
            isVisible ? piece->Show() : piece->Hide();
    }
    template <class T>
    static void Show()
    {
        SetVisible<T>(true);
    }
    template <class T>
    static void Hide()
    {
        SetVisible<T>(false);
    }
    static void SnapHideAll();

    bool IsShowing() const { return m_pieceState == State::Showing; }
    bool IsShown() const;
    bool IsHiding() const { return m_pieceState == State::Hiding; }
    float TimeSinceShow() const;

    // Seconds until it is done.
    float Show();
    float Hide();
    void SnapHide();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

    virtual void OnShowing() {}
    virtual void OnHiding() {}
    virtual void OnHidden() {}
    // Every frame while it shows.
    virtual void OnUpdate() {}

private:
    GUITransitions m_localTransitions;
    State m_pieceState = State::Hidden;
    double m_showStartTime = 0;
    double m_showEndTime = 0;
    double m_hideEndTime = 0;
};

} // namespace vantrel
