// bake_shapes: makes the meshes of every recipe.
#include "engine/picture/MeshFile.h"
#include "engine/system/Text.h"
#include "tools/bake/Baker.h"
#include "tools/bake/shapes/Recipe.h"

using namespace engine;

int main(int argumentCount, char** arguments)
{
    std::string shapes = argumentCount > 1 ? Concat(arguments[1], "/content/shapes") : "";
    return Bakery{".shape", ".shape",
                  [&](const Node& recipe, const std::string& base) {
                      for (const auto& [name, mesh] : BuildShapes(recipe, shapes))
                          WriteBaked(Concat(base, name.empty() ? "" : "/", name, ".mesh"), WriteMesh(mesh));
                  }}
        .Run(argumentCount, arguments);
}
