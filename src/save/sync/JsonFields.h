// How records without a format of their own become JSON. A record names its members once, for reading and writing:
//
//     void Note::Describe(JsonFields& fields)
//     {
//         fields.Add("text", text);
//         fields.Add("lives", lives, 3);
//         fields.Add<SafeStringEnumConverter>("mood", mood);
//     }
//
// Members may be numbers, switches, texts, dates, enumerations, other such records, and lists, maps by text, optionals
// and pointers of all these.
#pragma once

#include "core/HashtableUtils.h"
#include "core/TimeUtils.h"
#include "engine/system/Text.h"
#include "save/sync/LoggerModules.h"

#include <cmath>
#include <limits>
#include <memory>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace Orwick::Rimvale::Sync {

using JToken = vantrel::Hashtable;

struct JsonSerializerSettings {
    // A member that has its default value is left out. Otherwise it is written, and reading gives the default to
    // members that are missing.
    bool ignoresDefaults = true;
};

// In universal time, seconds since 1970. One that was never set isn't written.
struct JsonDate {
    double seconds = vantrel::TimeUtils::SmallestDate;
    bool operator==(const JsonDate&) const = default;
};

// An object that tells when it holds nothing worth writing.
struct ITrimmable {
    virtual ~ITrimmable() = default;
    virtual bool ShouldTrim() const = 0;
};

// For JsonStringConverter: the whole object as one text.
struct IJsonStringConvertable {
    virtual ~IJsonStringConvertable() = default;
    virtual void LoadString(const std::string& text) = 0;
    virtual std::string SaveString() const = 0;
};

// For JsonCacheableConverter: what the object was read from, or null.
struct IJsonCacheable {
    std::shared_ptr<JToken> CachedJToken;
};

class JsonFields;

// As the source calls it, for messages.
template <class T>
constexpr std::string_view TypeNameOf()
{
    // "... [with T = Note; ...]"
    std::string_view function = __PRETTY_FUNCTION__;
    size_t start = function.find("T = ") + 4;
    return function.substr(start, function.find_first_of(";]", start) - start);
}

template <class T>
concept JsonRecord = requires(T& record, JsonFields& fields)
{
    record.Describe(fields);
};
template <class T>
concept JsonMap = requires
{
    typename T::mapped_type;
};
template <class T>
concept JsonList = !std::is_same_v<T, std::string> && !JsonMap<T> && requires(T & list)
{
    list.push_back(list.front());
};
// May hold nothing: optionals and pointers.
template <class T>
concept JsonOptional = requires(T& value)
{
    *value;
    value.reset();
};

// Whether a member is worth writing, by its kind.
struct TrimContractResolver {
    template <class T>
    static bool ShouldSerialize(const T& value)
    {
        if constexpr (JsonOptional<T>)
            return value && ShouldSerialize(*value);
        else if constexpr (std::is_base_of_v<ITrimmable, T>)
            return !value.ShouldTrim();
        else if constexpr (JsonMap<T>)
            return !value.empty() &&
                   (!IsTrimmable<typename T::mapped_type>() ||
                    std::any_of(value.begin(), value.end(), [](auto& one) { return ShouldSerialize(one.second); }));
        else if constexpr (std::is_same_v<T, std::string> || JsonList<T>)
            return !value.empty();
        else if constexpr (std::is_same_v<T, JsonDate>)
            return value != JsonDate();
        else
            return true;
    }

private:
    template <class T>
    static constexpr bool IsTrimmable()
    {
        if constexpr (JsonOptional<T>)
            return std::is_base_of_v<ITrimmable, std::remove_reference_t<decltype(*std::declval<T&>())>>;
        else
            return std::is_base_of_v<ITrimmable, T>;
    }
};

// The members of one object on their way. What doesn't fit is told in the log and left out.
class JsonFields {
public:
    JsonFields(JToken& table, bool isReading, const JsonSerializerSettings& settings, std::string path = {})
        : m_table(table), m_isReading(isReading), m_settings(settings), m_path(std::move(path))
    {}

    template <class T>
    void Add(const char* name, T& member)
    {
        Add<Plain>(name, member);
    }
    template <class T>
    requires std::copyable<T>
    void Add(const char* name, T& member, const std::type_identity_t<T>& defaultValue)
    {
        Add<Plain>(name, member, defaultValue);
    }
    template <class Converter, class T>
    void Add(const char* name, T& member)
    {
        Carry<Converter>(name, member, T());
    }
    template <class Converter, class T>
    requires std::copyable<T>
    void Add(const char* name, T& member, const std::type_identity_t<T>& defaultValue)
    {
        Carry<Converter>(name, member, T(defaultValue));
    }

    // The usual form of a value, for converters that build on it.
    template <class T>
    void Read(const JToken& token, T& value);
    template <class T>
    JToken Write(T& value);

    // For messages: "notes[2].text".
    const std::string& Path() const { return m_path; }

private:
    struct Plain {
        template <class T>
        static void Read(const JToken& token, T& value, JsonFields& at)
        {
            at.Read(token, value);
        }
        template <class T>
        static JToken Write(T& value, JsonFields& at)
        {
            return at.Write(value);
        }
    };

    template <class T>
    static bool IsDefault(const T& value, const T& defaultValue)
    {
        if constexpr (std::equality_comparable<T>)
            return value == defaultValue;
        return false;
    }

    JsonFields At(const std::string& name) { return {m_table, m_isReading, m_settings, engine::Concat(m_path, name)}; }

    template <class Converter, class T>
    void Carry(const char* name, T& member, T defaultValue)
    {
        JsonFields at = At(engine::Concat(m_path.empty() ? "" : ".", name));
        try {
            if (m_isReading) {
                auto found = m_table.find(name);
                if (found != m_table.end() && !found->is_null())
                    Converter::Read(*found, member, at);
                else if (!m_settings.ignoresDefaults)
                    member = std::move(defaultValue);
            } else if (TrimContractResolver::ShouldSerialize(member) &&
                       !(m_settings.ignoresDefaults && IsDefault(member, defaultValue))) {
                m_table[name] = Converter::Write(member, at);
            }
        } catch (const std::exception& error) {
            LoggerModules::Serialization.LogWarning("Error in serialiser: {0}, {1}", at.Path(), error.what());
        }
    }

    // Elements that don't fit are left out; the others stay.
    template <class Action>
    void Try(const std::string& name, Action action)
    {
        JsonFields at = At(name);
        try {
            action(at);
        } catch (const std::exception& error) {
            LoggerModules::Serialization.LogWarning("Error in serialiser: {0}, {1}", at.Path(), error.what());
        }
    }

    JToken& m_table;
    bool m_isReading;
    const JsonSerializerSettings& m_settings;
    std::string m_path;
};

template <class T>
void JsonFields::Read(const JToken& token, T& value)
{
    if constexpr (JsonOptional<T>) {
        if constexpr (requires { typename T::element_type; })
            value = T(new typename T::element_type());
        else
            value.emplace();
        Read(token, *value);
    } else if constexpr (JsonRecord<T>) {
        if (!token.is_object())
            throw std::runtime_error("an object was expected");
        JToken table = token;
        JsonFields fields(table, true, m_settings, m_path);
        value.Describe(fields);
    } else if constexpr (std::is_same_v<T, JsonDate>) {
        auto date = vantrel::TimeUtils::Parse(token.template get<std::string>());
        if (!date)
            throw std::runtime_error("a date was expected");
        value.seconds = *date;
    } else if constexpr (std::is_enum_v<T>) {
        value = static_cast<T>(token.template get<long long>());
    } else if constexpr (JsonMap<T>) {
        value.clear();
        for (auto& [name, element] : token.template get_ref<const JToken::object_t&>())
            Try(engine::Concat(m_path.empty() ? "" : ".", name), [&, &name = name, &element = element](JsonFields& at) {
                typename T::mapped_type one{};
                at.Read(element, one);
                value[name] = std::move(one);
            });
    } else if constexpr (JsonList<T>) {
        value.clear();
        size_t index = 0;
        for (const JToken& element : token.template get_ref<const JToken::array_t&>())
            Try(engine::Concat("[", index++, "]"), [&](JsonFields& at) {
                typename T::value_type one{};
                at.Read(element, one);
                value.push_back(std::move(one));
            });
    } else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
        double number = token.template get<double>();
        if (!(number >= double(std::numeric_limits<T>::min()) && number <= double(std::numeric_limits<T>::max())))
            throw std::out_of_range("the number is too large");
        value = token.template get<T>();
    } else {
        value = token.template get<T>();
    }
}

template <class T>
JToken JsonFields::Write(T& value)
{
    if constexpr (JsonOptional<T>) {
        return value ? Write(*value) : JToken();
    } else if constexpr (JsonRecord<T>) {
        JToken table = JToken::object();
        JsonFields fields(table, false, m_settings, m_path);
        value.Describe(fields);
        return table;
    } else if constexpr (std::is_same_v<T, JsonDate>) {
        return vantrel::TimeUtils::ToSortable(value.seconds) + "Z";
    } else if constexpr (std::is_enum_v<T>) {
        return static_cast<long long>(value);
    } else if constexpr (JsonMap<T>) {
        JToken table = JToken::object();
        for (auto& [name, element] : value)
            table[name] = Write(element);
        return table;
    } else if constexpr (JsonList<T>) {
        JToken list = JToken::array();
        for (auto&& element : value)
            list.push_back(Write(element));
        return list;
    } else {
        return value;
    }
}

// An object that was read is written back exactly as it was read, whatever has changed in it since.
struct JsonCacheableConverter {
    template <class T>
    requires std::is_base_of_v<IJsonCacheable, T>
    static void Read(const JToken& token, T& value, JsonFields& at)
    {
        LoggerModules::Serialization.Log("Reading cacheable obj: {0}", TypeNameOf<T>());
        at.Read(token, value);
        value.CachedJToken = std::make_shared<JToken>(token);
        LoggerModules::Serialization.Log("Got jtoken: {0}, {1}", TypeNameOf<T>(), token.type_name());
    }
    template <class T>
    requires std::is_base_of_v<IJsonCacheable, T>
    static JToken Write(T& value, JsonFields& at)
    {
        if (!value.CachedJToken) {
            LoggerModules::Serialization.Log("Not cached, serializing obj: {0}", TypeNameOf<T>());
            value.CachedJToken = std::make_shared<JToken>(at.Write(value));
        }
        return *value.CachedJToken;
    }
};

struct JsonStringConverter {
    template <class T>
    requires std::is_base_of_v<IJsonStringConvertable, T>
    static void Read(const JToken& token, T& value, JsonFields& at)
    {
        value = T();
        if (token.is_string())
            value.LoadString(token.get_ref<const std::string&>());
        else
            LoggerModules::Serialization.LogError("Unexpected token type: {0}, {1}", token.type_name(), at.Path());
    }
    static JToken Write(const IJsonStringConvertable& value, JsonFields&) { return value.SaveString(); }
};

// By name, in lower case; read in any. An unknown one reads as 0.
struct SafeStringEnumConverter {
    template <class T>
    requires std::is_enum_v<T>
    static void Read(const JToken& token, T& value, JsonFields&)
    {
        std::string text = token.is_string() ? token.get_ref<const std::string&>() : token.dump();
        std::string wanted = engine::Lowered(engine::Trimmed(text));
        auto number = engine::ParseInteger(wanted);
        value = T(number.value_or(0));
        if (number)
            return;
        for (const engine::Enumerator& one : engine::Enumerators<T>())
            if (engine::Lowered(one.name) == wanted) {
                value = T(one.value);
                return;
            }
        LoggerModules::Serialization.LogWarning("Couldn't parse enum: {0}", text);
    }
    template <class T>
    static JToken Write(const T& value, JsonFields&)
    {
        std::string_view name = engine::EnumName(value);
        return name.empty() ? JToken(static_cast<long long>(value)) : JToken(engine::Lowered(name));
    }
};

// Whole numbers that come with fractions: up to the next one.
struct FloatToCeilIntSerializer {
    static void Read(const JToken& token, int& value, JsonFields&)
    {
        using Limits = std::numeric_limits<int>;
        double number = std::ceil(double(token.get<float>()));
        value = int(std::clamp(number, double(Limits::min()), double(Limits::max())));
    }
    static JToken Write(int value, JsonFields&) { return value; }
};

} // namespace Orwick::Rimvale::Sync
