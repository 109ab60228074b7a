// How a surface looks. Materials are shared by identity; a renderer that changes its own takes a copy first.
#pragma once

#include "engine/object/Asset.h"
#include "engine/picture/Texture.h"
#include "engine/system/Maths.h"

#include <memory>

namespace engine {

// A program for the graphics card: content/shaders/*.shader. What all of them know stands in Shading.cpp.
class Shader : public Asset {
    ASSET(Shader, Asset)
public:
    ~Shader() override;

    // A driver finishes a program when it first draws, and the picture stands still meanwhile. Here all that have been
    // loaded since the last time draw something that nobody sees.
    static void BuildNew();

    void SetSource(std::string source);
    // Whether the sun's shadows are seen on its surfaces.
    bool CatchesShadows() const { return m_catchesShadows; }

private:
    friend class Shading;

    // A value that materials or the game give by name.
    struct Value {
        std::string name;
        int place;
        unsigned type;
    };

    std::string m_source;
    bool m_catchesShadows = false;
    bool m_isBroken = false;
    unsigned m_program = 0;
    // Where the values are that all shaders know, in Shading.cpp's order.
    std::vector<int> m_knownPlaces;
    std::vector<Value> m_values;
    // The number of the last DrawPass whose camera and light it was told of.
    uint64_t m_drawing = 0;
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
    // Solid things do, except for those on which shadows are seen, as the ground.
    bool ThrowsShadows() const { return !IsSorted() && shader && !shader->CatchesShadows(); }

    // Lives until the game ends.
    Material& Copy() const;
    // For a component that keeps the copy. It goes with the component.
    std::unique_ptr<Material> OwnCopy() const;
    bool hasOwner = false;

private:
    friend class Shading;
    std::vector<MaterialNumber> m_numbers;
    std::vector<MaterialColor> m_colors;
    std::vector<MaterialTexture> m_textures;
};

} // namespace engine
