#include "engine/picture/Material.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"

namespace engine {

FIELDS(MaterialNumber, name, value)
FIELDS(MaterialColor, name, value)
FIELDS(MaterialTexture, name, value)
FIELDS(Material, shader, texture, color, textureOffset, textureScale, blend, cull, writesDepth, testsDepth, queue,
       m_numbers, m_colors, m_textures)

void Shader::SetSource(std::string source)
{
    m_source = std::move(source);
    m_catchesShadows = m_source.find("ToShadows(") != m_source.npos;
}

template <class Values, class Value>
static void SetNamed(Values& values, std::string_view name, const Value& value)
{
    for (auto& one : values)
        if (one.name == name) {
            one.value = value;
            return;
        }
    values.push_back({std::string(name), value});
}

float Material::Number(std::string_view name) const
{
    for (const MaterialNumber& one : m_numbers)
        if (one.name == name)
            return one.value;
    return 0;
}

void Material::SetNumber(std::string_view name, float value) { SetNamed(m_numbers, name, value); }
void Material::SetColor(std::string_view name, const Color& value) { SetNamed(m_colors, name, value); }
void Material::SetTexture(std::string_view name, Texture* value) { SetNamed(m_textures, name, Ref<Texture>(value)); }

Material& Material::Copy() const
{
    Material& copy = Content::MakeAsset<Material>();
    CopyFields(StaticType(), &copy, this);
    return copy;
}

std::unique_ptr<Material> Material::OwnCopy() const
{
    auto copy = std::make_unique<Material>();
    CopyFields(StaticType(), copy.get(), this);
    copy->hasOwner = true;
    return copy;
}

} // namespace engine
