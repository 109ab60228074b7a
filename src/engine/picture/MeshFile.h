// Baked meshes: *.mesh
#pragma once

#include "engine/picture/Mesh.h"

#include <string>

namespace engine {

std::string WriteMesh(const Mesh& mesh);
// Throws ContentError when the bytes aren't a whole mesh.
void ReadMesh(std::string_view bytes, Mesh& mesh);

} // namespace engine
