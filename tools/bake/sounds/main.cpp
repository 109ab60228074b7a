// bake_sounds CONTENT OUTPUT: makes the sound of every recipe under CONTENT.
#include "tools/bake/Baker.h"
#include "tools/bake/sounds/Tone.h"

#include <future>

using namespace engine;

int main(int argumentCount, char** arguments)
{
    // A piece of music takes as long as everything else together.
    std::vector<std::future<bool>> sounds;
    int status = BakeAll(argumentCount, arguments, ".sound", [&](const Node& recipe, const std::string& base) {
        sounds.push_back(std::async(std::launch::async, [recipe, base] {
            try {
                std::vector<AudioSamples> variants = BakeSound(recipe);
                for (size_t i = 0; i < variants.size(); i++)
                    WriteBaked(Concat(base, variants.size() > 1 ? Concat(i + 1) : "", ".wav"), WriteWav(variants[i]));
                return true;
            } catch (const std::exception& error) {
                std::fprintf(stderr, "%s: %s\n", base.c_str(), error.what());
                return false;
            }
        }));
    });
    for (std::future<bool>& sound : sounds)
        if (!sound.get())
            status = 1;
    return status;
}
