// A setting that content may give and that nothing here reads: what other platforms show, or only a name. ./play
// --describe says that it does nothing. Once something reads it, make it a plain field.
#pragma once

#include "engine/object/Type.h"

#include <string>

namespace engine {

template <class T>
struct KindFor;
template <class T>
const FieldKind& KindOf();
template <class T, bool (*Read)(T&, FieldReader&)>
constexpr FieldKind MakeKind(const char* expected);

template <class T>
class Unused {
public:
    Unused() = default;
    explicit Unused(T value) : m_value(std::move(value)) {}

    // Only functions that nobody calls may ask for it.
    const T& Value() const { return m_value; }

private:
    friend KindFor<Unused>;
    T m_value{};
};

inline std::string DoesNothing(const void*) { return "does nothing"; }

template <class T>
struct KindFor<Unused<T>> {
    static bool Read(Unused<T>& field, FieldReader& reader) { return KindOf<T>().read(&field.m_value, reader); }
    static constexpr FieldKind Kind = [] {
        FieldKind kind = MakeKind<Unused<T>, Read>(nullptr);
        kind.write = DoesNothing;
        kind.item = KindOf<T>;
        return kind;
    }();
};

} // namespace engine
