// Widgets that show pictures.
#pragma once

#include "engine/gui/Atlas.h"
#include "engine/gui/Widget.h"

namespace engine {

// A picture from the atlas, by its name.
class Sprite : public Widget {
    COMPONENT(Sprite, Widget)
public:
    enum class Fill { Horizontal, Vertical, Radial };

    const std::string& SpriteName() const { return m_sprite; }
    void SetSpriteName(std::string_view name);
    // The share of it that is seen.
    float FillAmount() const { return m_fillAmount; }
    void SetFillAmount(float share);
    bool IsMirrored() const { return m_isMirrored; }
    void SetMirrored(bool mirrored);

protected:
    void MakeShape(WidgetShape& shape) const override;

private:
    void AddParts(WidgetShape& shape) const;

    std::string m_sprite;
    float m_fillAmount = 1;
    Fill m_fill = Fill::Horizontal;
    bool m_isMirrored = false;
    // How much larger borders are drawn than they are.
    float m_borderScale = 1;
};

// Any texture, or a material of its own.
class TextureWidget : public Widget {
    COMPONENT(TextureWidget, Widget)
public:
    Texture* GetTexture() const { return m_texture; }
    void SetTexture(Texture* texture);
    Rect TextureRect() const { return m_textureRect; }
    void SetTextureRect(const Rect& rect);
    // The one that it is drawn with, for its numbers and colours. Its own as soon as it has a texture.
    Material* GetMaterial() const;

protected:
    void MakeShape(WidgetShape& shape) const override;

private:
    Ref<Texture> m_texture;
    Ref<Material> m_material;
    // A copy of the material with the texture in it.
    mutable std::unique_ptr<Material> m_own;
    Rect m_textureRect{0, 0, 1, 1};
};

} // namespace engine
