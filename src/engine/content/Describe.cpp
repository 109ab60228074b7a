#include "engine/content/Describe.h"

#include "engine/content/Unused.h"
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/system/EnumNames.h"
#include "engine/system/Text.h"

#include <cstdio>

namespace engine {

namespace {

std::string Expectation(const FieldKind& kind)
{
    if (kind.names) {
        std::string names;
        for (const Enumerator& one : kind.names())
            names += Concat(names.empty() ? "" : ", ", one.name);
        return names;
    }
    if (kind.item && kind.expected)
        return Concat(kind.expected, " of: ", Expectation(kind.item()));
    if (kind.item)
        return Expectation(kind.item());
    std::string_view target = kind.target ? ClassIn(kind.target) : "Object";
    return target == "Object" ? kind.Expected() : Concat(kind.expected, ": ", target);
}

bool IsUnused(const FieldKind& kind) { return kind.write == DoesNothing; }

std::string DefaultOf(const FieldKind& kind, const void* value)
{
    if (IsUnused(kind))
        return DoesNothing(value);
    if (kind.findEmpty && !kind.record && !kind.item)
        return "must be set";
    return kind.write && value ? kind.write(value) : "";
}

// Without an instance, as for the items of lists, no defaults are known.
void PrintFields(const Type& type, const void* instance, int indent)
{
    for (const Field& field : type.Fields()) {
        const void* value = instance ? static_cast<const char*>(instance) + field.offset : nullptr;
        std::string name = std::string(size_t(indent), ' ') + field.name;
        std::string standard = DefaultOf(*field.kind, value);
        std::printf("%-34s %-14s %s\n", name.c_str(), standard.c_str(), Expectation(*field.kind).c_str());
        if (IsUnused(*field.kind))
            continue;
        if (field.kind->record)
            PrintFields(field.kind->record(), value, indent + 2);
        else if (field.kind->item && field.kind->item().record && &field.kind->item().record() != &type)
            PrintFields(field.kind->item().record(), nullptr, indent + 2);
    }
}

void PrintAll()
{
    std::map<std::string_view, std::vector<std::string_view>> rooms;
    for (const Type* type : Type::All())
        if (!type->IsAbstract())
            rooms[type->Room()].push_back(type->Name());
    for (const auto& [room, names] : rooms) {
        std::printf("%s\n", std::string(room).c_str());
        for (std::string_view name : names)
            std::printf("  %s\n", std::string(name).c_str());
    }
}

std::string ClassesLike(std::string_view part)
{
    std::string names;
    for (const Type* type : Type::All())
        if (Lowered(type->Name()).find(Lowered(part)) != std::string::npos)
            names += Concat(names.empty() ? "" : ", ", type->Name());
    return names;
}

} // namespace

bool Describe(std::string_view className)
{
    if (className.empty()) {
        PrintAll();
        return true;
    }
    const Type* type = Type::Find(className);
    if (!type) {
        std::string similar = ClassesLike(className);
        std::fprintf(stderr, "There is no class called %s%s\n", std::string(className).c_str(),
                     similar.empty() ? ". ./play --describe lists all."
                                     : Concat(", but there is ", similar, ".").c_str());
        return false;
    }
    std::printf("%s, %s in %s", type->Name(), type->IsA(Asset::StaticType()) ? "an asset" : "a component",
                std::string(type->Room()).c_str());
    for (const Type* base = type->Base(); base && base->Base(); base = base->Base())
        std::printf(", a kind of %s", base->Name());
    std::printf("\n");
    if (type->IsAbstract()) {
        PrintFields(*type, nullptr, 2);
        return true;
    }
    std::unique_ptr<Thing> instance(type->Create());
    // Offsets of fields count from the start of the component or asset.
    auto* component = dynamic_cast<Component*>(instance.get());
    PrintFields(*type, component ? static_cast<void*>(component) : static_cast<Asset*>(instance.get()), 2);
    return true;
}

} // namespace engine
