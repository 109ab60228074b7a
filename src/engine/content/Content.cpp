#include "engine/content/Content.h"

#include "engine/content/Background.h"
#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/PerGame.h"

#include <filesystem>

namespace engine {

namespace fs = std::filesystem;

namespace {

std::vector<std::string> s_folders;

struct Owned {
    std::vector<Object*> templates;
    std::vector<Asset*> assets;
    std::vector<std::shared_ptr<LoadingState>> loading;
    int complaints = 0;
};

PerGame<Owned> s_owned;

std::vector<void (*)()>& Checks()
{
    static std::vector<void (*)()> checks;
    return checks;
}

std::string AddressOf(const std::string& path)
{
    for (const std::string& folder : s_folders)
        if (path.starts_with(folder + "/")) {
            std::string address = path.substr(folder.size() + 1);
            // A packed "Star.wav.ogg" is the same sound as "Star.wav".
            for (std::string_view ending : {".object", ".asset", ".ogg"})
                if (address.ends_with(ending))
                    address.resize(address.size() - ending.size());
            return address;
        }
    return path;
}

// Loads what the background has prepared, in the order in which it was asked for.
void FinishLoading()
{
    auto& loading = s_owned->loading;
    if (loading.empty())
        return;
    // Without a window the same frames must always see the same things loaded.
    if (App::IsHeadless())
        Background::Wait();
    else if (!Background::IsDone())
        return;
    std::vector<std::shared_ptr<LoadingState>> finished = std::exchange(loading, {});
    for (const auto& state : finished) {
        state->result = Content::LoadThing(state->address);
        state->isDone = true;
        if (!state->result)
            Content::Complain(Concat("Nothing could be loaded from \"", state->address, "\""));
        for (Delegate<void()>& callback : std::exchange(state->onDone, {})) {
            try {
                if (callback)
                    callback();
            } catch (...) {
                LogException("what waited for a load", std::current_exception());
            }
        }
    }
}

const FrameJoin s_joinLoading{Stage::Events, -100, FinishLoading};

} // namespace

ContentIndex::ContentIndex()
{
    // A file in an earlier folder hides one of the same address in a later one.
    for (const std::string& folder : s_folders) {
        std::error_code error;
        for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
             entry.increment(error)) {
            std::string path = entry->path().string();
            if (!entry->is_regular_file() || path.ends_with(".md") || entry->path().filename().native()[0] == '.')
                continue;
            if (path.ends_with(".ids"))
                ReadIds(path);
            auto [known, isNew] = m_paths.emplace(AddressOf(path), path);
            if (!isNew && known->second.starts_with(folder + "/"))
                Log::Error(path, " and ", known->second, " have the same address");
        }
    }
}

// Lines of an id and an address.
void ContentIndex::ReadIds(const std::string& path)
{
    std::string text = Files::Read(path).value_or("");
    for (std::string_view line : Split(text, '\n')) {
        line = Trimmed(line);
        size_t blank = line.find(' ');
        if (blank != line.npos && !line.starts_with("//"))
            m_ids.emplace(line.substr(0, blank), Trimmed(line.substr(blank)));
    }
}

const ContentIndex& ContentIndex::Get()
{
    static const ContentIndex index;
    return index;
}

const std::string* ContentIndex::FindPath(std::string_view address) const
{
    auto found = m_paths.find(address);
    if (found == m_paths.end())
        if (auto id = m_ids.find(address); id != m_ids.end())
            found = m_paths.find(id->second);
    return found == m_paths.end() ? nullptr : &found->second;
}

bool Content::Exists(std::string_view address) { return ContentIndex::Get().FindPath(address); }

std::vector<std::string> Content::Addresses(std::string_view beginning)
{
    std::vector<std::string> addresses;
    const auto& paths = ContentIndex::Get().Paths();
    for (auto one = paths.lower_bound(beginning); one != paths.end() && one->first.starts_with(beginning); ++one)
        addresses.push_back(one->first);
    return addresses;
}

std::optional<std::string> Content::ReadFile(std::string_view address)
{
    const std::string* path = ContentIndex::Get().FindPath(address);
    return path ? Files::Read(*path) : std::nullopt;
}

Thing* Content::LoadThing(std::string_view address)
{
    const std::string* path = ContentIndex::Get().FindPath(address);
    return path ? Loader::Load(*path) : nullptr;
}

std::shared_ptr<LoadingState> Content::BeginLoading(std::string_view address)
{
    auto state = std::make_shared<LoadingState>();
    state->address = address;
    if (const std::string* path = ContentIndex::Get().FindPath(address))
        Background::Prepare(*path);
    s_owned->loading.push_back(state);
    return state;
}

Asset& Content::MakeAsset(const Type& type)
{
    auto& asset = static_cast<Asset&>(*type.Create());
    s_owned->assets.push_back(&asset);
    return asset;
}

void Content::Keep(Asset& asset, const std::string& path)
{
    asset.m_address = AddressOf(path);
    if (s_owned->assets.empty() || s_owned->assets.back() != &asset)
        s_owned->assets.push_back(&asset);
}

Object& Content::MakeTemplate(const std::string& path)
{
    std::string address = AddressOf(path);
    Object& root = *new Object(std::string_view(address).substr(address.rfind('/') + 1));
    root.m_isTemplate = true;
    s_owned->templates.push_back(&root);
    return root;
}

void Content::Complain(const std::string& message)
{
    s_owned->complaints++;
    Log::Error(message);
}

int Content::CheckAll()
{
    int before = s_owned->complaints;
    // A template from which others start may leave gaps for them to fill. It is read as a part of them, and by itself
    // only where a field names it.
    std::set<std::string> bases = Loader::FindBases();
    for (const std::string& address : Addresses()) {
        const std::string& path = *ContentIndex::Get().FindPath(address);
        if (bases.contains(path))
            continue;
        if (path.ends_with(".object") || path.ends_with(".asset") || Background::HasLoader(path))
            LoadThing(address);
    }
    for (auto check : Checks())
        try {
            check();
        } catch (const std::exception&) {
            // It leant on something that couldn't be read, which has been said.
            if (s_owned->complaints == before)
                throw;
        }
    return s_owned->complaints - before;
}

ContentCheck::ContentCheck(void (*check)()) { Checks().push_back(check); }

void Content::AddFolder(const std::string& folder) { s_folders.push_back(folder); }

void Content::EndGame()
{
    Background::Forget();
    for (Object* root : s_owned->templates)
        delete root;
    for (Asset* asset : s_owned->assets)
        delete asset;
    s_owned->templates.clear();
    s_owned->assets.clear();
}

} // namespace engine
