#include "engine/gui/Label.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/gui/Panel.h"

namespace engine {

FIELDS(Label, m_text, m_term, m_font, m_fontSize, m_overflow, m_maxWidth, hasGradient, gradientTop, gradientBottom,
       effect, effectDistance, effectColor, spacing, evenDigits)

static const Material& LettersMaterial()
{
    auto* material = Content::Load<Material>("interface/Letters");
    if (!material)
        throw std::runtime_error("content/interface/Letters is missing");
    material->texture = &Font::Picture();
    return *material;
}

void Label::OnEnabled()
{
    Widget::OnEnabled();
    Listen(Language::Changed, &Label::OnLanguageChanged);
    Listen(Font::Changed, &Label::Refresh);
    OnLanguageChanged();
    Refresh();
}

void Label::OnLanguageChanged()
{
    if (!m_term.IsEmpty())
        SetTerm(std::string(m_term.key), m_values);
    else
        Refresh();
}

void Label::SetTerm(std::string_view term, FormatValues values)
{
    std::string key(term);
    m_values = std::move(values);
    std::string text = Language::Translate(key);
    SetText(m_values.empty() ? text : FormatList(text, m_values));
    m_term.key = key;
}

void Label::SetText(std::string_view text)
{
    m_term.key.clear();
    if (m_text == text)
        return;
    m_text = text;
    Refresh();
}

void Label::SetFontSize(float size)
{
    m_fontSize = size;
    Refresh();
}

void Label::SetFont(Font* font)
{
    m_font = font;
    Refresh();
}

void Label::SetOverflow(Overflow overflow)
{
    m_overflow = overflow;
    Refresh();
}

void Label::Refresh()
{
    m_isLaidOut = false;
    FitWidget();
    MarkChanged();
}

void Label::OnSizeChanged()
{
    // With ResizeFreely the size follows the text, and not the other way round.
    if (m_overflow != Overflow::ResizeFreely)
        m_isLaidOut = false;
}

void Label::FitWidget()
{
    if (m_overflow == Overflow::ResizeFreely)
        SetSize(int(std::ceil(Layout().size.x)), int(std::ceil(Layout().size.y)));
    else if (m_overflow == Overflow::ResizeHeight)
        SetHeight(int(std::ceil(Layout().size.y)));
}

const TextLayout& Label::Layout() const
{
    if (std::exchange(m_isLaidOut, true))
        return m_layout;
    Font* font = m_font ? m_font.Get() : Content::Load<Font>("interface/fonts/General");
    if (!font)
        return m_layout = {};
    bool wraps = m_overflow != Overflow::ResizeFreely;
    TextStyle style{font, m_fontSize, spacing, wraps ? float(Width()) : float(m_maxWidth),
                    float(int(GetPivot()) % 3) / 2};
    style.evenDigits = evenDigits;
    if (m_overflow == Overflow::ClampContent)
        style.maxLines =
            std::max(1, int((float(Height()) + spacing.y) / (m_fontSize * font->Effective().lineHeight + spacing.y)));
    m_layout = LayoutText(m_text, style, std::move(m_layout));
    if (m_overflow == Overflow::ShrinkContent)
        while ((m_layout.size.x > float(Width()) + 0.5f || m_layout.size.y > float(Height()) + 0.5f) &&
               style.size > 6) {
            style.size *= 0.93f;
            m_layout = LayoutText(m_text, style, std::move(m_layout));
        }
    m_layoutSize = style.size;
    return m_layout;
}

Vec2 Label::PrintedSize() const
{
    const TextLayout& layout = Layout();
    return m_text.empty() ? Vec2() : layout.size;
}

Vec2 Label::Origin() const
{
    const TextLayout& layout = Layout();
    Rect area = LocalRect();
    return {area.x + (area.width - layout.size.x) * float(int(GetPivot()) % 3) / 2,
            area.Top() - (area.height - layout.size.y) * float(int(GetPivot()) / 3) / 2};
}

Vec2 Label::PenAt(size_t byte) const
{
    const TextLayout& layout = Layout();
    float pen = layout.pens.empty() ? 0 : layout.pens[std::min(byte, layout.pens.size() - 1)];
    return Origin() + Vec2{pen, -layout.size.y / float(std::max(layout.lineCount, 1)) / 2};
}

void Label::MakeShape(WidgetShape& shape) const
{
    const TextLayout& layout = Layout();
    if (layout.letters.empty())
        return;
    const Font& font = (m_font ? m_font.Get() : Content::Load<Font>("interface/fonts/General"))->Effective();
    Vec2 origin = Origin();
    auto add = [&](Vec2 shift, Color32 bottom, Color32 top, Vec3 edge) {
        for (const TextLayout::Letter& letter : layout.letters) {
            const Glyph& glyph = font.Find(letter.placed);
            if (glyph.uv.width <= 0)
                continue;
            Rect place{origin.x + shift.x + letter.position.x + glyph.area.x * m_layoutSize,
                       origin.y + shift.y + letter.position.y + glyph.area.y * m_layoutSize,
                       glyph.area.width * m_layoutSize, glyph.area.height * m_layoutSize};
            shape.AddQuad(place, glyph.uv, bottom, top, edge);
        }
    };
    // How far from an outline the letter picture knows distances: 8 pixels, where letters are 52 high.
    float reach = m_layoutSize * 8 / 52;
    Color tint = GetColor();
    Color back = effectColor.WithAlpha(effectColor.a * tint.a);
    if (effect == TextEffect::Shadow)
        add({effectDistance.x, -effectDistance.y}, back, back, {0.42f, 0.1f, 0});
    else if (effect != TextEffect::None)
        // The outline lies a little lower than its letters, and so is thicker below them.
        add({0, -std::fabs(effectDistance.y) * 0.35f}, back, back,
            {std::max(0.5f - std::fabs(effectDistance.x) / reach / 2, 0.06f), 0, 0});
    add({}, hasGradient ? gradientBottom * tint : tint, hasGradient ? gradientTop * tint : tint, {0.5f, 0, 0});
    shape.material = &LettersMaterial();
}

} // namespace engine
