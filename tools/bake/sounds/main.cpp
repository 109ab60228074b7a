// bake_sounds: makes the sound of every recipe.
#include "engine/system/Text.h"
#include "tools/bake/Baker.h"
#include "tools/bake/sounds/OggWriter.h"
#include "tools/bake/sounds/Tone.h"

using namespace engine;

int main(int argumentCount, char** arguments)
{
    return Bakery{".sound", ".instrument",
                  [](const Node& recipe, const std::string& base) {
                      const Node* wraps = recipe.Find("wraps");
                      std::vector<AudioSamples> variants = BakeSound(recipe);
                      for (size_t i = 0; i < variants.size(); i++)
                          WriteBaked(Concat(base, variants.size() > 1 ? Concat(i + 1) : "", ".wav.ogg"),
                                     WriteOgg(variants[i], wraps && wraps->value == "true"));
                  }}
        .Run(argumentCount, arguments);
}
