// Small work on texts, identifiers and lists.
#pragma once

#include "core/Common.h"
#include "engine/object/Object.h"
#include "engine/system/Lists.h"
#include "engine/system/Random.h"

#include <algorithm>
#include <string>
#include <vector>

namespace vantrel {

struct UUIDUtils {
    // 40 hexadecimal digits that nobody can guess or draw again.
    static std::string GenerateUUID();
    // The same at every start on this device.
    static std::string GetUniqueDeviceId();
};

struct StringUtils {
    // Whatever Unicode encoding its first bytes name, else UTF-8.
    static std::string FromBytes(std::string_view data);
    static std::string Concat(const std::vector<std::string>& args);
    // Without letters beyond the basic plane, such as emoji.
    static std::string StripUnicodeSurrogates(std::string_view text);
};

// Lists of pointers, references or values; nothing found gives an empty value.
struct ListUtils {
    template <class List, class Predicate>
    static auto Find(const List& list, Predicate predicate)
    {
        auto found = std::find_if(list.begin(), list.end(), predicate);
        return found == list.end() ? typename List::value_type() : *found;
    }
    template <class List>
    static auto FindByName(const List& list, std::string_view name)
    {
        return Find(list, [&](const auto& one) { return one && one->Name() == name; });
    }
    // Finds exactly this type.
    template <class List>
    static auto FindByType(const List& list, const Type& type)
    {
        return Find(list, [&](const auto& one) { return one && &one->GetType() == &type; });
    }
    // Leaves out what the action itself adds to the list.
    template <class List, class Action>
    static void ForEach(List& list, Action action)
    {
        for (size_t i = 0, count = list.size(); i < count && i < list.size(); i++)
            action(list[i]);
    }
    template <class List, class Predicate>
    static void RemoveAllNoAlloc(List& list, Predicate predicate)
    {
        std::erase_if(list, predicate);
    }
    template <class List>
    static void AddRangeUnique(List& list, const List& other)
    {
        for (const auto& item : other)
            if (!Contains(list, item))
                list.push_back(item);
    }
    // Takes out one equal item for each item of the other list.
    template <class List>
    static List Except(List list, const List& other)
    {
        for (const auto& item : other)
            if (auto found = std::find(list.begin(), list.end(), item); found != list.end())
                list.erase(found);
        return list;
    }
    template <class List>
    static void Shuffle(List& list)
    {
        for (int i = int(list.size()); i >= 2; i--)
            std::swap(list[size_t(Random::Range(0, i))], list[size_t(i - 1)]);
    }
};

} // namespace vantrel
