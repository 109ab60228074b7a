// Rows and tiles. A list makes its elements from one template, keeps those that aren't needed for later, and puts them
// side by side:
//
//     list->ClearElements();
//     for (const Goal& goal : goals)
//         list->AddElement<GUIElement_Goal>()->Setup(goal);
//     list->UpdateElementPositions();
//
// In a ScrollView it begins with its first element in view, stays where it is when it is filled anew, and is dragged by
// the buttons of its elements.
#pragma once

#include "core/PoolList.h"
#include "engine/gui/Pictures.h"
#include "engine/system/Log.h"
#include "engine/tween/Tween.h"

#include <memory>

namespace vantrel {

// What a list repeats. It comes back as it was left, so it is set up on every use.
class GUIElement_Base : public Component {
    COMPONENT(GUIElement_Base, Component)
public:
    // Room beyond the spacing.
    virtual Vec2 SizeOffset() const { return {}; }
};

class GUIElementList : public Component {
    COMPONENT(GUIElementList, Component)
public:
    enum class Alignment { Custom, Left, Right, Top, Bottom, CentreHorizontal, CentreVertical };
    using Elements = PoolList<GUIElement_Base>;

    Needed<GUIElement_Base> elementPrefab;
    // Top: the first one is at the top and the others follow below it.
    Alignment alignment = Alignment::Left;
    float spacing = 100;
    // The step from one element to the next, when the alignment is Custom.
    Vec3 elementOffset;
    bool reverseElementOrder = false;
    // This many are made at once, and more when they are needed.
    int maxElementCount = 4;

    void Init();
    // Its place is found by UpdateElementPositions, once all are there.
    template <class T>
    T* AddElement()
    {
        GUIElement_Base* element = Add();
        return element ? element->As<T>() : nullptr;
    }
    void Resize(int size);
    int ElementCount() const { return m_elements ? m_elements->Count() : 0; }
    // Null for one that isn't there, or is no T.
    template <class T>
    T* GetElementAt(int i) const
    {
        GUIElement_Base* element = At(i);
        return element ? element->As<T>() : nullptr;
    }
    template <class T>
    T* FindElement(const std::function<bool(T&)>& match) const
    {
        return GetElementAt<T>(FindElementIndex<T>(match));
    }
    template <class T>
    T* FindLastElement(const std::function<bool(T&)>& match) const
    {
        for (int i = ElementCount(); i-- > 0;)
            if (T* element = GetElementAt<T>(i); element && match(*element))
                return element;
        return nullptr;
    }
    // -1 for none.
    template <class T>
    int FindElementIndex(const std::function<bool(T&)>& match) const
    {
        for (int i = 0; i < ElementCount(); i++)
            if (T* element = GetElementAt<T>(i); element && match(*element))
                return i;
        return -1;
    }
    template <class T>
    void ForEachElement(const std::function<void(T&)>& action) const
    {
        for (int i = 0; i < ElementCount(); i++)
            if (T* element = GetElementAt<T>(i))
                action(*element);
    }
    template <class T>
    void RemoveElement(const std::function<bool(T&)>& match)
    {
        int found = FindElementIndex<T>(match);
        if (found < 0 && m_elements)
            Log::Error("Could not find element to remove");
        RemoveElementAt(found);
    }
    template <class T>
    int RemoveAllElements(const std::function<bool(T&)>& match)
    {
        int removed = 0;
        for (int i = ElementCount(); i-- > 0;)
            if (T* element = GetElementAt<T>(i); element && match(*element)) {
                RemoveElementAt(i);
                removed++;
            }
        return removed;
    }
    void RemoveElementAt(int i);
    void ClearElements();
    // Negative when the first comes before the second.
    template <class T>
    void SortElements(const std::function<int(T&, T&)>& comparison)
    {
        if (m_elements)
            m_elements->Sort([&](GUIElement_Base* a, GUIElement_Base* b) {
                T *first = a->As<T>(), *second = b->As<T>();
                return first && second ? comparison(*first, *second) : 0;
            });
    }
    void MoveElement(int currentIndex, int insertIndex);
    void Swap(int i, int j);
    void ReverseElements();

    void UpdateElementPositions();
    void UpdateElementPositions(const std::vector<GUIElement_Base*>& elements);
    // How far the elements reached when they were last laid out.
    Vec2 AccumulatedSizeOffset() const { return m_accumulatedSizeOffset; }

protected:
    void OnCreated() override { Init(); }
    void OnDisabled() override { m_showsStart = true; }

private:
    GUIElement_Base* Add();
    GUIElement_Base* At(int i) const;
    void InitElement(GUIElement_Base& element);
    void UpdateScrollView();

    std::unique_ptr<Elements> m_elements;
    Vec2 m_accumulatedSizeOffset;
    Ref<Widget> m_widget;
    // Whether the next layout scrolls to the first element: so it does each time that the list has been away.
    bool m_showsStart = true;
};

class GUIElement_Sprite : public GUIElement_Base {
    COMPONENT(GUIElement_Sprite, GUIElement_Base)
public:
    Ref<Sprite> sprite;
};

// A mark that flashes when it comes and when it goes.
class GUIElement_CommonToggleSprite : public GUIElement_Base {
    COMPONENT(GUIElement_CommonToggleSprite, GUIElement_Base)
public:
    enum class State { AnimatingIn, Showing, AnimatingOut, Hidden };

    Ref<Sprite> activeSprite;
    float flashDuration = 0.25f;
    int flashCount = 8;
    float flashFadeOpacity = 0;
    Color normalColour{0, 1, 0};
    Color hideColour{1, 0, 0};

    bool IsToggled() const { return m_state == State::AnimatingIn || m_state == State::Showing; }
    void SetToggled(bool toggled, bool animate);
    void Show();
    void Hide();

protected:
    void OnCreated() override { Hide(); }

private:
    void AnimateIn();
    void AnimateOut();
    Tween Fade(Color to);

    State m_state = State::Hidden;
    Tween m_chainTween;
};

} // namespace vantrel
