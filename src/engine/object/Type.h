// What the engine knows about a class of components, assets or records: its name, its fields, its hooks.
// Filled by FIELDS (engine/content/Fields.h).
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A plain struct that stands inside components and assets. Leaves what follows public.
#define RECORD(Class) static const ::engine::Type& StaticType();

class Component;
class FieldReader;
class Thing;
class Type;
struct Enumerator;

// How values of one C++ type are read from content and copied from a template to its instances.
struct FieldKind {
    // "a number". Null when it is what the items expect.
    const char* expected;
    size_t size;
    // False when the file has something else there.
    bool (*read)(void* value, FieldReader& reader);
    // Null where the bytes can simply be copied.
    void (*copy)(void* to, const void* from) = nullptr;
    // Adds the names of references that had to be filled and are not. Null where there can't be any.
    void (*findEmpty)(const void* value, const std::string& name, std::vector<std::string>& empty) = nullptr;
    // As it would stand in a file; null for what takes more than a line.
    std::string (*write)(const void* value) = nullptr;
    // What lists hold, what records consist of, what an enumeration can be.
    const FieldKind& (*item)() = nullptr;
    const Type& (*record)() = nullptr;
    const std::vector<Enumerator>& (*names)() = nullptr;
    // For references: what they are to, in the compiler's words.
    const char* target = nullptr;

    const char* Expected() const { return expected ? expected : item().Expected(); }
};

// The class as content names it, without its namespaces: "Sound" out of "... Naming() [with T = vantrel::Sound]", which
// is what the compiler calls a function template.
std::string_view ClassIn(std::string_view function);

struct Field {
    const char* name;
    const FieldKind* kind;
    size_t offset;
};

// The hooks that a class of components overrides.
enum Hook : uint8_t {
    HookCreated = 1,
    HookEnabled = 2,
    HookStarted = 4,
    HookFixedStep = 8,
    HookFrame = 16,
    HookLateFrame = 32,
    HookDisabled = 64,
    HookDestroyed = 128,
};

class Type {
public:
    struct Description {
        const char* name;
        // The source file in which its FIELDS stand.
        const char* source;
        const Type* base = nullptr;
        Thing* (*create)() = nullptr;
        uint8_t hooks = 0;
        int frameOrder = 0;
    };
    Type(const Description& description, std::span<const Field> ownFields);

    const char* Name() const { return m_description.name; }
    // The folder below src/ that it belongs to: "threats".
    std::string_view Room() const;
    const Type* Base() const { return m_description.base; }
    bool IsA(const Type& other) const
    {
        return other.m_line.size() <= m_line.size() && m_line[other.m_line.size() - 1] == &other;
    }
    // Those of the bases first.
    std::span<const Field> Fields() const { return m_fields; }
    const Field* FindField(std::string_view name) const;
    bool IsAbstract() const { return !m_description.create; }
    Thing* Create() const { return m_description.create(); }
    bool Overrides(uint8_t hooks) const { return m_description.hooks & hooks; }
    int FrameOrder() const { return m_description.frameOrder; }
    // Small and dense, for tables by type.
    size_t Index() const { return m_index; }

    // Components and assets, by the name that stands in content files.
    static const Type* Find(std::string_view name);
    static std::vector<const Type*> All();

private:
    friend class Frame;

    Description m_description;
    std::vector<Field> m_fields;
    std::vector<const Type*> m_line;
    size_t m_index;
};

// Makes a type known by name before the game starts. Records have no name of their own and give null.
struct TypeRegistration {
    explicit TypeRegistration(const Type& (*type)());
};

} // namespace engine
