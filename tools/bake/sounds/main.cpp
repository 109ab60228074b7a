// bake_sounds CONTENT OUTPUT: makes the sound of every recipe under CONTENT.
#include "tools/bake/Baker.h"
#include "tools/bake/sounds/Tone.h"

using namespace engine;

int main(int argumentCount, char** arguments)
{
    return BakeAll(argumentCount, arguments, ".sound", [](const Node& recipe, const std::string& base) {
        WriteBaked(base + ".wav", WriteWav(BakeSound(recipe)));
    });
}
