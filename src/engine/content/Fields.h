// FIELDS names what content files may set in a class, and makes the class known. It stands in the source:
//
//     FIELDS(Tumbleweed, rollSpeed, brokenPrefab)
//
// Loading, copying, checking and error messages all come from this one line. Plain records inside a class have a line
// of their own, above the class that holds them, and RECORD(Name) in their body.
#pragma once

#include "engine/content/FieldReader.h"
#include "engine/content/Layers.h"
#include "engine/object/Asset.h"
#include "engine/object/Cloning.h"
#include "engine/object/Object.h"
#include "engine/system/EnumNames.h"
#include "engine/system/Range.h"

#include <array>
#include <optional>

#define FIELDS(Class, ...)                                                                                             \
    const ::engine::Type& Class::StaticType()                                                                          \
    {                                                                                                                  \
        using Self = Class;                                                                                            \
        _Pragma("GCC diagnostic push")                                                                                 \
            _Pragma("GCC diagnostic ignored \"-Winvalid-offsetof\"") static const ::engine::Type type(                 \
                ::engine::Describe<Self>(#Class, __FILE__, ENGINE_HOOKS),                                              \
                std::initializer_list<::engine::Field>{__VA_OPT__(ENGINE_EACH(ENGINE_FIELD, __VA_ARGS__))});           \
        _Pragma("GCC diagnostic pop") return type;                                                                     \
    }                                                                                                                  \
    static const ::engine::TypeRegistration ENGINE_JOIN(s_registration, __COUNTER__){                                  \
        std::is_base_of_v<::engine::Thing, Class> ? Class::StaticType : nullptr};

#define ENGINE_JOIN(a, b) ENGINE_JOIN_NOW(a, b)
#define ENGINE_JOIN_NOW(a, b) a##b
#define ENGINE_FIELD(name)                                                                                             \
    ::engine::Field{::engine::FieldName(#name), &::engine::KindOf<decltype(Self::name)>(), offsetof(Self, name)},

// Which hooks a class overrides: the address of any other has the type of a member of Component. Used inside a member
// of the class, where its protected hooks can be named.
#define ENGINE_HOOKS                                                                                                   \
    []<class C>(C*) -> uint8_t {                                                                                       \
        if constexpr (std::is_base_of_v<::engine::Component, C>) {                                                     \
            using None = void (::engine::Component::*)();                                                              \
            return (std::is_same_v<decltype(&C::OnCreated), None> ? 0 : ::engine::HookCreated) |                       \
                   (std::is_same_v<decltype(&C::OnEnabled), None> ? 0 : ::engine::HookEnabled) |                       \
                   (std::is_same_v<decltype(&C::OnStarted), None> ? 0 : ::engine::HookStarted) |                       \
                   (std::is_same_v<decltype(&C::OnFixedStep), None> ? 0 : ::engine::HookFixedStep) |                   \
                   (std::is_same_v<decltype(&C::OnFrame), None> ? 0 : ::engine::HookFrame) |                           \
                   (std::is_same_v<decltype(&C::OnLateFrame), None> ? 0 : ::engine::HookLateFrame) |                   \
                   (std::is_same_v<decltype(&C::OnDisabled), None> ? 0 : ::engine::HookDisabled) |                     \
                   (std::is_same_v<decltype(&C::OnDestroyed), None> ? 0 : ::engine::HookDestroyed);                    \
        } else {                                                                                                       \
            return 0;                                                                                                  \
        }                                                                                                              \
    }(static_cast<Self*>(nullptr))

// Applies a macro to each of up to some 300 arguments.
#define ENGINE_EACH(macro, ...) __VA_OPT__(ENGINE_EXPAND(ENGINE_EACH_ONE(macro, __VA_ARGS__)))
#define ENGINE_EACH_ONE(macro, first, ...) macro(first) __VA_OPT__(ENGINE_EACH_AGAIN ENGINE_PARENS(macro, __VA_ARGS__))
#define ENGINE_EACH_AGAIN() ENGINE_EACH_ONE
#define ENGINE_PARENS ()
#define ENGINE_EXPAND(...) ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(__VA_ARGS__))))
#define ENGINE_EXPAND4(...) ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(__VA_ARGS__))))
#define ENGINE_EXPAND3(...) ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(__VA_ARGS__))))
#define ENGINE_EXPAND2(...) ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(__VA_ARGS__))))
#define ENGINE_EXPAND1(...) __VA_ARGS__

namespace engine {

// Content calls a private field by its plain name: m_mass is "mass".
constexpr const char* FieldName(const char* name) { return name[0] == 'm' && name[1] == '_' ? name + 2 : name; }

template <class C>
Type::Description Describe(const char* name, const char* source, uint8_t hooks)
{
    Type::Description description{.name = name, .source = source, .hooks = hooks};
    if constexpr (std::is_base_of_v<Thing, C>) {
        if constexpr (!std::is_same_v<typename C::Super, void>)
            description.base = &C::Super::StaticType();
        if constexpr (!std::is_abstract_v<C>)
            description.create = []() -> Thing* { return new C; };
    }
    if constexpr (std::is_base_of_v<Component, C>)
        description.frameOrder = C::FrameOrder;
    return description;
}

// The kinds of fields. A class of values with `static constexpr const char* Expected` and
// `static bool FromText(std::string_view, T&)` can be a field too.
template <class T>
struct KindFor;

template <class T>
const FieldKind& KindOf()
{
    static constexpr FieldKind kind = KindFor<T>::Kind;
    return kind;
}

// These are compiled once, in FieldKinds.cpp.
#define ENGINE_PLAIN_KIND(T)                                                                                           \
    template <>                                                                                                        \
    const FieldKind& KindOf<T>();
ENGINE_PLAIN_KIND(bool)
ENGINE_PLAIN_KIND(int)
ENGINE_PLAIN_KIND(float)
ENGINE_PLAIN_KIND(double)
ENGINE_PLAIN_KIND(std::string)
ENGINE_PLAIN_KIND(Vec2)
ENGINE_PLAIN_KIND(Vec3)
ENGINE_PLAIN_KIND(Vec4)
ENGINE_PLAIN_KIND(Quat)
ENGINE_PLAIN_KIND(Color)
ENGINE_PLAIN_KIND(Rect)
ENGINE_PLAIN_KIND(FloatRange)
ENGINE_PLAIN_KIND(IntRange)
ENGINE_PLAIN_KIND(Vector2Range)
ENGINE_PLAIN_KIND(Vector3Range)
ENGINE_PLAIN_KIND(LayerMask)
#undef ENGINE_PLAIN_KIND

template <class T, bool (*Read)(T&, FieldReader&)>
constexpr FieldKind MakeKind(const char* expected)
{
    FieldKind kind{expected, sizeof(T),
                   [](void* value, FieldReader& reader) { return Read(*static_cast<T*>(value), reader); }};
    if constexpr (!std::is_trivially_copyable_v<T>)
        kind.copy = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    return kind;
}

template <class T>
requires std::is_arithmetic_v<T>
struct KindFor<T> {
    static constexpr FieldKind Kind = [] {
        FieldKind kind = MakeKind<T, &FieldReader::Read>(std::is_floating_point_v<T> ? "a number" : "a whole number");
        kind.write = [](const void* value) { return Concat(*static_cast<const T*>(value)); };
        return kind;
    }();
};

template <class T>
requires std::is_enum_v<T>
struct KindFor<T> {
    static bool Read(T& value, FieldReader& reader)
    {
        auto parsed = ParseEnum<T>(reader.Text());
        if (!parsed)
            return reader.ExpectOneOf(Enumerators<T>());
        value = *parsed;
        return true;
    }
    static constexpr FieldKind Kind = [] {
        FieldKind kind = MakeKind<T, Read>("a name");
        kind.names = Enumerators<T>;
        kind.write = [](const void* value) { return std::string(EnumName(*static_cast<const T*>(value))); };
        return kind;
    }();
};

// The compiler's text for this names T, and ClassIn takes the name from there.
template <class T>
constexpr const char* Naming()
{
    return __PRETTY_FUNCTION__;
}

template <class T>
struct KindFor<Ref<T>> {
    static Thing* FromObject(Object& object)
    {
        if constexpr (std::is_same_v<T, Object>)
            return &object;
        else if constexpr (std::is_same_v<T, Transform>)
            return &object.GetTransform();
        else
            return dynamic_cast<Thing*>(object.GetComponent<T>());
    }
    static bool Read(void* value, FieldReader& reader)
    {
        if constexpr (std::is_base_of_v<Asset, T>)
            return reader.ReadAssetInto(value, T::StaticType());
        else
            return reader.ReadObjectRefInto(value, FromObject, Naming<T>());
    }
    static constexpr FieldKind Kind = [] {
        FieldKind kind{std::is_base_of_v<Asset, T> ? "the address of an asset"
                                                   : "the address of a template, or a path like /Board in this one",
                       sizeof(Ref<T>), Read, Cloning::CopyRefField};
        kind.target = Naming<T>();
        return kind;
    }();
};

template <class T>
struct KindFor<Needed<T>> {
    static constexpr FieldKind Kind = [] {
        FieldKind kind = KindFor<Ref<T>>::Kind;
        kind.findEmpty = FieldReader::NameIfEmpty;
        return kind;
    }();
};

template <class T>
void CopyValue(T& to, const T& from)
{
    const FieldKind& kind = KindOf<T>();
    if (kind.copy)
        kind.copy(&to, &from);
    else
        to = from;
}

template <class T>
concept RecordType = !std::is_base_of_v<Thing, T> && requires
{
    {
        T::StaticType()
        } -> std::same_as<const Type&>;
};

// Whether references that must be filled can stand in a value.
template <class T>
constexpr bool MayLack = RecordType<T>;
template <class T>
constexpr bool MayLack<Needed<T>> = true;

template <class T>
constexpr bool IsReference = false;
template <class T>
constexpr bool IsReference<Ref<T>> = true;

template <class List>
constexpr void DescribeItems(FieldKind& kind)
{
    using T = typename List::value_type;
    kind.item = KindOf<T>;
    if constexpr (MayLack<T>)
        kind.findEmpty = [](const void* value, const std::string& name, std::vector<std::string>& empty) {
            size_t index = 0;
            for (const T& item : *static_cast<const List*>(value))
                KindOf<T>().findEmpty(&item, Concat(name, "[", index++, "]"), empty);
        };
}

template <class T>
struct KindFor<std::vector<T>> {
    static void ReadItem(void* list, FieldReader& item)
    {
        auto& values = *static_cast<std::vector<T>*>(list);
        if constexpr (std::is_same_v<T, bool>) {
            bool value = false;
            item.ReadValue(&value, KindOf<bool>());
            values.push_back(value);
        } else {
            item.ReadValue(&values.emplace_back(), KindOf<T>());
            // What couldn't be found has been complained about. It leaves no gap, so nobody has to look for null in a
            // list.
            if constexpr (IsReference<T>)
                if (!values.back())
                    values.pop_back();
        }
    }
    static bool Read(std::vector<T>& values, FieldReader& reader)
    {
        values.clear();
        return reader.ReadItems(&values, ReadItem);
    }
    static constexpr FieldKind Kind = [] {
        FieldKind kind = MakeKind<std::vector<T>, Read>("a list");
        DescribeItems<std::vector<T>>(kind);
        kind.copy = [](void* to, const void* from) {
            auto& copies = *static_cast<std::vector<T>*>(to);
            auto& values = *static_cast<const std::vector<T>*>(from);
            copies.resize(values.size());
            if constexpr (std::is_same_v<T, bool>)
                copies = values;
            else
                for (size_t i = 0; i < values.size(); i++)
                    CopyValue(copies[i], values[i]);
        };
        return kind;
    }();
};

// A list of fixed length: what is not given keeps its default.
template <class T, size_t Count>
struct KindFor<std::array<T, Count>> {
    struct Reading {
        std::array<T, Count>* values;
        size_t count = 0;
    };
    static void ReadItem(void* list, FieldReader& item)
    {
        auto& reading = *static_cast<Reading*>(list);
        if (reading.count < Count)
            item.ReadValue(&(*reading.values)[reading.count], KindOf<T>());
        reading.count++;
    }
    static bool Read(std::array<T, Count>& values, FieldReader& reader)
    {
        Reading reading{&values};
        return reader.ReadItems(&reading, ReadItem) && reading.count <= Count;
    }
    static constexpr FieldKind Kind = [] {
        FieldKind kind =
            MakeKind<std::array<T, Count>, Read>("a list, and not a longer one than the code has room for");
        DescribeItems<std::array<T, Count>>(kind);
        kind.copy = [](void* to, const void* from) {
            for (size_t i = 0; i < Count; i++)
                CopyValue((*static_cast<std::array<T, Count>*>(to))[i],
                          (*static_cast<const std::array<T, Count>*>(from))[i]);
        };
        return kind;
    }();
};

template <class T>
struct KindFor<std::optional<T>> {
    static bool Read(std::optional<T>& value, FieldReader& reader)
    {
        return KindOf<T>().read(&value.emplace(), reader);
    }
    static constexpr FieldKind Kind = [] {
        FieldKind kind = MakeKind<std::optional<T>, Read>(nullptr);
        kind.item = KindOf<T>;
        kind.copy = [](void* to, const void* from) {
            auto& value = *static_cast<const std::optional<T>*>(from);
            auto& copy = *static_cast<std::optional<T>*>(to);
            if (value)
                CopyValue(copy.emplace(), *value);
            else
                copy.reset();
        };
        return kind;
    }();
};

template <RecordType T>
struct KindFor<T> {
    static bool Read(T& value, FieldReader& reader) { return reader.ReadRecord(&value, T::StaticType()); }
    static constexpr FieldKind Kind = [] {
        FieldKind kind = MakeKind<T, Read>("settings below it, each on a line of its own");
        kind.record = T::StaticType;
        kind.copy = [](void* to, const void* from) { CopyFields(T::StaticType(), to, from); };
        kind.findEmpty = [](const void* value, const std::string& name, std::vector<std::string>& empty) {
            FindEmptyFields(T::StaticType(), value, name + ".", empty);
        };
        return kind;
    }();
};

template <class T>
concept TextType = requires(T value)
{
    {
        T::FromText(std::string_view(), value)
        } -> std::same_as<bool>;
    {
        T::Expected
        } -> std::convertible_to<const char*>;
};

template <TextType T>
struct KindFor<T> {
    static bool Read(T& value, FieldReader& reader) { return T::FromText(reader.Text(), value); }
    static constexpr FieldKind Kind = [] {
        FieldKind kind = MakeKind<T, Read>(T::Expected);
        if constexpr (std::is_convertible_v<T, float>)
            kind.write = [](const void* value) { return Concat(float(*static_cast<const T*>(value))); };
        return kind;
    }();
};

} // namespace engine
