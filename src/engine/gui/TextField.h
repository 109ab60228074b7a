// A line that the player writes. It shows what is written in a label on the same object or below it.
#pragma once

#include "engine/gui/Interface.h"
#include "engine/gui/Label.h"
#include "engine/input/Input.h"

namespace engine {

class Sprite;

class TextField : public Component, public TouchReceiver {
    COMPONENT(TextField, Component)
public:
    Ref<Label> label;
    // Shown while nothing is written.
    Term hint;
    // In letters; 0 for no limit.
    int maxLength = 0;
    // Return begins a new line then, instead of submitting.
    bool hasLines = false;
    // False keeps a letter out.
    Delegate<bool(char32_t letter, const std::string& before)> filter;

    Event<> Focused;
    Event<> Blurred;
    Event<const std::string&> Changed;
    Event<const std::string&> Submitted;

    const std::string& GetText() const { return m_text; }
    void SetText(std::string_view text);
    bool HasFocus() const { return m_hasFocus; }
    void Focus();
    void Blur();

    void OnPress(bool pressed) override;
    void OnClick() override { Focus(); }
    void OnSelect(bool selected) override;

protected:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { Blur(); }

private:
    void Write(std::string_view text);
    void OnTextTyped(const std::string& text);
    void OnKeyTyped(Key key);
    Label* Shown() const;
    void Show();
    void PlaceCursor();

    std::string m_text;
    size_t m_cursor = 0;
    bool m_hasFocus = false;
    bool m_isPressed = false;
    // When the cursor last moved: from then on it blinks.
    double m_lastMove = 0;
    Ref<Sprite> m_mark;
};

} // namespace engine
