// bake_shapes CONTENT OUTPUT: makes the meshes of every recipe under CONTENT.
#include "engine/picture/MeshFile.h"
#include "engine/system/Files.h"
#include "tools/bake/shapes/Recipe.h"

#include <cstdio>
#include <filesystem>

using namespace engine;
namespace fs = std::filesystem;

static void Bake(const fs::path& content, const fs::path& recipe, const fs::path& output)
{
    Node node = ParseNode(Files::Read(recipe.string()).value_or(""), recipe.string());
    fs::path base = output / fs::relative(recipe, content).replace_extension();
    for (const auto& [name, mesh] : BuildShapes(node, (content / "shapes").string())) {
        fs::path path = name.empty() ? base : base / name;
        path += ".mesh";
        fs::create_directories(path.parent_path());
        if (!Files::Write(path.string(), WriteMesh(mesh)))
            throw ContentError(path.string() + ": can't be written");
    }
}

int main(int argumentCount, char** arguments)
{
    if (argumentCount != 3) {
        std::fprintf(stderr, "bake_shapes CONTENT OUTPUT\n");
        return 2;
    }
    fs::path content = arguments[1], output = arguments[2];
    int status = 0;
    fs::remove_all(output);
    for (const auto& entry : fs::recursive_directory_iterator(content)) {
        if (entry.path().extension() != ".shape")
            continue;
        try {
            Bake(content, entry.path(), output);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s\n", error.what());
            status = 1;
        }
    }
    return status;
}
