// A setting that content may give and that nothing here reads: what other platforms show, or only a name. ./play
// --describe says that it does nothing. Whoever begins to read it makes it a plain field, and it says so no longer.
#pragma once

#include "engine/object/Type.h"

#include <string>

namespace engine {

template <class T>
struct KindFor;
template <class T>
const FieldKind& KindOf();

template <class T>
class Unused {
public:
    Unused() = default;
    explicit Unused(T value) : m_value(std::move(value)) {}

    // Only for what nobody calls, either.
    const T& Value() const { return m_value; }

private:
    friend KindFor<Unused>;
    T m_value{};
};

inline std::string DoesNothing(const void*) { return "does nothing"; }

template <class T>
struct KindFor<Unused<T>> {
    static constexpr FieldKind Kind{
        .expected = nullptr,
        .size = sizeof(Unused<T>),
        .read = [](void* field,
                   FieldReader& reader) { return KindOf<T>().read(&static_cast<Unused<T>*>(field)->m_value, reader); },
        .copy = [](void* to, const void* from) { *static_cast<Unused<T>*>(to) = *static_cast<const Unused<T>*>(from); },
        .write = DoesNothing,
        .item = KindOf<T>};
};

} // namespace engine
