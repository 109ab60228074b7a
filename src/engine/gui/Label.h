// Text in the interface. What players have written is shown as it is: there are no codes in it.
#pragma once

#include "engine/gui/TextLayout.h"
#include "engine/gui/Widget.h"
#include "engine/language/Language.h"

namespace engine {

enum class TextEffect { None, Shadow, Outline, Outline8 };

class Label : public Widget {
    COMPONENT(Label, Widget)
public:
    enum class Overflow {
        ShrinkContent, // smaller letters until it fits
        ClampContent,  // wraps, and what doesn't fit is left out
        ResizeFreely,  // the widget takes the size of the text
        ResizeHeight,  // wraps at the width and grows in height
    };

    const std::string& GetText() const { return m_text; }
    void SetText(std::string_view text);
    // Follows the language.
    void SetTerm(std::string_view term, FormatValues values = {});
    float FontSize() const { return m_fontSize; }
    void SetFontSize(float size);
    Font* GetFont() const { return m_font; }
    void SetFont(Font* font);
    void SetOverflow(Overflow overflow);
    // How wide and high the text is. Right after any change, also without a window.
    Vec2 PrintedSize() const;
    // The upper left corner of the text, which sits in its rectangle as the pivot says.
    Vec2 Origin() const;
    // Where the pen stands before this byte of the text, halfway up the first line, as the object sees it.
    Vec2 PenAt(size_t byte) const;

    bool hasGradient = false;
    Color gradientTop;
    Color gradientBottom{0.5f, 0.5f, 0.5f};
    TextEffect effect = TextEffect::None;
    Vec2 effectDistance{2, 2};
    Color effectColor{0, 0, 0};
    Vec2 spacing;
    // Gives all digits one width, so that nothing trembles while a number counts.
    bool evenDigits = false;
    // To be called after a change of the fields above.
    void Refresh();

protected:
    void OnEnabled() override;
    void OnSizeChanged() override;
    void MakeShape(WidgetShape& shape) const override;

private:
    void OnLanguageChanged();
    const TextLayout& Layout() const;
    void FitWidget();

    std::string m_text;
    Term m_term;
    FormatValues m_values;
    Ref<Font> m_font;
    float m_fontSize = 48;
    Overflow m_overflow = Overflow::ShrinkContent;
    int m_maxWidth = 0;

    mutable TextLayout m_layout;
    mutable float m_layoutSize = 0;
    mutable bool m_isLaidOut = false;
};

} // namespace engine
