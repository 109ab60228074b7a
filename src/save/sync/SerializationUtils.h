// Files of records that have no format of their own: JSON, packed, enciphered.
//
//     FileType::Create<Note>("Note", "notes", false)
//
// keeps them so. How a record names its members stands in JsonFields.h.
#pragma once

#include "engine/system/Time.h"
#include "save/sync/FileHandle.h"
#include "save/sync/JsonFields.h"

namespace Orwick::Rimvale::Sync {

enum class SerializationFlags { None = 0, Compressed = 1, Encrypted = 2, CompressedAndEncrypted = 3 };

struct SerializationUtils {
    static constexpr size_t MostPacked = size_t(1) << 20;
    // A text that is saved has to be a kilobyte shorter.
    static constexpr size_t MostText = size_t(10) << 20;

    static constexpr JsonSerializerSettings DefaultJsonSerializerSettings{.ignoresDefaults = true};
    static constexpr JsonSerializerSettings OnlineJsonSerializerSettings{.ignoresDefaults = false};

    static constexpr bool Contains(SerializationFlags flags, SerializationFlags other)
    {
        return (int(flags) & int(other)) != 0;
    }

    // True when the file was written. A text is stored as it is.
    template <JsonRecord T>
    static bool Save(T& record, const std::string& filePath, SerializationFlags flags,
                     const JsonSerializerSettings& settings = DefaultJsonSerializerSettings)
    {
        return SaveText(ToJson(record, settings), filePath, flags, TypeNameOf<T>());
    }
    static bool Save(const std::string& text, const std::string& filePath, SerializationFlags flags)
    {
        return SaveText(text, filePath, flags, "string");
    }

    // Null when there is no such file, or none that can be read.
    template <JsonRecord T>
    static std::unique_ptr<T> Load(const std::string& filePath, SerializationFlags flags)
    {
        double start = engine::Time::RealSinceStart();
        auto text = ReadText(filePath, flags, TypeNameOf<T>());
        auto record = std::make_unique<T>();
        if (!text || !FromJson(*text, *record, filePath))
            return nullptr;
        LoggerModules::Serialization.Log("Loaded: {0}, {1} secs", filePath, engine::Time::RealSinceStart() - start);
        return record;
    }
    static std::optional<std::string> LoadText(const std::string& filePath, SerializationFlags flags);

    template <JsonRecord T>
    static std::string ToJson(T& record, const JsonSerializerSettings& settings = DefaultJsonSerializerSettings)
    {
        JToken none;
        return Indented(JsonFields(none, false, settings).Write(record));
    }
    // False for a text that is no JSON object.
    template <JsonRecord T>
    static bool FromJson(const std::string& text, T& record, const std::string& filePath = "",
                         const JsonSerializerSettings& settings = DefaultJsonSerializerSettings)
    {
        auto table = ParseObject(text, filePath);
        if (!table)
            return false;
        JsonFields fields(*table, true, settings);
        record.Describe(fields);
        return true;
    }

private:
    static bool SaveText(const std::string& text, const std::string& filePath, SerializationFlags flags,
                         std::string_view typeName);
    static std::optional<std::string> ReadText(const std::string& filePath, SerializationFlags flags,
                                               std::string_view typeName);
    static std::string Indented(const JToken& token);
    static std::optional<JToken> ParseObject(const std::string& text, const std::string& filePath);
};

template <class T>
FileType FileType::Create(std::string recordType, std::string folder, bool allowResources)
{
    return Create<T>(
        std::move(recordType), std::move(folder), allowResources,
        [](const std::string& filePath) {
            return SerializationUtils::Load<T>(filePath, SerializationFlags::CompressedAndEncrypted);
        },
        [](T& data, const std::string& filePath) {
            return SerializationUtils::Save(data, filePath, SerializationFlags::CompressedAndEncrypted);
        });
}

} // namespace Orwick::Rimvale::Sync
