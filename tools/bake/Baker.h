// What the baking programs have in common: every recipe with an ending is turned into files of the same address.
#pragma once

#include "engine/content/Node.h"
#include "engine/system/Files.h"
#include "engine/system/Text.h"

#include <cstdio>
#include <filesystem>

namespace engine {

// `bake` is given the recipe and the path of its output without an ending. Returns the exit status.
template <class Bake>
int BakeAll(int argumentCount, char** arguments, const char* ending, Bake bake)
{
    namespace fs = std::filesystem;
    if (argumentCount != 3) {
        std::fprintf(stderr, "%s CONTENT OUTPUT\n", arguments[0]);
        return 2;
    }
    fs::path content = arguments[1], output = arguments[2];
    int status = 0;
    fs::remove_all(output);
    for (const auto& entry : fs::recursive_directory_iterator(content)) {
        if (entry.path().extension() != ending)
            continue;
        try {
            Node recipe = ParseNode(Files::Read(entry.path().string()).value_or(""), entry.path().string());
            fs::path base = output / fs::relative(entry.path(), content).replace_extension();
            fs::create_directories(base.parent_path());
            bake(recipe, base.string());
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s: %s\n", entry.path().c_str(), error.what());
            status = 1;
        }
    }
    return status;
}

inline void WriteBaked(const std::string& path, std::string_view bytes)
{
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    if (!Files::Write(path, bytes))
        throw ContentError(Concat(path, " can't be written"));
}

} // namespace engine
