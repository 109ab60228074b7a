#include "core/HashtableUtils.h"

#include "core/TimeUtils.h"
#include "engine/system/Log.h"
#include "engine/system/Text.h"

#include <limits>
#include <nlohmann/json.hpp>

namespace vantrel {

using namespace engine;

static const Hashtable* Find(const Hashtable& table, std::string_view key)
{
    auto found = table.find(key);
    return found == table.end() || found->is_null() ? nullptr : &*found;
}

std::string HashtableUtils::GetString(const Hashtable& table, std::string_view key, std::string_view defaultValue)
{
    const Hashtable* value = Find(table, key);
    if (!value)
        return std::string(defaultValue);
    return value->is_string() ? value->get_ref<const std::string&>() : Encode(*value);
}

int HashtableUtils::GetInt(const Hashtable& table, std::string_view key, int defaultValue)
{
    using Limits = std::numeric_limits<int>;
    const Hashtable* value = Find(table, key);
    if (!value)
        return defaultValue;
    if (value->is_number())
        return int(std::clamp(value->get<double>(), double(Limits::min()), double(Limits::max())));
    if (value->is_string())
        if (auto number = ParseInteger(Trimmed(value->get_ref<const std::string&>())))
            if (*number >= Limits::min() && *number <= Limits::max())
                return int(*number);
    return defaultValue;
}

bool HashtableUtils::GetBool(const Hashtable& table, std::string_view key, bool defaultValue)
{
    const Hashtable* value = Find(table, key);
    if (!value)
        return defaultValue;
    if (value->is_boolean())
        return value->get<bool>();
    std::string text = value->is_string() ? Lowered(Trimmed(value->get_ref<const std::string&>())) : "";
    return text == "true" || (text != "false" && defaultValue);
}

double HashtableUtils::GetDate(const Hashtable& table, std::string_view key)
{
    const Hashtable* value = Find(table, key);
    if (!value || !value->is_string())
        return TimeUtils::SmallestDate;
    std::string_view text = value->get_ref<const std::string&>();
    // Fractions of a second go, and whatever follows them.
    std::optional<double> date = TimeUtils::Parse(text.substr(0, text.find('.')));
    if (!date)
        Log::Warning("Could not parse date: ", text);
    return date.value_or(TimeUtils::SmallestDate);
}

void HashtableUtils::SetDate(Hashtable& table, std::string_view key, double date)
{
    table[std::string(key)] = TimeUtils::ToSortable(date);
}

const Hashtable& HashtableUtils::GetHashtable(const Hashtable& table, std::string_view key)
{
    static const Hashtable empty = Hashtable::object();
    const Hashtable* value = Find(table, key);
    return value && value->is_object() ? *value : empty;
}

const Hashtable& HashtableUtils::GetArrayList(const Hashtable& table, std::string_view key)
{
    static const Hashtable empty = Hashtable::array();
    const Hashtable* value = Find(table, key);
    return value && value->is_array() ? *value : empty;
}

long long HashtableUtils::FindEnumerator(const std::vector<Enumerator>& enumerators, std::string_view name)
{
    std::string wanted = Lowered(Trimmed(name));
    auto number = ParseInteger(wanted);
    for (const Enumerator& one : enumerators)
        if (Lowered(one.name) == wanted || one.value == number)
            return one.value;
    return enumerators.empty() ? 0 : enumerators.front().value;
}

namespace {

// Builds the document while it is read, and stops as soon as it asks for too much.
class Builder {
public:
    explicit Builder(const HashtableUtils::Taker& take) : m_take(take) {}

    Hashtable document;

    bool null() { return Add(nullptr); }
    bool boolean(bool value) { return Add(value); }
    bool number_integer(int64_t value) { return Add(value); }
    bool number_unsigned(uint64_t value) { return Add(value); }
    bool number_float(double value, const std::string&) { return Add(value); }
    bool string(std::string& value) { return Spend(TextCost + HeapOf(value)) && Add(std::move(value)); }
    bool binary(std::vector<uint8_t>&) { return false; }
    bool key(std::string& key)
    {
        if (!Spend(MemberCost + HeapOf(key)))
            return false;
        m_member = &(*m_open.back())[key];
        if (m_open.size() == 1)
            m_topKey = key;
        return true;
    }
    bool start_object(size_t) { return Open(Hashtable::object()); }
    bool start_array(size_t) { return Open(Hashtable::array()); }
    bool end_object() { return Close(); }
    bool end_array() { return Close(); }
    bool parse_error(size_t, const std::string&, const std::exception&) { return false; }

private:
    // Rough sizes in memory, with what the heap adds, and with lists that grow by doubling.
    static constexpr size_t MostMemory = size_t(30) << 20;
    static constexpr size_t TextCost = 48;
    static constexpr size_t MemberCost = 96;
    static constexpr size_t ElementCost = 48;
    static constexpr size_t TableCost = 64;
    static constexpr size_t TakenCost = 130;
    static constexpr size_t MostNesting = 64;

    static size_t HeapOf(const std::string& text) { return text.size() < 16 ? 0 : text.size() + 16; }

    bool Spend(size_t bytes) { return (m_spent += bytes) <= MostMemory; }

    Hashtable* Place(Hashtable value)
    {
        if (m_open.empty())
            return &(document = std::move(value));
        if (m_open.back()->is_object())
            return &(*m_member = std::move(value));
        if (!Spend(ElementCost))
            return nullptr;
        m_open.back()->push_back(std::move(value));
        return &m_open.back()->back();
    }

    bool Add(Hashtable value) { return Place(std::move(value)); }

    bool Open(Hashtable value)
    {
        if (m_open.size() == 2)
            m_spentBeforeElement = m_spent;
        Hashtable* opened = Spend(TableCost) && m_open.size() < MostNesting ? Place(std::move(value)) : nullptr;
        m_open.push_back(opened);
        return opened;
    }

    bool Close()
    {
        m_open.pop_back();
        if (m_take && m_open.size() == 2 && m_open.back()->is_array() && m_take(m_topKey, m_open.back()->back())) {
            // What m_take has moved out of the document still takes memory elsewhere, and stays counted.
            m_spent = (m_open.back()->back().is_null() ? m_spent : m_spentBeforeElement) + TakenCost;
            m_open.back()->erase(m_open.back()->size() - 1);
        }
        return true;
    }

    const HashtableUtils::Taker& m_take;
    std::vector<Hashtable*> m_open;
    Hashtable* m_member = nullptr;
    std::string m_topKey;
    size_t m_spent = 0;
    size_t m_spentBeforeElement = 0;
};

} // namespace

std::optional<Hashtable> HashtableUtils::Decode(std::string_view text, const Taker& take)
{
    Builder builder(take);
    if (!Hashtable::sax_parse(text, &builder))
        return {};
    return std::move(builder.document);
}

std::string HashtableUtils::Encode(const Hashtable& value)
{
    return value.dump(-1, ' ', false, Hashtable::error_handler_t::replace);
}

} // namespace vantrel
