// Small values that belong to this device: switches, counters, names.
#pragma once

#include <string>
#include <string_view>

namespace engine {

struct Preferences {
    // A value of another kind than asked for counts as missing.
    static int GetInt(std::string_view key, int otherwise = 0);
    static float GetFloat(std::string_view key, float otherwise = 0);
    static std::string GetString(std::string_view key, std::string_view otherwise = "");
    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetString(std::string_view key, std::string_view value);
    static bool HasKey(std::string_view key);
    static void DeleteKey(std::string_view key);

    // Writes what has changed. Runs by itself a second after a change and when the game ends.
    static bool Save();
    // The same on another thread. Save waits for it.
    static void BeginSave();
    // Called in every frame.
    static void SaveWhenDue();
};

} // namespace engine
