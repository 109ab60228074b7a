#include "ui/core/GUIPiece.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(GUIPiece, minShowDuration, minHideDuration)

static PerGame<std::vector<GUIPiece*>> s_pieces;

GUIPiece* GUIPiece::Find(const Type& type)
{
    for (GUIPiece* piece : *s_pieces)
        if (&piece->GetType() == &type)
            return piece;
    return nullptr;
}

GUIPiece* GUIPiece::Find(std::string_view pieceName)
{
    for (GUIPiece* piece : *s_pieces)
        if (piece->Name() == pieceName)
            return piece;
    return nullptr;
}

void GUIPiece::SnapHideAll()
{
    for (size_t i = 0; i < s_pieces->size(); i++)
        (*s_pieces)[i]->SnapHide();
}

void GUIPiece::OnCreated()
{
    s_pieces->push_back(this);
    m_localTransitions = GUITransitionUtils::Collect(GetObject());
}

void GUIPiece::OnDestroyed() { std::erase(*s_pieces, this); }

void GUIPiece::OnStarted()
{
    if (m_pieceState == State::Hidden)
        GetObject().SetActive(false);
}

bool GUIPiece::IsShown() const { return IsShowing() && Time::RealSinceStart() >= m_showEndTime; }
float GUIPiece::TimeSinceShow() const { return float(Time::RealSinceStart() - m_showStartTime); }

float GUIPiece::Show()
{
    if (IsShowing())
        return 0;
    m_pieceState = State::Showing;
    GetObject().SetActive(true);
    float duration = std::max(minShowDuration, GUITransitionUtils::AutoShowAll(m_localTransitions));
    m_showStartTime = Time::RealSinceStart();
    m_showEndTime = m_showStartTime + duration;
    OnShowing();
    Showing.Raise();
    return duration;
}

float GUIPiece::Hide()
{
    if (!IsShowing())
        return 0;
    m_pieceState = State::Hiding;
    float duration = std::max(minHideDuration, GUITransitionUtils::HideAll(m_localTransitions));
    m_hideEndTime = Time::RealSinceStart() + duration;
    Hiding.Raise();
    OnHiding();
    return duration;
}

void GUIPiece::SnapHide()
{
    if (!IsShowing())
        return;
    m_pieceState = State::Hiding;
    GUITransitionUtils::SnapHideAll(m_localTransitions);
    OnHiding();
    GetObject().SetActive(false);
    m_pieceState = State::Hidden;
    OnHidden();
}

void GUIPiece::OnFrame()
{
    if (m_pieceState == State::Showing) {
        OnUpdate();
    } else if (m_pieceState == State::Hiding && Time::RealSinceStart() >= m_hideEndTime) {
        GetObject().SetActive(false);
        m_pieceState = State::Hidden;
        OnHidden();
    }
}

} // namespace vantrel
