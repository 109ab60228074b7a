#include "engine/content/Layers.h"

#include "engine/content/Content.h"

namespace engine {

static const std::vector<std::string>& Names()
{
    static const std::vector<std::string> names = [] {
        std::vector<std::string> read;
        std::string text = Content::ReadFile("layers").value_or("");
        for (std::string_view line : Split(text, '\n'))
            if (std::string_view name = Trimmed(line); !name.empty() && !name.starts_with("//"))
                read.emplace_back(name);
        return read;
    }();
    return names;
}

std::optional<int> Layers::Find(std::string_view name)
{
    for (size_t i = 0; i < Names().size() && i < 32; i++)
        if (Names()[i] == name)
            return int(i);
    return {};
}

int Layers::Number(std::string_view name)
{
    if (auto layer = Find(name))
        return *layer;
    Content::Complain(Concat("There is no layer \"", name, "\" in content/layers"));
    return 0;
}

std::string_view Layers::Name(int layer)
{
    return layer >= 0 && size_t(layer) < Names().size() ? std::string_view(Names()[size_t(layer)]) : "";
}

} // namespace engine
