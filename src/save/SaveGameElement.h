// The base of all records within the save game. A record names its stored fields once, for reading and writing:
//
//     void SaveGameString::Describe(RecordFields& fields)
//     {
//         fields.Add("key", key);
//         fields.Add("value", value);
//         fields.Add("timestamp", timestamp);
//     }
#pragma once

#include "core/HashtableUtils.h"
#include "save/sync/MergeUtils.h"

#include <memory>

namespace vantrel {

using Orwick::Rimvale::Sync::MergeResult;
using Orwick::Rimvale::Sync::MergeUtils;

class RecordFields;

class SaveGameRecord {
public:
    SaveGameRecord() = default;
    // A copy has the fields, but none of the keys that the record doesn't know.
    SaveGameRecord(const SaveGameRecord&) {}
    SaveGameRecord& operator=(const SaveGameRecord&) { return *this; }
    SaveGameRecord(SaveGameRecord&&) noexcept = default;
    SaveGameRecord& operator=(SaveGameRecord&&) noexcept = default;
    virtual ~SaveGameRecord() = default;

    // Writes into the table that the record was read from. No key ever leaves it: one that isn't written any more keeps
    // its last value.
    const Hashtable& ToHashtable();
    // Throws when a value can't be what the record needs.
    void FromHashtable(Hashtable&& data);
    // For developers.
    virtual std::string ToString() const = 0;

protected:
    virtual void Describe(RecordFields& fields) = 0;
    // Records that never change forget their table, unless it has keys that they don't know.
    virtual bool IsFixed() const { return false; }
    // Adds the keys that only the other table has.
    MergeResult MergeKeys(const SaveGameRecord& other);
    void ForgetTable() { m_data.reset(); }

private:
    struct Delete {
        void operator()(Hashtable* table) const;
    };

    // The table that the record was read from. Null counts as an empty one.
    std::unique_ptr<Hashtable, Delete> m_data;
};

// The base of records that can be merged: T has MergeFrom(const T&) for its fields.
template <class T>
class SaveGameElement : public SaveGameRecord {
public:
    MergeResult Merge(const T& other)
    {
        MergeResult result = static_cast<T*>(this)->MergeFrom(other);
        return result | MergeKeys(other);
    }
};

// A record within another one, which others may hold on to, as a screen to a board. A copy of the outer record gets a
// copy of it.
template <class T>
class SharedRecord : public std::shared_ptr<T> {
public:
    SharedRecord() : std::shared_ptr<T>(std::make_shared<T>()) {}
    SharedRecord(std::shared_ptr<T> record) : std::shared_ptr<T>(std::move(record)) {}
    SharedRecord(const SharedRecord& other) : std::shared_ptr<T>(std::make_shared<T>(*other)) {}
    SharedRecord(SharedRecord&&) noexcept = default;
    SharedRecord& operator=(SharedRecord other) noexcept
    {
        this->swap(other);
        return *this;
    }
};

} // namespace vantrel
