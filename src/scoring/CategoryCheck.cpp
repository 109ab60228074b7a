// Goals, stunts and remarks know things by their categories and texts by their terms. A mistyped one would never count,
// and nobody would tell.
#include "engine/content/Content.h"
#include "engine/content/Node.h"
#include "engine/language/Language.h"
#include "engine/system/Text.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/comments/Comment.h"
#include "scoring/stunts/StuntManager.h"
#include "world/SpawnParams.h"

#include <map>
#include <set>

namespace vantrel {

namespace {

bool Listens(const Type& type)
{
    return type.IsA(Challenge::StaticType()) || type.IsA(Stunt::StaticType()) || type.IsA(Comment::StaticType());
}

// Fields that name one category are called "category" or "doorCategory". Lists end in "ategories" instead.
bool IsCategory(std::string_view key) { return key.ends_with("ategory"); }

// Lists that ask for pieces of slope.
bool AsksForPieces(std::string_view key) { return key.ends_with("ListCurves") || key == "chunkCategories"; }

// Terms look like "GOAL_FIRST_FLIP", and nothing else does.
bool IsTerm(std::string_view value)
{
    return value.find('_') != value.npos &&
           value.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_") == value.npos;
}

class CategoryCheck {
public:
    CategoryCheck()
    {
        AddDefaults();
        for (const std::string& address : Content::Addresses())
            if (address.find('.') == std::string::npos && address.find('/') != std::string::npos)
                m_files.emplace(address, ParseNode(*Content::ReadFile(address), address));
        for (const auto& [address, file] : m_files)
            AddCategories(file);
    }

    void Run()
    {
        for (const char* fixed : {"penguin", "yeti", "eagle", "tumble"})
            if (!m_known.contains(fixed))
                Content::Complain(Concat("Nothing has the category ", fixed, ", which the code counts on"));
        if (!Language::Find("Checkpoint!"))
            Content::Complain("There is no text Checkpoint!, which hurdles show");
        for (const auto& [address, file] : m_files)
            Check(file, false);
    }

private:
    // The categories that things have when content says nothing else.
    void AddDefaults()
    {
        for (const Type* type : Type::All()) {
            if (type->IsAbstract() || !type->IsA(Component::StaticType()) || Listens(*type))
                continue;
            std::unique_ptr<Thing> thing(type->Create());
            // Offsets count from the component, which needn't begin where the thing does.
            auto* component = dynamic_cast<const Component*>(thing.get());
            for (const Field& field : type->Fields())
                if (IsCategory(field.name) && field.kind->write)
                    m_known.insert(field.kind->write(reinterpret_cast<const char*>(component) + field.offset));
        }
    }
    void AddCategories(const Node& node)
    {
        const Type* type = Type::Find(node.key);
        for (const Node& child : node.children)
            if (AsksForPieces(child.key))
                ForEachValue(child, [&](const std::string& category) { m_asked.insert(category); });
        if (type && (Listens(*type) || type->IsA(SpawnParams::StaticType())))
            return;
        if (node.key == "mountSettings")
            if (const Node* allowed = node.Find("allowedCategories"))
                ForEachValue(*allowed, [&](const std::string& category) { m_mountable.insert(category); });
        for (const Node& child : node.children) {
            if (child.key == "chunkCategory")
                m_pieces.insert(Unquoted(child.value));
            else if (type && IsCategory(child.key))
                m_known.insert(Unquoted(child.value));
            AddCategories(child);
        }
    }

    void Check(const Node& node, bool listens) const
    {
        const Type* type = Type::Find(node.key);
        listens = listens || (type && Listens(*type));
        // Lists only ask for categories, they never give one to anything: each has to exist elsewhere.
        bool asksForPieces = AsksForPieces(node.key);
        if (asksForPieces || node.key.ends_with("ategories") || (listens && IsCategory(node.key)))
            ForEachValue(node, [&](const std::string& category) {
                if (!(asksForPieces ? m_pieces : m_known).contains(category))
                    Content::Complain(Concat(node.Where(), asksForPieces ? ": no piece" : ": nothing",
                                             " has the category ", category));
            });
        if (node.key == "chunkCategory" && !m_asked.contains(Unquoted(node.value)))
            Content::Complain(Concat(node.Where(), ": no list asks for pieces of the category ", node.value));
        bool isText =
            listens && (node.key == "text" || node.key.ends_with("escription") || node.key.ends_with("escriptions"));
        // The items of a list were looked at together with the list.
        if (node.key != "-")
            ForEachValue(node, [&](const std::string& term) {
                if ((isText || IsTerm(term)) && !Language::Find(term))
                    Content::Complain(Concat(node.Where(), ": there is no text ", term));
            });
        const Node* mount = node.Find("mountConfig") ? node.Find("category")
                            : listens                ? nullptr
                                                     : node.Find("mountCategory");
        if (mount && !m_mountable.contains(Unquoted(mount->value)))
            Content::Complain(Concat(mount->Where(), ": nobody mounts the category ", mount->value,
                                     "; the mountSettings of player/Hero have to allow it"));
        for (const Node& child : node.children)
            Check(child, listens);
    }
    static void ForEachValue(const Node& node, const std::function<void(const std::string&)>& call)
    {
        for (std::string_view value : SplitList(node.value))
            if (!Trimmed(value).empty())
                call(Unquoted(Trimmed(value)));
        if (node.IsList())
            for (const Node& item : node.children)
                if (item.children.empty())
                    call(Unquoted(item.value));
    }

    std::map<std::string, Node> m_files;
    std::set<std::string> m_known;
    // Those of pieces of slope, and those that lists ask for.
    std::set<std::string> m_pieces;
    std::set<std::string> m_asked;
    std::set<std::string> m_mountable;
};

const ContentCheck s_check{[] { CategoryCheck().Run(); }};

} // namespace

} // namespace vantrel
