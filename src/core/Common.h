// What every header of the game begins with: the engine's names, seen without a prefix.
#pragma once

#include "engine/object/Component.h"

namespace engine {
class Object;
}

namespace vantrel {
using namespace engine;
}
