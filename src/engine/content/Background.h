// Prepares content files on a thread of its own, so that the game doesn't wait for the disk.
#pragma once

#include "engine/content/Loader.h"

namespace engine {

class Background {
public:
    // Begins to prepare the file and whatever it names, but for what fields of a LaterKind name.
    static void Prepare(const std::string& path);
    // Nothing is left to prepare.
    static bool IsDone();
    static void Wait();
    // What was prepared, or is now.
    static Prepared Take(const std::string& path);
    static Asset* Make(const std::string& path, const std::shared_ptr<void>& decoded);
    static bool HasLoader(const std::string& path);
    static void Forget();
};

// Makes a kind of field whose address is loaded only when the game asks for it.
struct LaterKind {
    explicit LaterKind(const FieldKind& kind);
};

} // namespace engine
