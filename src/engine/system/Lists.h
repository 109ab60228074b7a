// Small questions to lists of anything.
#pragma once

#include <algorithm>

namespace engine {

template <class List, class T>
bool Contains(const List& list, const T& item)
{
    return std::find(std::begin(list), std::end(list), item) != std::end(list);
}

} // namespace engine
