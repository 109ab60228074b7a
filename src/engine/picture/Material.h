// How a surface looks. Materials are shared by identity; a renderer that changes its own takes a copy first.
#pragma once

#include "engine/object/Asset.h"
#include "engine/picture/Texture.h"
#include "engine/system/Maths.h"

#include <map>

namespace engine {

// A program for the graphics card: content/shaders/*.shader. What all of them know stands in Graphics.cpp.
class Shader : public Asset {
    ASSET(Shader, Asset)
public:
    ~Shader() override;

    void SetSource(std::string source) { m_source = std::move(source); }

private:
    friend class Graphics;
    std::string m_source;
    unsigned m_program = 0;
    bool m_isBroken = false;
    std::map<std::string, int, std::less<>> m_places;
};

enum class Blend { None, Alpha, Add, Multiply };
enum class Cull { Back, Front, None };

struct MaterialNumber {
    RECORD(MaterialNumber)
    std::string name;
    float value = 0;
};
struct MaterialColor {
    RECORD(MaterialColor)
    std::string name;
    Color value;
};
struct MaterialTexture {
    RECORD(MaterialTexture)
    std::string name;
    Ref<Texture> value;
};

class Material : public Asset {
    ASSET(Material, Asset)
public:
    Ref<Shader> shader;
    Ref<Texture> texture;
    Color color;
    Vec2 textureOffset;
    Vec2 textureScale{1, 1};
    Blend blend = Blend::None;
    Cull cull = Cull::Back;
    bool writesDepth = true;
    bool testsDepth = true;
    // Lower ones are drawn first. From 2500 on the farthest comes first.
    int queue = 2000;

    static constexpr int TransparentQueue = 3000;
    // From here on widgets are drawn, and models among them.
    static constexpr int InterfaceQueue = 4000;

    float Number(std::string_view name) const;
    void SetNumber(std::string_view name, float value);
    void SetColor(std::string_view name, const Color& value);
    void SetTexture(std::string_view name, Texture* value);
    bool IsSorted() const { return queue >= 2500; }

    Material& Copy() const;

private:
    friend class Graphics;
    std::vector<MaterialNumber> m_numbers;
    std::vector<MaterialColor> m_colors;
    std::vector<MaterialTexture> m_textures;
};

} // namespace engine
