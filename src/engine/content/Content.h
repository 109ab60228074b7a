// What stands under content/: templates (.object), assets (.asset) and files of other kinds, all found by their
// address, which is the path below content/. Templates and text assets are named without their ending.
#pragma once

#include "engine/content/Loading.h"
#include "engine/object/Asset.h"
#include "engine/object/Object.h"
#include "engine/system/Text.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// How files of one ending become assets: textures, sounds, fonts.
//     static const AssetLoader s_png{".png", DecodePng, MakeTexture};
struct AssetLoader {
    // The long part, on any thread. Throws ContentError.
    using Decode = std::shared_ptr<void> (*)(const std::string& path);
    // The rest, on the main thread.
    using Make = Asset* (*)(const std::shared_ptr<void>& decoded);

    AssetLoader(const char* ending, Decode decode, Make make);
};

// More that must be true of the content than single files can tell. Runs with Content::CheckAll.
struct ContentCheck {
    explicit ContentCheck(void (*check)());
};

class Content {
public:
    // An asset, a template (Object), or a component on a template's root. A missing or wrong one is logged and gives
    // null. One address always gives the same thing until the game ends.
    template <class T>
    static T* Load(std::string_view address)
    {
        T* found = ThingAs<T>(LoadThing(address));
        if (!found)
            Complain(Concat("There is no ", T::StaticType().Name(), " at \"", address, "\""));
        return found;
    }
    // In the background. See Loading.h.
    template <class T>
    static Loading<T> LoadLater(std::string_view address)
    {
        return Loading<T>(BeginLoading(address));
    }

    // The address itself or a fixed id that a file *.ids gives to it.
    static bool Exists(std::string_view address);
    // All that begin with this, sorted.
    static std::vector<std::string> Addresses(std::string_view beginning = "");
    // The plain bytes, for files that no loader knows.
    static std::optional<std::string> ReadFile(std::string_view address);
    // Null when nothing is there, without a word.
    static Thing* LoadThing(std::string_view address);

    // Assets that the game makes itself. They live until it ends.
    static Asset& MakeAsset(const Type& type);
    template <class T>
    static T& MakeAsset()
    {
        return static_cast<T&>(MakeAsset(T::StaticType()));
    }

    // Something is wrong with the content. The game goes on.
    static void Complain(const std::string& message);
    // Reads every file there is. Returns the number of complaints.
    static int CheckAll();

    // Where files are looked for, the first folder first. Before the game begins.
    static void AddFolder(const std::string& folder);

private:
    friend class Game;
    friend class Loader;

    static std::shared_ptr<LoadingState> BeginLoading(std::string_view address);
    static Object& MakeTemplate(const std::string& path);
    static void Keep(Asset& asset, const std::string& path);
    static void EndGame();
};

} // namespace engine
