// Merging two copies of a record, value by value: each step changes the local copy where the other one wins, and says
// which side had more to offer. The record joins the answers of all steps with |.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <unordered_set>
#include <vector>

namespace Orwick::Rimvale::Sync {

enum class MergeResult : uint32_t {
    None = 0,
    // The local copy took something from the other one.
    AcceptOther = 1,
    // The local copy holds something that the other one lacks.
    AcceptMine = 2,
};

constexpr MergeResult operator|(MergeResult a, MergeResult b) { return MergeResult(uint32_t(a) | uint32_t(b)); }
constexpr MergeResult& operator|=(MergeResult& a, MergeResult b) { return a = a | b; }

struct MergeUtils {
    static constexpr bool Contains(MergeResult result, MergeResult otherResult)
    {
        return (uint32_t(result) & uint32_t(otherResult)) == uint32_t(otherResult);
    }

    // The larger value wins; of two switches, true.
    template <class T>
    static MergeResult Max(T& localValue, const T& otherValue)
    {
        return Max(localValue, otherValue, [&](const T& value) { localValue = value; });
    }
    template <class T>
    static MergeResult Min(T& localValue, const T& otherValue)
    {
        return Min(localValue, otherValue, [&](const T& value) { localValue = value; });
    }
    // For values behind a property: onChanged is called with the other value when that one wins.
    template <class T, class OnChanged>
    static MergeResult Max(const T& localValue, const T& otherValue, OnChanged onChanged)
    {
        return localValue < otherValue ? Take(otherValue, onChanged) : MineIf(otherValue < localValue);
    }
    template <class T, class OnChanged>
    static MergeResult Min(const T& localValue, const T& otherValue, OnChanged onChanged)
    {
        return otherValue < localValue ? Take(otherValue, onChanged) : MineIf(localValue < otherValue);
    }
    // The other copy wins every difference.
    template <class T>
    static MergeResult Different(T& localValue, const T& otherValue)
    {
        if (localValue == otherValue)
            return MergeResult::None;
        localValue = otherValue;
        return MergeResult::AcceptOther;
    }

    // Adds what the local list lacks, at its end.
    template <class T>
    static MergeResult PrimitiveArray(std::vector<T>& localArray, const std::vector<T>& otherArray)
    {
        std::unordered_set<T> mine(localArray.begin(), localArray.end());
        std::unordered_set<T> others(otherArray.begin(), otherArray.end());
        MergeResult result = MineIf(
            std::any_of(localArray.begin(), localArray.end(), [&](const T& one) { return !others.contains(one); }));
        for (const T& one : otherArray)
            if (mine.insert(one).second) {
                localArray.push_back(one);
                result |= MergeResult::AcceptOther;
            }
        return result;
    }
    static MergeResult Array(std::vector<std::string>& localArray, const std::vector<std::string>& otherArray)
    {
        return PrimitiveArray(localArray, otherArray);
    }
    // matchFunc(local, other) tells whether two elements are the same thing, mergeFunc(local, other) merges them, and
    // deepCopyFunc(other) makes the copy that is added for one without a match.
    template <class T, class MatchFunc, class MergeFunc, class DeepCopyFunc>
    static MergeResult Array(std::vector<T>& localArray, const std::vector<T>& otherArray, MatchFunc matchFunc,
                             MergeFunc mergeFunc, DeepCopyFunc deepCopyFunc)
    {
        MergeResult result = MergeResult::None;
        for (const T& other : otherArray) {
            auto match =
                std::find_if(localArray.begin(), localArray.end(), [&](const T& one) { return matchFunc(one, other); });
            if (match != localArray.end()) {
                result |= mergeFunc(*match, other);
            } else {
                localArray.push_back(deepCopyFunc(other));
                result |= MergeResult::AcceptOther;
            }
        }
        return result | MineIf(std::any_of(localArray.begin(), localArray.end(), [&](const T& one) {
                   return std::none_of(otherArray.begin(), otherArray.end(),
                                       [&](const T& other) { return matchFunc(one, other); });
               }));
    }

private:
    template <class T, class OnChanged>
    static MergeResult Take(const T& value, OnChanged& onChanged)
    {
        onChanged(value);
        return MergeResult::AcceptOther;
    }
    static MergeResult MineIf(bool isMine) { return isMine ? MergeResult::AcceptMine : MergeResult::None; }
};

} // namespace Orwick::Rimvale::Sync
