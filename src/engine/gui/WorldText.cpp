#include "engine/gui/WorldText.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/gui/Widget.h"
#include "engine/picture/DrawList.h"

namespace engine {

FIELDS(WorldText, m_text, m_term, size, alignment, font)

void WorldText::OnEnabled()
{
    Renderer::OnEnabled();
    Listen(Language::Changed, &WorldText::OnLanguageChanged);
    Listen(Font::Changed, &WorldText::OnFontChanged);
    OnLanguageChanged();
}

void WorldText::OnLanguageChanged()
{
    if (!m_term.IsEmpty())
        SetTerm(std::string(m_term.key));
    m_isLaidOut = false;
}

void WorldText::SetTerm(std::string_view term)
{
    std::string key(term);
    SetText(Language::Translate(key));
    m_term.key = key;
}

void WorldText::SetText(std::string_view text)
{
    m_term.key.clear();
    m_text = text;
    m_isLaidOut = false;
}

const Font& WorldText::UsedFont() const
{
    const Font* used = font ? font.Get() : Content::Load<Font>("interface/fonts/General");
    if (!used)
        throw std::runtime_error("content/interface/fonts/General is missing");
    return *used;
}

// For letters of size 1: the size may change with every frame.
const TextLayout& WorldText::Layout() const
{
    if (!std::exchange(m_isLaidOut, true))
        m_layout = LayoutText(m_text, {&UsedFont(), 1, {}, 0, alignment}, std::move(m_layout));
    return m_layout;
}

Bounds WorldText::GetBounds() const
{
    // In whatever direction it is turned.
    const TextLayout& layout = Layout();
    float reach = layout.size.Length() * size * std::fabs(GetTransform().WorldScale().x);
    return Bounds::Around(GetObject().WorldPosition(), Vec3::One * reach * 2);
}

void WorldText::Draw(DrawList& list, const Camera&) const
{
    const TextLayout& layout = Layout();
    const Material* material = SharedMaterial();
    if (!material) {
        auto* letters = Content::Load<Material>("interface/WorldLetters");
        if (!letters)
            return;
        letters->texture = &Font::Picture();
        material = letters;
    }
    const Font& used = UsedFont().Effective();
    WidgetShape shape;
    Vec2 origin{-layout.size.x * alignment, layout.size.y / 2};
    for (const TextLayout::Letter& letter : layout.letters) {
        const Glyph& glyph = used.Find(letter.placed);
        Vec2 corner = origin + letter.position + Vec2{glyph.area.x, glyph.area.y};
        if (glyph.uv.width > 0)
            shape.AddQuad({corner.x * size, corner.y * size, glyph.area.width * size, glyph.area.height * size},
                          glyph.uv, color, color, {0.5f, 0, 0});
    }
    const Transform& transform = GetTransform();
    Quat rotation = transform.WorldRotation();
    Vec3 at = transform.WorldPosition(), scale = transform.WorldScale();
    // Mirrored where the picture is, so that it can be read.
    for (Vertex& vertex : shape.vertices)
        vertex.position = at + rotation * Vec3(vertex.position.x * scale.x, vertex.position.y * scale.y, 0);
    if (!shape.triangles.empty())
        list.Add(shape.vertices, shape.triangles, *material, at);
}

} // namespace engine
