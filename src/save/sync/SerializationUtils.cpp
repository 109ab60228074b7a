#include "save/sync/SerializationUtils.h"

#include "core/GZip.h"
#include "engine/system/Time.h"
#include "save/sync/FileManager.h"
#include "save/sync/RijndaelEncoder.h"

namespace Orwick::Rimvale::Sync {

static const auto& s_serializationLog = LoggerModules::Serialization;

static std::string NameIn(const std::string& path) { return path.substr(path.rfind('/') + 1); }
static int Percent(size_t part, size_t whole) { return whole > 0 ? int(part * 100 / whole) : 100; }

bool SerializationUtils::SaveText(const std::string& text, const std::string& filePath, SerializationFlags flags,
                                  std::string_view typeName)
{
    s_serializationLog.Log("Saving {0} to {1}, flags: {2}", typeName, filePath, engine::EnumName(flags));
    double start = engine::Time::RealSinceStart();
    std::string bytes;
    const char* failure = "Failed to compress: {0}, {1}";
    try {
        if (text.size() + 1024 > MostText)
            throw std::length_error("the text is too long");
        bytes = text;
        if (Contains(flags, SerializationFlags::Compressed)) {
            bytes = vantrel::CompressionUtils::Compress(text, MostPacked, true);
            s_serializationLog.Log("Compressed: {0}, {1:N0}, {2:N0} ({3:N0}%)", NameIn(filePath), text.size(),
                                   bytes.size(), Percent(bytes.size(), text.size()));
        }
        failure = "Failed to encrypt: {0}, {1}";
        if (Contains(flags, SerializationFlags::Encrypted)) {
            size_t before = bytes.size();
            bytes = RijndaelEncoder::EncodeBytes(bytes);
            s_serializationLog.Log("Encrypted: {0}, {1:N0}, {2:N0}", NameIn(filePath), before, bytes.size());
        }
    } catch (const std::exception& error) {
        s_serializationLog.LogError(failure, filePath, error.what());
        return false;
    }
    if (!FileManager::WriteBytes(filePath, bytes))
        return false;
    s_serializationLog.Log("Saved: {0}, {1:N0}, ({2:N0}%), {3} secs", NameIn(filePath), bytes.size(),
                           Percent(bytes.size(), text.size()), engine::Time::RealSinceStart() - start);
    return true;
}

std::optional<std::string> SerializationUtils::LoadText(const std::string& filePath, SerializationFlags flags)
{
    double start = engine::Time::RealSinceStart();
    auto text = ReadText(filePath, flags, "string");
    if (text)
        s_serializationLog.Log("Loaded raw string: {0}, {1} secs", filePath, engine::Time::RealSinceStart() - start);
    return text;
}

std::optional<std::string> SerializationUtils::ReadText(const std::string& filePath, SerializationFlags flags,
                                                        std::string_view typeName)
{
    if (!FileManager::FileExists(filePath)) {
        s_serializationLog.Log("File does not exist: {0}, {1}, {2}", filePath, typeName, engine::EnumName(flags));
        return {};
    }
    auto bytes = FileManager::ReadAllBytes(filePath);
    if (!bytes || bytes->empty()) {
        s_serializationLog.Log("File is empty: {0}, {1}, {2}", filePath, typeName, engine::EnumName(flags));
        return {};
    }
    s_serializationLog.Log("Loading file: {0}, {1}, {2}, {3:N0} bytes", filePath, typeName, engine::EnumName(flags),
                           bytes->size());
    if (Contains(flags, SerializationFlags::Encrypted)) {
        try {
            *bytes = std::string(RijndaelEncoder::DecodeBytes(*bytes));
        } catch (const std::exception& error) {
            s_serializationLog.LogError("Failed to decrypt: {0}, {1}", filePath, error.what());
            return {};
        }
    }
    if (Contains(flags, SerializationFlags::Compressed)) {
        if (auto text = vantrel::CompressionUtils::DecompressTextGzip(*bytes, MostText)) {
            s_serializationLog.Log("Decompressed: {0}, {1:N0}", filePath, text->size());
            return text;
        }
        // The file may have been written without compression.
        s_serializationLog.Log("Failed to decompress: {0}, {1:N0}", filePath, bytes->size());
    }
    return bytes;
}

std::string SerializationUtils::Indented(const JToken& token)
{
    return token.dump(2, ' ', false, JToken::error_handler_t::replace);
}

std::optional<JToken> SerializationUtils::ParseObject(const std::string& text, const std::string& filePath)
{
    auto token = vantrel::HashtableUtils::Decode(text);
    if (token && token->is_object())
        return token;
    s_serializationLog.LogError("Failed to deserialize: {0}, {1:N0}", filePath, text.size());
    return {};
}

} // namespace Orwick::Rimvale::Sync
