#include "ui/core/GUIElementList.h"

#include "engine/content/Fields.h"
#include "engine/gui/ScrollView.h"
#include "ui/core/GUIButton.h"

namespace vantrel {

FIELDS(GUIElement_Base)
FIELDS(GUIElementList, elementPrefab, alignment, spacing, elementOffset, reverseElementOrder, maxElementCount)
FIELDS(GUIElement_Sprite, sprite)
FIELDS(GUIElement_CommonToggleSprite, activeSprite, flashDuration, flashCount, flashFadeOpacity, normalColour,
       hideColour)

void GUIElementList::Init()
{
    if (!m_elements && elementPrefab)
        m_elements = std::make_unique<Elements>(elementPrefab, &GetTransform(), std::max(maxElementCount, 0),
                                                [this](GUIElement_Base& element) { InitElement(element); });
    m_widget = GetComponent<Widget>();
}

void GUIElementList::InitElement(GUIElement_Base& element)
{
    element.GetTransform().SetPosition({});
    element.GetTransform().SetScale(Vec3());
    // Where it scrolls, a drag that begins on a button moves the list.
    if (GetComponentInParents<ScrollView>(true))
        for (GUIButton* button : element.GetObject().GetComponentsInChildren<GUIButton>(true))
            if (!button->GetComponent<ScrollHandle>())
                button->GetObject().AddComponent<ScrollHandle>();
}

GUIElement_Base* GUIElementList::Add()
{
    Init();
    if (!m_elements) {
        Log::Error(GetObject().Path(), ": the list has no elementPrefab");
        return nullptr;
    }
    GUIElement_Base* element = m_elements->Spawn();
    element->GetTransform().SetScale(1);
    element->GetTransform().SetRotation({});
    return element;
}

GUIElement_Base* GUIElementList::At(int i) const
{
    return i >= 0 && i < ElementCount() ? (*std::as_const(m_elements))[i] : nullptr;
}

void GUIElementList::Resize(int size)
{
    while (ElementCount() < size && Add()) {
    }
    while (ElementCount() > std::max(size, 0))
        RemoveElementAt(ElementCount() - 1);
}

void GUIElementList::RemoveElementAt(int i)
{
    if (GUIElement_Base* element = At(i))
        m_elements->Despawn(element);
}

// From the end: when the list is filled again each place gets the element that it had.
void GUIElementList::ClearElements() { Resize(0); }

void GUIElementList::MoveElement(int currentIndex, int insertIndex)
{
    GUIElement_Base* element = At(currentIndex);
    if (!element)
        return;
    m_elements->RemoveAt(currentIndex);
    m_elements->Insert(Clamp(insertIndex, 0, ElementCount()), element);
}

void GUIElementList::Swap(int i, int j)
{
    if (At(i) && At(j))
        std::swap((*m_elements)[i], (*m_elements)[j]);
}

void GUIElementList::ReverseElements()
{
    if (m_elements)
        m_elements->Reverse();
}

void GUIElementList::UpdateElementPositions()
{
    if (m_elements)
        UpdateElementPositions({m_elements->begin(), m_elements->end()});
}

void GUIElementList::UpdateElementPositions(const std::vector<GUIElement_Base*>& elements)
{
    float half = spacing * float(int(elements.size()) - 1) / 2;
    Vec3 step, place;
    switch (alignment) {
    case Alignment::Custom: step = elementOffset; break;
    case Alignment::Left: step = {spacing, 0, 0}; break;
    case Alignment::Right: step = {-spacing, 0, 0}; break;
    case Alignment::Top: step = {0, -spacing, 0}; break;
    case Alignment::Bottom: step = {0, spacing, 0}; break;
    case Alignment::CentreHorizontal:
        step = {spacing, 0, 0};
        place = {-half, 0, 0};
        break;
    case Alignment::CentreVertical:
        step = {0, -spacing, 0};
        place = {0, half, 0};
        break;
    }
    if (reverseElementOrder) {
        m_accumulatedSizeOffset = {};
        for (const GUIElement_Base* element : elements)
            m_accumulatedSizeOffset += step.XY() + element->SizeOffset();
        place = Vec3(m_accumulatedSizeOffset);
        for (GUIElement_Base* element : elements) {
            place -= step + Vec3(element->SizeOffset());
            element->GetTransform().SetPosition(place);
        }
    } else {
        for (GUIElement_Base* element : elements) {
            element->GetTransform().SetPosition(place);
            place += step + Vec3(element->SizeOffset());
        }
        m_accumulatedSizeOffset = place.XY();
    }
    if (m_widget) {
        int width = int(std::fabs(m_accumulatedSizeOffset.x)), height = int(std::fabs(m_accumulatedSizeOffset.y));
        m_widget->SetSize(width ? width : m_widget->Width(), height ? height : m_widget->Height());
    }
    UpdateScrollView();
}

void GUIElementList::UpdateScrollView()
{
    auto* view = GetComponentInParents<ScrollView>(true);
    if (!view)
        return;
    view->InvalidateBounds();
    // A list within a row leaves scrolling to the list that holds the rows.
    const Object* above = GetObject().Parent();
    if (ElementCount() == 0 || !above || above->GetComponentInParents<GUIElementList>(true))
        return;
    if (std::exchange(m_showsStart, false))
        view->ResetPosition();
    else if (!view->IsDragging())
        view->RestrictWithinBounds(true);
}

void GUIElement_CommonToggleSprite::SetToggled(bool toggled, bool animate)
{
    if (toggled == IsToggled())
        return;
    m_chainTween.Kill();
    Tween::KillAll(*activeSprite);
    Tween::KillAll(activeSprite->GetTransform());
    if (animate)
        toggled ? AnimateIn() : AnimateOut();
    else
        toggled ? Show() : Hide();
}

void GUIElement_CommonToggleSprite::Show()
{
    activeSprite->SetColor(normalColour);
    activeSprite->SetEnabled(true);
    m_state = State::Showing;
}

void GUIElement_CommonToggleSprite::Hide()
{
    activeSprite->SetEnabled(false);
    m_state = State::Hidden;
}

Tween GUIElement_CommonToggleSprite::Fade(Color to)
{
    return Tween::Value(*activeSprite, &Widget::GetColor, &Widget::SetColor, to, flashDuration).SetEase(Ease::Linear);
}

void GUIElement_CommonToggleSprite::AnimateIn()
{
    activeSprite->SetColor(normalColour.WithAlpha(0));
    activeSprite->SetEnabled(true);
    m_state = State::AnimatingIn;
    m_chainTween = Tween::Chain(*this, {Fade(normalColour), Fade(normalColour.WithAlpha(flashFadeOpacity))
                                                                .SetLoops(std::max(flashCount, 1), Loop::BackAndForth)})
                       .OnDone(this, &GUIElement_CommonToggleSprite::Show);
}

void GUIElement_CommonToggleSprite::AnimateOut()
{
    activeSprite->SetColor(hideColour);
    m_state = State::AnimatingOut;
    m_chainTween =
        Tween::Chain(
            *this, {Fade(hideColour.WithAlpha(flashFadeOpacity)).SetLoops(std::max(flashCount, 1), Loop::BackAndForth),
                    Fade(hideColour.WithAlpha(0))})
            .OnDone(this, &GUIElement_CommonToggleSprite::Hide);
}

} // namespace vantrel
