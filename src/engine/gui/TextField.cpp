#include "engine/gui/TextField.h"

#include "engine/content/Fields.h"
#include "engine/gui/Pictures.h"
#include "engine/input/Controls.h"
#include "engine/system/Time.h"

namespace engine {

FIELDS(TextField, label, hint, maxLength, hasLines, m_text)

namespace {

bool IsInsideLetter(char c) { return (c & 0xc0) == 0x80; }

size_t Before(const std::string& text, size_t at)
{
    while (at > 0 && IsInsideLetter(text[--at])) {
    }
    return at;
}

size_t Behind(const std::string& text, size_t at)
{
    if (at < text.size())
        at++;
    while (at < text.size() && IsInsideLetter(text[at]))
        at++;
    return at;
}

char32_t LetterAt(const std::string& text, size_t at)
{
    auto byte = [&](size_t i) { return char32_t(static_cast<unsigned char>(text[i])); };
    size_t length = Behind(text, at) - at;
    char32_t letter = length == 1 ? byte(at) : byte(at) & (0xffu >> (length + 1));
    for (size_t i = 1; i < length; i++)
        letter = letter << 6 | (byte(at + i) & 0x3f);
    return letter;
}

} // namespace

void TextField::OnEnabled()
{
    Listen(Input::TextTyped, &TextField::OnTextTyped);
    Listen(Input::KeyTyped, &TextField::OnKeyTyped);
    Show();
}

void TextField::SetText(std::string_view text)
{
    m_text = text;
    m_cursor = m_text.size();
    Show();
}

void TextField::Focus()
{
    if (std::exchange(m_hasFocus, true))
        return;
    m_cursor = m_text.size();
    Interface::Select(&GetObject());
    Input::BeginText(Interface::AreaOf(GetObject()).value_or(Rect()));
    Show();
    Focused.Raise();
}

void TextField::Blur()
{
    // First the flag, as what follows leads back here.
    if (!std::exchange(m_hasFocus, false))
        return;
    Input::EndText();
    Show();
    if (Interface::Selected() == &GetObject())
        Interface::Select(nullptr);
    Blurred.Raise();
}

void TextField::OnSelect(bool selected)
{
    if (!selected)
        Blur();
}

// Keys and pads begin to write with the first press and end it with the second. The mouse and fingers begin with a
// click.
void TextField::OnPress(bool pressed)
{
    if (std::exchange(m_isPressed, pressed) && !pressed && Controls::Scheme() == ControlScheme::Controller)
        m_hasFocus ? Blur() : Focus();
}

void TextField::OnTextTyped(const std::string& text)
{
    if (m_hasFocus)
        Write(text);
}

void TextField::Write(std::string_view typed)
{
    std::string text(typed);
    for (size_t i = 0; i < text.size(); i = Behind(text, i)) {
        // Control characters stay out, also when a text comes as a whole.
        if (static_cast<unsigned char>(text[i]) < ' ' && !(hasLines && text[i] == '\n'))
            continue;
        auto length = std::count_if(m_text.begin(), m_text.end(), [](char c) { return !IsInsideLetter(c); });
        if ((maxLength > 0 && length >= maxLength) || (filter && !filter(LetterAt(text, i), m_text)))
            continue;
        std::string letter = text.substr(i, Behind(text, i) - i);
        m_text.insert(m_cursor, letter);
        m_cursor += letter.size();
    }
    Show();
    Changed.Raise(m_text);
}

void TextField::OnKeyTyped(Key key)
{
    if (!m_hasFocus)
        return;
    Input::Take(key);
    size_t before = Before(m_text, m_cursor);
    size_t length = m_text.size();
    if (key == Key::Backspace) {
        m_text.erase(before, m_cursor - before);
        m_cursor = before;
    } else if (key == Key::Delete) {
        m_text.erase(m_cursor, Behind(m_text, m_cursor) - m_cursor);
    } else if (key == Key::Left) {
        m_cursor = before;
    } else if (key == Key::Right) {
        m_cursor = Behind(m_text, m_cursor);
    } else if (key == Key::Home) {
        m_cursor = 0;
    } else if (key == Key::End) {
        m_cursor = m_text.size();
    } else if (key == Key::Return && hasLines) {
        return Write("\n");
    } else if (key == Key::Return) {
        Submitted.Raise(m_text);
        Blur();
    } else if (key == Key::Escape || (key == Key::Space && m_text.empty())) {
        // Nothing begins with a space: a player who has no other key wants out again.
        Blur();
    }
    Show();
    if (m_text.size() != length)
        Changed.Raise(m_text);
}

void TextField::OnFrame()
{
    if (!m_hasFocus)
        return;
    for (const Touch& touch : Input::Touches())
        if (touch.hasBegun && !touch.isTaken)
            return Blur();
    if (m_mark)
        m_mark->SetAlpha(std::fmod(Time::UnscaledNow() - m_lastMove, 1.0) < 0.55 ? 1 : 0);
}

Label* TextField::Shown() const { return label ? label.Get() : GetComponentInChildren<Label>(true); }

void TextField::Show()
{
    Label* shown = Shown();
    if (!shown)
        return;
    shown->SetText(m_text.empty() && !m_hasFocus ? hint.Translate() : m_text);
    PlaceCursor();
}

void TextField::PlaceCursor()
{
    if (!m_mark && !m_hasFocus)
        return;
    Label& shown = *Shown();
    if (!m_mark) {
        Object& object = Object::Create("Cursor", &shown.GetObject(), false);
        object.SetLayer(shown.GetObject().Layer());
        m_mark = &object.AddComponent<Sprite>();
        m_mark->SetSpriteName("White");
    }
    m_mark->GetObject().SetActive(m_hasFocus);
    m_mark->SetSize(std::max(int(shown.FontSize() / 12), 2), int(shown.FontSize()));
    m_mark->SetDepth(shown.Depth() + 1);
    m_mark->SetColor(shown.GetColor());
    m_mark->GetTransform().SetPosition(Vec3(shown.PenAt(m_cursor)));
    m_lastMove = Time::UnscaledNow();
}

} // namespace engine
