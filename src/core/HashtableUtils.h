// Decoded JSON, and reading it without surprises: a key that is missing, a null and a value of another kind give the
// default.
#pragma once

#include "engine/system/EnumNames.h"

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>

namespace vantrel {

// A table of values by key; also any single value or list of one. Whole numbers stay whole.
// To look inside, include <nlohmann/json.hpp>.
using Hashtable = nlohmann::json;

struct HashtableUtils {
    // A value that isn't text gives its text form.
    static std::string GetString(const Hashtable& table, std::string_view key, std::string_view defaultValue = "");
    // Numbers are cut towards zero and to the range of an int; texts may hold one.
    static int GetInt(const Hashtable& table, std::string_view key, int defaultValue = 0);
    static bool GetBool(const Hashtable& table, std::string_view key, bool defaultValue = false);
    // Seconds since 1970; without a date TimeUtils::SmallestDate.
    static double GetDate(const Hashtable& table, std::string_view key);
    static void SetDate(Hashtable& table, std::string_view key, double date);
    // Empty ones when there is none.
    static const Hashtable& GetHashtable(const Hashtable& table, std::string_view key);
    static const Hashtable& GetArrayList(const Hashtable& table, std::string_view key);
    // By name in any letter case, or by number. The first enumerator when there is no such one.
    template <class T>
    static T GetEnum(const Hashtable& table, std::string_view key)
    {
        return static_cast<T>(FindEnumerator(engine::Enumerators<T>(), GetString(table, key)));
    }

    // Called with each table in the document's top lists as soon as it is read. What it returns true for isn't kept in
    // the document, so that long lists need little memory.
    using Taker = std::function<bool(std::string_view listKey, Hashtable& element)>;
    // Nothing for a text that is no JSON, nests too deep, or would fill more memory than any honest document.
    static std::optional<Hashtable> Decode(std::string_view text, const Taker& take = {});
    // Bytes that aren't text become question marks in diamonds.
    static std::string Encode(const Hashtable& value);

private:
    static long long FindEnumerator(const std::vector<engine::Enumerator>& enumerators, std::string_view name);
};

} // namespace vantrel
