#include "engine/content/Background.h"

#include "engine/system/Files.h"
#include "engine/system/Lists.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <set>
#include <thread>

namespace engine {

namespace {

struct RegisteredLoader {
    std::string_view ending;
    AssetLoader::Decode decode;
    AssetLoader::Make make;
};

std::vector<RegisteredLoader>& Loaders()
{
    static std::vector<RegisteredLoader> loaders;
    return loaders;
}

const RegisteredLoader* LoaderFor(std::string_view path)
{
    for (const RegisteredLoader& loader : Loaders())
        if (path.ends_with(loader.ending))
            return &loader;
    return nullptr;
}

std::vector<const FieldKind*>& LaterKinds()
{
    static std::vector<const FieldKind*> kinds;
    return kinds;
}

void CollectLaterFields(std::span<const Field> fields, std::set<std::string_view>& names,
                        std::set<const Type*>& seenRecords)
{
    for (const Field& field : fields) {
        const FieldKind* kind = field.kind;
        if (Contains(LaterKinds(), kind))
            names.insert(field.name);
        while (kind->item)
            kind = &kind->item();
        if (kind->record && seenRecords.insert(&kind->record()).second)
            CollectLaterFields(kind->record().Fields(), names, seenRecords);
    }
}

// Only the game's own thread may look through all classes. So it asks for these before the other thread has anything to
// do.
const std::set<std::string_view>& LaterFields()
{
    static const auto fields = [] {
        std::set<std::string_view> names;
        std::set<const Type*> seenRecords;
        for (const Type* type : Type::All())
            CollectLaterFields(type->Fields(), names, seenRecords);
        return names;
    }();
    return fields;
}

class Worker {
public:
    ~Worker() { End(); }

    void Add(const std::string& path)
    {
        std::scoped_lock lock(m_mutex);
        if (!m_files.try_emplace(path).second)
            return;
        m_row.push_back(path);
        if (!m_thread.joinable())
            m_thread = std::thread([this] { Run(); });
        m_changed.notify_all();
    }

    bool IsDone()
    {
        std::scoped_lock lock(m_mutex);
        return m_row.empty() && !m_isBusy;
    }

    void Wait()
    {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [this] { return m_row.empty() && !m_isBusy; });
    }

    std::optional<Prepared> Take(const std::string& path)
    {
        std::scoped_lock lock(m_mutex);
        auto found = m_files.find(path);
        if (found == m_files.end() || !found->second)
            return {};
        // A node stays here too, as other templates may start from it. What was decoded is given away: it becomes an
        // asset once, and nobody asks for it again.
        return found->second->decoded ? std::exchange(found->second, {}) : found->second;
    }

    // Ends the thread, too: between two games a process may fork, as tests do, and a fork has only the one thread that
    // called it.
    void Forget()
    {
        Wait();
        End();
        m_files.clear();
    }

private:
    void End()
    {
        if (!m_thread.joinable())
            return;
        {
            std::scoped_lock lock(m_mutex);
            m_isEnding = true;
        }
        m_changed.notify_all();
        m_thread.join();
        m_isEnding = false;
    }

    void Run()
    {
        std::unique_lock lock(m_mutex);
        while (true) {
            m_changed.wait(lock, [this] { return m_isEnding || !m_row.empty(); });
            if (m_isEnding)
                return;
            std::string path = m_row.front();
            m_row.pop_front();
            m_isBusy = true;
            lock.unlock();
            Prepared prepared = engine::Prepare(path);
            std::vector<std::string> named;
            if (prepared.node)
                CollectNamed(*prepared.node, named);
            lock.lock();
            m_files[path] = std::move(prepared);
            for (std::string& one : named)
                if (m_files.try_emplace(one).second)
                    m_row.push_back(std::move(one));
            m_isBusy = false;
            m_changed.notify_all();
        }
    }

    // Whatever a value names is most likely loaded next.
    static void CollectNamed(const Node& node, std::vector<std::string>& named)
    {
        if (LaterFields().contains(node.key))
            return;
        for (std::string_view value : SplitList(node.value))
            if (const std::string* path = ContentIndex::Get().FindPath(value))
                named.push_back(*path);
        for (const Node& child : node.children)
            CollectNamed(child, named);
    }

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::map<std::string, std::optional<Prepared>> m_files;
    std::deque<std::string> m_row;
    bool m_isBusy = false;
    bool m_isEnding = false;
    std::thread m_thread;
};

Worker s_worker;

} // namespace

AssetLoader::AssetLoader(const char* ending, Decode decode, Make make) { Loaders().push_back({ending, decode, make}); }

Prepared Prepare(const std::string& path)
{
    Prepared prepared;
    try {
        if (path.ends_with(".object") || path.ends_with(".asset")) {
            auto text = Files::Read(path);
            if (!text)
                throw ContentError(Concat(path, ": can't be read"));
            prepared.node = std::make_shared<Node>(ParseNode(*text, path));
        } else if (const RegisteredLoader* loader = LoaderFor(path)) {
            prepared.decoded = loader->decode(path);
        } else {
            throw ContentError(Concat(path, ": files of this kind aren't assets"));
        }
    } catch (const std::exception& error) {
        prepared.error = error.what();
    }
    return prepared;
}

LaterKind::LaterKind(const FieldKind& kind) { LaterKinds().push_back(&kind); }

void Background::Prepare(const std::string& path)
{
    LaterFields();
    s_worker.Add(path);
}

bool Background::IsDone() { return s_worker.IsDone(); }
void Background::Wait() { s_worker.Wait(); }
bool Background::HasLoader(const std::string& path) { return LoaderFor(path); }
void Background::Forget() { s_worker.Forget(); }

Prepared Background::Take(const std::string& path)
{
    auto prepared = s_worker.Take(path);
    return prepared ? *prepared : engine::Prepare(path);
}

Asset* Background::Make(const std::string& path, const std::shared_ptr<void>& decoded)
{
    return LoaderFor(path)->make(decoded);
}

} // namespace engine
