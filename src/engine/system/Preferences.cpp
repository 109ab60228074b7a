#include "engine/system/Preferences.h"

#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/PerGame.h"
#include "engine/system/Time.h"

#include <chrono>
#include <future>
#include <map>
#include <variant>

namespace engine {

namespace {

using Value = std::variant<int, float, std::string>;

struct Store {
    std::map<std::string, Value, std::less<>> values;
    bool loaded = false;
    // The file is there, but can't be read. So it must not be written over.
    bool isUnreadable = false;
    bool changed = false;
    // When changes are to be written, by the real clock.
    double dueAt = 0;
    // Under way on another thread: a disk that is busy doesn't hold up the picture.
    std::future<bool> writing;

    void Change(double delay = 1)
    {
        if (!changed)
            dueAt = Time::RealSinceStart() + delay;
        changed = true;
    }
};

PerGame<Store> s_store;

std::string FilePath() { return Files::InData("preferences"); }

// Texts are kept on one line each.
std::string Escaped(std::string_view text)
{
    std::string escaped;
    for (char c : text)
        if (c == '\\' || c == '\t')
            escaped += {'\\', c == '\t' ? 't' : c};
        else if (c == '\n')
            escaped += "\\n";
        else
            escaped += c;
    return escaped;
}

std::string Unescaped(std::string_view text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); i++)
        if (text[i] == '\\' && i + 1 < text.size())
            plain += text[++i] == 'n' ? '\n' : text[i] == 't' ? '\t' : text[i];
        else
            plain += text[i];
    return plain;
}

// One line: kind, key, value, with tabs between.
void ReadLine(std::string_view line)
{
    auto parts = Split(line, '\t');
    if (parts.size() != 3)
        return;
    std::string key = Unescaped(parts[1]);
    if (parts[0] == "text")
        s_store->values[key] = Unescaped(parts[2]);
    else if (auto number = ParseNumber(parts[2]); number && parts[0] == "float")
        s_store->values[key] = float(*number);
    else if (auto integer = ParseInteger(parts[2]); integer && parts[0] == "int")
        s_store->values[key] = int(*integer);
}

auto& Values()
{
    if (!s_store->loaded) {
        s_store->loaded = true;
        auto bytes = Files::Read(FilePath());
        s_store->isUnreadable = !bytes && Files::Exists(FilePath());
        if (s_store->isUnreadable)
            Log::Error(FilePath(),
                       " can't be read just now. It stays as it is, and what is set in this session is lost");
        std::string text = bytes.value_or("");
        for (std::string_view line : Split(text, '\n'))
            ReadLine(line);
    }
    return s_store->values;
}

template <class T>
T Get(std::string_view key, T otherwise)
{
    auto found = Values().find(key);
    if (found == Values().end())
        return otherwise;
    const T* value = std::get_if<T>(&found->second);
    return value ? *value : otherwise;
}

void Set(std::string_view key, Value value)
{
    auto [stored, isNew] = Values().try_emplace(std::string(key));
    if (isNew || stored->second != value)
        s_store->Change();
    stored->second = std::move(value);
}

} // namespace

int Preferences::GetInt(std::string_view key, int otherwise) { return Get(key, otherwise); }
float Preferences::GetFloat(std::string_view key, float otherwise) { return Get(key, otherwise); }
std::string Preferences::GetString(std::string_view key, std::string_view otherwise)
{
    return Get(key, std::string(otherwise));
}
void Preferences::SetInt(std::string_view key, int value) { Set(key, value); }
void Preferences::SetFloat(std::string_view key, float value) { Set(key, value); }
void Preferences::SetString(std::string_view key, std::string_view value) { Set(key, std::string(value)); }
bool Preferences::HasKey(std::string_view key) { return Values().contains(key); }

void Preferences::DeleteKey(std::string_view key)
{
    if (auto found = Values().find(key); found != Values().end()) {
        Values().erase(found);
        s_store->Change();
    }
}

static std::string AllLines()
{
    std::string lines;
    for (const auto& [key, value] : Values()) {
        std::string name = Escaped(key);
        if (auto* integer = std::get_if<int>(&value))
            lines += Concat("int\t", name, "\t", *integer, "\n");
        else if (auto* number = std::get_if<float>(&value))
            lines += Concat("float\t", name, "\t", *number, "\n");
        else
            lines += Concat("text\t", name, "\t", Escaped(std::get<std::string>(value)), "\n");
    }
    return lines;
}

// Waits for what is being written. False when that has failed.
static bool FinishWriting()
{
    if (!s_store->writing.valid() || s_store->writing.get())
        return true;
    // A full disk isn't bothered in every frame.
    s_store->Change(30);
    return false;
}

static void BeginWriting()
{
    s_store->changed = false;
    s_store->writing = std::async(std::launch::async, Files::Write, FilePath(), AllLines());
}

void Preferences::BeginSave()
{
    FinishWriting();
    if (s_store->changed && !Files::DataFolder().empty() && !s_store->isUnreadable)
        BeginWriting();
}

bool Preferences::Save()
{
    BeginSave();
    return FinishWriting() && !(s_store->changed && s_store->isUnreadable);
}

void Preferences::SaveWhenDue()
{
    bool isBusy =
        s_store->writing.valid() && s_store->writing.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
    if (!isBusy && FinishWriting() && s_store->changed && Time::RealSinceStart() >= s_store->dueAt &&
        !s_store->isUnreadable && !Files::DataFolder().empty())
        BeginWriting();
}

} // namespace engine
