#include "save/RecordFields.h"

#include "engine/system/Text.h"

#include <stdexcept>

namespace vantrel {

void SaveGameRecord::Delete::operator()(Hashtable* table) const { delete table; }

const Hashtable& SaveGameRecord::ToHashtable()
{
    if (!m_data)
        m_data.reset(new Hashtable(Hashtable::object()));
    RecordFields fields(*m_data, false);
    Describe(fields);
    return *m_data;
}

void SaveGameRecord::FromHashtable(Hashtable&& data)
{
    if (!data.is_object())
        throw std::runtime_error("a record is no JSON object");
    RecordFields fields(data, true);
    Describe(fields);
    if (!IsFixed() || !fields.FoundAll())
        m_data.reset(new Hashtable(std::move(data)));
}

MergeResult SaveGameRecord::MergeKeys(const SaveGameRecord& other)
{
    static const Hashtable none = Hashtable::object();
    const Hashtable& others = other.m_data ? *other.m_data : none;
    size_t shared = 0;
    for (auto& [key, value] : others.items())
        shared += m_data && m_data->contains(key);
    MergeResult result = m_data && m_data->size() > shared ? MergeResult::AcceptMine : MergeResult::None;
    if (others.size() == shared)
        return result;
    if (!m_data)
        m_data.reset(new Hashtable(Hashtable::object()));
    // Only adds what is missing.
    m_data->insert(others.begin(), others.end());
    return result | MergeResult::AcceptOther;
}

Hashtable RecordFields::Take(const char* key, Hashtable::value_t kind)
{
    auto found = m_table.find(key);
    return found != m_table.end() && found->type() == kind ? std::exchange(*found, nullptr) : Hashtable(kind);
}

void RecordFields::Add(const char* key, int& value)
{
    if (IsReading(key))
        value = HashtableUtils::GetInt(m_table, key);
    else
        m_table[key] = value;
}

void RecordFields::Add(const char* key, bool& value)
{
    if (IsReading(key))
        value = HashtableUtils::GetBool(m_table, key);
    else
        m_table[key] = value;
}

void RecordFields::Add(const char* key, std::string& value)
{
    if (IsReading(key))
        value = HashtableUtils::GetString(m_table, key);
    else
        m_table[key] = value;
}

void RecordFields::Add(const char* key, SaveGameRecord& record)
{
    if (IsReading(key))
        record.FromHashtable(Take(key, Hashtable::value_t::object));
    else
        m_table[key] = record.ToHashtable();
}

void RecordFields::AddUnlessEmpty(const char* key, int& value)
{
    if (m_isReading || value != 0)
        Add(key, value);
}

void RecordFields::AddUnlessEmpty(const char* key, std::string& value)
{
    if (m_isReading || !value.empty())
        Add(key, value);
}

void RecordFields::AddForShow(const char* key, int value)
{
    if (!IsReading(key))
        m_table[key] = value;
}

void RecordFields::AddStrict(const char* key, bool& value)
{
    if (IsReading(key))
        value = m_table.at(key).get<bool>();
    else
        m_table[key] = value;
}

void RecordFields::AddStrict(const char* key, std::string& value)
{
    if (IsReading(key))
        value = m_table.value(key, std::string());
    else
        m_table[key] = value;
}

void RecordFields::AddStrict(const char* key, std::vector<std::string>& texts)
{
    if (!IsReading(key)) {
        m_table[key] = texts;
        return;
    }
    for (Hashtable& element : Take(key, Hashtable::value_t::array))
        if (!element.is_null() && !element.get_ref<std::string&>().empty())
            texts.push_back(std::move(element.get_ref<std::string&>()));
}

void RecordFields::AddStrict(const char* key, std::map<std::string, int>& numbers)
{
    if (!IsReading(key)) {
        m_table[key] = numbers;
        return;
    }
    Hashtable table = Take(key, Hashtable::value_t::object);
    for (auto& [name, value] : table.items()) {
        if (!value.is_number())
            throw std::runtime_error(engine::Concat(key, ": ", name, " is no number"));
        numbers[name] = HashtableUtils::GetInt(table, name);
    }
}

void RecordFields::Require(const char* key) const
{
    if (m_isReading && (!m_table.contains(key) || !m_table[key].is_array()))
        throw std::runtime_error(engine::Concat("there is no list ", key));
}

} // namespace vantrel
