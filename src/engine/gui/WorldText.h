// Text that stands in the world: names on signs, numbers that rise from where they were won.
#pragma once

#include "engine/gui/TextLayout.h"
#include "engine/language/Language.h"
#include "engine/picture/Renderer.h"

namespace engine {

class WorldText : public Renderer {
    COMPONENT(WorldText, Renderer)
public:
    const std::string& GetText() const { return m_text; }
    void SetText(std::string_view text);
    // Follows the language.
    void SetTerm(std::string_view term);

    // Height of the letters, in units of the world.
    float size = 1;
    // Where the lines stand: 0 begins them at the object, 0.5 has their middle there, 1 their end.
    float alignment = 0.5f;
    Ref<Font> font;

    Bounds GetBounds() const override;

protected:
    void OnEnabled() override;

private:
    void OnLanguageChanged();
    void OnFontChanged() { m_isLaidOut = false; }
    const TextLayout& Layout() const;
    const Font& UsedFont() const;
    void Draw(DrawList& list, const Camera& camera) const override;

    std::string m_text;
    Term m_term;
    mutable TextLayout m_layout;
    mutable bool m_isLaidOut = false;
};

} // namespace engine
