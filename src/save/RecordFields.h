// Carries the fields of one record between the record and its JSON table. Only sources of records include this.
#pragma once

#include "save/SaveGameElement.h"

#include <map>
#include <nlohmann/json.hpp>
#include <unordered_set>

namespace vantrel {

class RecordFields {
public:
    // Reading takes lists and tables out of the record's table, where only their keys stay.
    RecordFields(Hashtable& table, bool isReading) : m_table(table), m_isReading(isReading) {}

    // After reading: whether the record knows all keys of the table.
    bool FoundAll() const { return m_found == m_table.size(); }

    // Always written. What is missing or of another kind reads as 0, false or empty.
    void Add(const char* key, int& value);
    void Add(const char* key, bool& value);
    void Add(const char* key, std::string& value);
    void Add(const char* key, SaveGameRecord& record);
    // Enumerations are stored by name.
    template <class T>
    requires std::is_enum_v<T>
    void Add(const char* key, T& value)
    {
        if (IsReading(key))
            value = HashtableUtils::GetEnum<T>(m_table, key);
        else
            m_table[key] = engine::EnumName(value);
    }

    // Written only when there is something to say.
    void AddUnlessEmpty(const char* key, int& value);
    void AddUnlessEmpty(const char* key, std::string& value);

    // For people who look into the file. Never read.
    void AddForShow(const char* key, int value);

    // A value of another kind makes the load fail; so does a missing switch.
    void AddStrict(const char* key, bool& value);
    void AddStrict(const char* key, std::string& value);
    void AddStrict(const char* key, std::vector<std::string>& texts);
    void AddStrict(const char* key, std::map<std::string, int>& numbers);

    // Of records with the same key only the first is read.
    template <class List>
    void AddList(const char* key, List& records)
    {
        if (IsReading(key)) {
            ListReader<List> reader(records);
            for (Hashtable& element : Take(key, Hashtable::value_t::array))
                reader.Read(std::move(element));
        } else {
            Hashtable& list = m_table[key] = Hashtable::array();
            for (auto& record : records)
                list.push_back(RecordIn(record).ToHashtable());
        }
    }
    template <class T>
    void AddMap(const char* key, std::map<std::string, T>& records)
    {
        if (IsReading(key)) {
            Hashtable table = Take(key, Hashtable::value_t::object);
            for (auto& [name, element] : table.items())
                records[name].FromHashtable(std::move(element));
        } else {
            Hashtable& table = m_table[key] = Hashtable::object();
            for (auto& [name, record] : records)
                table[name] = record.ToHashtable();
        }
    }
    // Throws when the list is missing.
    void Require(const char* key) const;

    template <class List>
    class ListReader {
    public:
        explicit ListReader(List& records) : m_records(records) {}
        void Read(Hashtable&& element)
        {
            typename List::value_type record;
            RecordIn(record).FromHashtable(std::move(element));
            if constexpr (requires { record.Key(); })
                if (!m_keys.insert(record.Key()).second)
                    return;
            m_records.push_back(std::move(record));
        }

    private:
        List& m_records;
        std::unordered_set<std::string> m_keys;
    };

private:
    static SaveGameRecord& RecordIn(SaveGameRecord& record) { return record; }
    template <class T>
    static T& RecordIn(const SharedRecord<T>& record)
    {
        return *record;
    }

    bool IsReading(const char* key)
    {
        m_found += m_isReading && m_table.contains(key);
        return m_isReading;
    }
    // Takes a list or a table out of the record's table. An empty one when there is none.
    Hashtable Take(const char* key, Hashtable::value_t kind);

    Hashtable& m_table;
    bool m_isReading;
    size_t m_found = 0;
};

} // namespace vantrel
