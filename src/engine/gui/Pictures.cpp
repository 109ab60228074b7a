#include "engine/gui/Pictures.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"

namespace engine {

FIELDS(SpriteArea, name, texture, area, border)
FIELDS(Atlas, sprites)
FIELDS(Sprite, m_sprite, m_fillAmount, m_fill, m_isMirrored, m_borderScale)
FIELDS(TextureWidget, m_texture, m_material, m_textureRect)

const SpriteArea* Atlas::Find(std::string_view name) const
{
    for (const SpriteArea& sprite : sprites)
        if (sprite.name == name)
            return &sprite;
    return nullptr;
}

namespace {

struct Shared {
    Ref<Atlas> atlas;
    // One for each page.
    std::vector<Ref<Material>> materials;
};
PerGame<Shared> s_shared;

const Material& MaterialOf(const SpriteArea& sprite)
{
    for (const Ref<Material>& one : s_shared->materials)
        if (one->texture == sprite.texture)
            return *one;
    Material& material = Content::Load<Material>("interface/Picture")->Copy();
    material.texture = sprite.texture;
    s_shared->materials.push_back(&material);
    return material;
}

// The part of a square around its middle that lies within this many degrees, from the top to the right.
void AddFan(WidgetShape& shape, const Rect& area, const Rect& uv, float share, Color32 color)
{
    auto first = uint32_t(shape.vertices.size());
    auto add = [&](Vec2 at) {
        shape.vertices.push_back({{area.x + area.width * at.x, area.y + area.height * at.y, 0},
                                  {},
                                  {uv.x + uv.width * at.x, uv.y + uv.height * at.y},
                                  color});
    };
    add({0.5f, 0.5f});
    constexpr int steps = 32;
    for (int i = 0; i <= steps; i++) {
        float angle = 360 * share * float(i) / steps;
        Vec2 direction{Sin(angle), Cos(angle)};
        float reach = 0.5f / std::max(std::fabs(direction.x), std::fabs(direction.y));
        add(Vec2{0.5f, 0.5f} + direction * reach);
        if (i > 0)
            shape.triangles.insert(shape.triangles.end(), {first, first + uint32_t(i), first + uint32_t(i) + 1});
    }
}

} // namespace

Atlas* Atlas::Main()
{
    if (!s_shared->atlas)
        s_shared->atlas = Content::Load<Atlas>("interface/Atlas");
    return s_shared->atlas;
}

void Sprite::SetSpriteName(std::string_view name)
{
    if (m_sprite == name)
        return;
    m_sprite = name;
    MarkChanged();
}

void Sprite::SetFillAmount(float share)
{
    if (std::exchange(m_fillAmount, Clamp01(share)) != Clamp01(share))
        MarkChanged();
}

void Sprite::SetMirrored(bool mirrored)
{
    if (std::exchange(m_isMirrored, mirrored) != mirrored)
        MarkChanged();
}

void Sprite::MakeShape(WidgetShape& shape) const
{
    AddParts(shape);
    Rect area = LocalRect();
    if (m_isMirrored)
        for (Vertex& vertex : shape.vertices)
            vertex.position.x = area.x + area.Right() - vertex.position.x;
}

void Sprite::AddParts(WidgetShape& shape) const
{
    const Atlas* atlas = Atlas::Main();
    const SpriteArea* sprite = atlas ? atlas->Find(m_sprite) : nullptr;
    if (!sprite || !sprite->texture)
        return;
    shape.material = &MaterialOf(*sprite);
    float x = 1 / float(sprite->texture->Width()), y = 1 / float(sprite->texture->Height());
    Rect uv{sprite->area.x * x, sprite->area.y * y, sprite->area.width * x, sprite->area.height * y};
    Rect area = LocalRect();
    Color32 color = GetColor();
    const Vec4& border = sprite->border;
    if (border == Vec4()) {
        if (m_fill == Fill::Radial && m_fillAmount < 1) {
            AddFan(shape, area, uv, m_fillAmount, color);
        } else {
            (m_fill == Fill::Horizontal ? area.width : area.height) *= m_fillAmount;
            (m_fill == Fill::Horizontal ? uv.width : uv.height) *= m_fillAmount;
            shape.AddQuad(area, uv, color);
        }
        return;
    }
    // Nine parts: corners keep their size, and give way when there is no room for both.
    (m_fill == Fill::Vertical ? area.height : area.width) *= m_fillAmount;
    float across = std::min(m_borderScale, area.width / std::max(border.x + border.z, 1.0f));
    float along = std::min(m_borderScale, area.height / std::max(border.y + border.w, 1.0f));
    float scale = std::min(across, along);
    float xs[] = {area.x, area.x + border.x * scale, area.Right() - border.z * scale, area.Right()};
    float ys[] = {area.y, area.y + border.y * scale, area.Top() - border.w * scale, area.Top()};
    float us[] = {uv.x, uv.x + border.x * x, uv.Right() - border.z * x, uv.Right()};
    float vs[] = {uv.y, uv.y + border.y * y, uv.Top() - border.w * y, uv.Top()};
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 3; column++)
            shape.AddQuad({xs[column], ys[row], xs[column + 1] - xs[column], ys[row + 1] - ys[row]},
                          {us[column], vs[row], us[column + 1] - us[column], vs[row + 1] - vs[row]}, color);
}

void TextureWidget::SetTexture(Texture* texture)
{
    m_texture = texture;
    if (texture && m_own)
        m_own->texture = texture;
    else
        m_own = nullptr;
    MarkChanged();
}

void TextureWidget::SetTextureRect(const Rect& rect)
{
    m_textureRect = rect;
    MarkChanged();
}

Material* TextureWidget::GetMaterial() const
{
    if (!m_own && m_texture) {
        m_own = (m_material ? *m_material : *Content::Load<Material>("interface/Picture")).OwnCopy();
        m_own->texture = m_texture;
    }
    return m_own ? m_own.get() : m_material.Get();
}

void TextureWidget::MakeShape(WidgetShape& shape) const
{
    shape.material = GetMaterial();
    if (shape.material)
        shape.AddQuad(LocalRect(), m_textureRect, GetColor());
}

} // namespace engine
