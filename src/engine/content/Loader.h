// How content files become templates and assets. For the content room itself.
#pragma once

#include "engine/content/Content.h"
#include "engine/content/FieldReader.h"

#include <deque>
#include <map>
#include <set>

namespace engine {

// The part of the work that any thread can do: reading, parsing, decoding.
struct Prepared {
    std::shared_ptr<const Node> node;
    std::shared_ptr<void> decoded;
    // What went wrong, where there is neither node nor anything decoded.
    std::string error;
};

// Which files there are. It doesn't change while a game runs, so every thread may read it.
class ContentIndex {
public:
    static const ContentIndex& Get();

    const std::string* FindPath(std::string_view address) const;
    const std::map<std::string, std::string, std::less<>>& Paths() const { return m_paths; }

private:
    ContentIndex();
    void ReadIds(const std::string& path);

    std::map<std::string, std::string, std::less<>> m_paths;
    std::map<std::string, std::string, std::less<>> m_ids;
};

Prepared Prepare(const std::string& path);

class Loader {
public:
    static Thing* Load(const std::string& path);
    // Files from which others start.
    static std::set<std::string> FindBases();

private:
    // A template or asset whose fields have not been read yet. All objects and components that refer to each other must
    // stand before that.
    struct Unfilled {
        Node node;
        ReadingContext context;
        struct Part {
            Thing* thing;
            const Node* node;
            std::string place;
            Object* object;
        };
        std::vector<Part> parts;
    };

    static Thing* LoadFile(const std::string& path);
    static Thing* LoadDecoded(const std::string& path);
    static Unfilled ReadWhole(const std::string& path);
    static Thing& MakeTemplate(const std::string& path, Unfilled& unfilled);
    static Thing& MakeAsset(const std::string& path, Unfilled& unfilled);
    static std::deque<Unfilled>& Waiting();
    static void FillWaiting();
    static Node Expand(Node node, int& scopes, std::vector<std::string>& startedFrom);
    static void BuildObject(Object& object, const Node& node, Unfilled& unfilled);
    static void ReadSetting(Object& object, const Node& node, Unfilled& unfilled);
    static void Fill(Unfilled& unfilled);
};

} // namespace engine
