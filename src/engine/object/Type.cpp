#include "engine/object/Type.h"

#include "engine/system/Log.h"

#include <algorithm>
#include <map>

namespace engine {

namespace {

std::vector<const Type& (*)()>& Registered()
{
    static std::vector<const Type& (*)()> registered;
    return registered;
}

// Built when the first name is asked for: by then every source has announced its types.
const std::map<std::string_view, const Type*>& ByName()
{
    static const auto byName = [] {
        std::map<std::string_view, const Type*> types;
        for (auto type : Registered())
            if (!types.emplace(type().Name(), &type()).second)
                Log::Error("Two classes are called ", type().Name(), ". Content can only name one of them.");
        return types;
    }();
    return byName;
}

size_t s_count;

} // namespace

Type::Type(const Description& description, std::span<const Field> ownFields)
    : m_description(description), m_index(s_count++)
{
    if (const Type* base = description.base) {
        m_fields = base->m_fields;
        m_line = base->m_line;
    }
    m_fields.insert(m_fields.end(), ownFields.begin(), ownFields.end());
    m_line.push_back(this);
}

const Field* Type::FindField(std::string_view name) const
{
    auto found = std::find_if(m_fields.rbegin(), m_fields.rend(), [&](const Field& f) { return f.name == name; });
    return found == m_fields.rend() ? nullptr : &*found;
}

std::string_view Type::Room() const
{
    std::string_view room = m_description.source;
    if (size_t src = room.rfind("src/"); src != room.npos)
        room.remove_prefix(src + 4);
    return room.substr(0, room.rfind('/'));
}

std::string_view ClassIn(std::string_view function)
{
    std::string_view name = function.substr(function.find("T = ") + 4);
    name = name.substr(0, name.find_first_of(";]"));
    return name.substr(name.rfind(':') + 1);
}

const Type* Type::Find(std::string_view name)
{
    auto found = ByName().find(name);
    return found == ByName().end() ? nullptr : found->second;
}

std::vector<const Type*> Type::All()
{
    std::vector<const Type*> types;
    for (const auto& [name, type] : ByName())
        types.push_back(type);
    return types;
}

TypeRegistration::TypeRegistration(const Type& (*type)())
{
    if (type)
        Registered().push_back(type);
}

} // namespace engine
