#pragma once

#include "engine/content/Node.h"
#include "engine/picture/Mesh.h"

#include <map>
#include <string>

namespace engine {

// All meshes of one recipe by their names; the one without a name is the recipe's own.
std::map<std::string, Mesh> BuildShapes(const Node& recipe, const std::string& folder);

} // namespace engine
