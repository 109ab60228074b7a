#include "engine/content/Loader.h"

#include "engine/content/Background.h"
#include "engine/system/Files.h"
#include "engine/system/Lists.h"
#include "engine/system/PerGame.h"

namespace engine {

namespace {

struct Loaded {
    std::map<std::string, Ref<Thing>> byPath;
    bool isFilling = false;
};

PerGame<Loaded> s_loaded;

std::shared_ptr<const Node> NodeOf(const std::string& path)
{
    Prepared prepared = Background::Take(path);
    if (!prepared.node)
        throw ContentError(prepared.error);
    return prepared.node;
}

void SetScope(Node& node, int scope)
{
    node.scope = scope;
    for (Node& child : node.children)
        SetScope(child, scope);
}

} // namespace

Thing* Loader::Load(const std::string& path)
{
    auto [known, isNew] = s_loaded->byPath.try_emplace(path);
    if (!isNew)
        return known->second;
    try {
        return LoadFile(path);
    } catch (const std::exception& error) {
        Content::Complain(error.what());
        return nullptr;
    }
}

// "/Content/Label" is short for "/Label" below "/Content".
static Node Unfolded(Node node)
{
    size_t slash = node.key.starts_with('/') ? node.key.find('/', 1) : std::string::npos;
    if (slash == std::string::npos)
        return node;
    Node outer{node.key.substr(0, slash), "", {}, node.line, node.file, node.scope};
    node.key.erase(0, slash);
    outer.children.push_back(Unfolded(std::move(node)));
    return outer;
}

// "/Content/Icon" and "/Content/Label" are two lines about one "/Content".
static void UnfoldObjects(Node& node)
{
    std::vector<Node> children;
    for (Node& child : node.children) {
        bool isFolded = child.key.starts_with('/') && child.key.find('/', 1) != std::string::npos;
        Node unfolded = Unfolded(std::move(child));
        auto same = std::find_if(children.rbegin(), children.rend(),
                                 [&](const Node& other) { return other.key == unfolded.key; });
        if (isFolded && same != children.rend())
            *same = Merge(std::move(*same), unfolded);
        else
            children.push_back(std::move(unfolded));
    }
    node.children = std::move(children);
}

// The node with everything merged in that it and the objects below it are started from.
Node Loader::Expand(Node node, int& scopes, std::vector<std::string>& startedFrom)
{
    UnfoldObjects(node);
    for (Node& child : node.children)
        if (child.key.starts_with('/'))
            child = Expand(std::move(child), scopes, startedFrom);

    const Node* found = node.Find("from");
    if (!found)
        return node;
    Node from = *found;
    if (std::erase_if(node.children, [](const Node& child) { return child.key == "from"; }) > 1)
        Content::Complain(Concat(from.Where(), ": from: appears twice; name several templates with commas"));
    if (!from.children.empty())
        Content::Complain(
            Concat(from.children[0].Where(), ": from: nothing can be below it; is this line indented too far?"));
    // Each template is laid over those before it.
    Lists lists = from.file->ends_with(".asset") ? Lists::ByName : Lists::Whole;
    Node base;
    bool isFirst = true;
    for (std::string_view address : SplitList(from.value)) {
        const std::string* path = ContentIndex::Get().FindPath(Unquoted(address));
        if (!path)
            throw ContentError(Concat(from.Where(), ": from: there is nothing at \"", address, "\""));
        if (Contains(startedFrom, *path))
            throw ContentError(Concat(from.Where(), ": from: ", address, " is itself started from this one"));
        startedFrom.push_back(*path);
        Node next = *NodeOf(*path);
        int scope = ++scopes;
        SetScope(next, scope);
        next.begins = {scope};
        next = Expand(std::move(next), scopes, startedFrom);
        startedFrom.pop_back();
        base = isFirst ? std::move(next) : Merge(std::move(base), next, lists);
        isFirst = false;
    }
    return Merge(std::move(base), node, lists);
}

// Complains about each "!Key" for which no template had a Key, and drops it.
static void NameUntaken(Node& node)
{
    for (Node& child : node.children)
        if (child.key.starts_with('!'))
            Content::Complain(Concat(child.Where(), ": there is no ", child.key.substr(1), " to take away"));
        else
            NameUntaken(child);
    std::erase_if(node.children, [](const Node& child) { return child.key.starts_with('!'); });
}

static void CollectBases(const Node& node, std::set<std::string>& bases)
{
    for (const Node& child : node.children)
        if (child.key.starts_with('/'))
            CollectBases(child, bases);
        else if (child.key == "from")
            for (std::string_view address : SplitList(child.value))
                if (const std::string* path = ContentIndex::Get().FindPath(Unquoted(address)))
                    bases.insert(*path);
}

std::set<std::string> Loader::FindBases()
{
    std::set<std::string> bases;
    for (const auto& [address, path] : ContentIndex::Get().Paths())
        if (path.ends_with(".object") || path.ends_with(".asset"))
            if (Prepared prepared = Background::Take(path); prepared.node)
                CollectBases(*prepared.node, bases);
    return bases;
}

Thing* Loader::LoadFile(const std::string& path)
{
    bool isTemplate = path.ends_with(".object");
    if (!isTemplate && !path.ends_with(".asset"))
        return LoadDecoded(path);
    // An Unfilled must not move, as its parts point into its node: so they wait in a deque.
    Unfilled& unfilled = Waiting().emplace_back(ReadWhole(path));
    Thing& thing = isTemplate ? MakeTemplate(path, unfilled) : MakeAsset(path, unfilled);
    FillWaiting();
    return &thing;
}

// Pictures, sounds, shapes: what no text describes.
Thing* Loader::LoadDecoded(const std::string& path)
{
    Prepared prepared = Background::Take(path);
    if (!prepared.decoded)
        throw ContentError(prepared.error);
    Asset* asset = Background::Make(path, prepared.decoded);
    Content::Keep(*asset, path);
    s_loaded->byPath[path] = asset;
    return asset;
}

// The text of the file, with everything merged in that it is started from.
Loader::Unfilled Loader::ReadWhole(const std::string& path)
{
    int scopes = 0;
    std::vector<std::string> startedFrom{path};
    Unfilled unfilled;
    unfilled.node = *NodeOf(path);
    unfilled.node.begins = {0};
    unfilled.node = Expand(std::move(unfilled.node), scopes, startedFrom);
    NameUntaken(unfilled.node);
    unfilled.context.scopeRoots.resize(size_t(scopes) + 1);
    return unfilled;
}

Thing& Loader::MakeTemplate(const std::string& path, Unfilled& unfilled)
{
    Object& root = Content::MakeTemplate(path);
    s_loaded->byPath[path] = &root;
    BuildObject(root, unfilled.node, unfilled);
    return root;
}

Thing& Loader::MakeAsset(const std::string& path, Unfilled& unfilled)
{
    if (unfilled.node.children.size() != 1)
        throw ContentError(Concat(path, ":1: expected one line that names a class of assets, and its fields below"));
    const Node& fields = unfilled.node.children[0];
    const Type* type = Type::Find(fields.key);
    if (!type || !type->IsA(Asset::StaticType()) || type->IsAbstract())
        throw ContentError(Concat(fields.Where(), ": there is no class of assets called \"", fields.key, "\""));
    Asset& asset = Content::MakeAsset(*type);
    Content::Keep(asset, path);
    s_loaded->byPath[path] = &asset;
    unfilled.parts.push_back({&asset, &fields, type->Name(), nullptr});
    return asset;
}

std::deque<Loader::Unfilled>& Loader::Waiting()
{
    static std::deque<Unfilled> waiting;
    return waiting;
}

// To read fields loads further files. They wait here until it is their turn: templates may refer to each other in
// circles.
void Loader::FillWaiting()
{
    if (s_loaded->isFilling)
        return;
    s_loaded->isFilling = true;
    while (!Waiting().empty()) {
        Fill(Waiting().front());
        Waiting().pop_front();
    }
    s_loaded->isFilling = false;
}

void Loader::BuildObject(Object& object, const Node& node, Unfilled& unfilled)
{
    unfilled.context.place = object.Path();
    unfilled.context.object = &object;
    for (int scope : node.begins)
        unfilled.context.scopeRoots[size_t(scope)] = &object;
    for (const Node& child : node.children) {
        if (child.key.starts_with('/')) {
            continue;
        } else if (const Type* type = Type::Find(child.key); type && type->IsA(Component::StaticType())) {
            if (type->IsAbstract()) {
                unfilled.context.Complain(child, Concat(child.key, " is only a base for others"));
                continue;
            }
            Component& component = object.AddComponent(*type);
            if (const Node* enabled = child.Find("enabled"); enabled && !type->FindField("enabled")) {
                bool value = true;
                FieldReader reader(*enabled, enabled->value, unfilled.context, "enabled");
                if (!FieldReader::Read(value, reader))
                    unfilled.context.Complain(*enabled, "enabled: expected true or false");
                component.SetEnabled(value);
            }
            unfilled.parts.push_back({&component, &child, Concat(object.Path(), " ", child.key), &object});
        } else {
            if (node.Find(child.key) != &child)
                unfilled.context.Complain(child, Concat(child.key, ": appears twice"));
            ReadSetting(object, child, unfilled);
        }
    }
    // After the settings: what is below an object is in its layer unless it says otherwise.
    for (const Node& child : node.children)
        if (child.key.starts_with('/'))
            BuildObject(Object::Create(std::string_view(child.key).substr(1), &object), child, unfilled);
}

void Loader::ReadSetting(Object& object, const Node& node, Unfilled& unfilled)
{
    FieldReader reader(node, node.value, unfilled.context, node.key);
    Transform& transform = object.GetTransform();
    const char* expected = nullptr;
    if (node.key == "position" || node.key == "rotation" || node.key == "scale") {
        Vec3 value;
        float single;
        if (node.key == "scale" && FieldReader::Read(single, reader))
            transform.SetScale(single);
        else if (!FieldReader::Read(value, reader))
            expected = "three numbers";
        else if (node.key == "position")
            transform.SetPosition(value);
        else if (node.key == "rotation")
            transform.SetEulerAngles(value);
        else
            transform.SetScale(value);
    } else if (node.key == "tag") {
        object.SetTag(Unquoted(node.value));
    } else if (node.key == "layer") {
        if (auto layer = Layers::Find(node.value))
            object.SetLayer(*layer);
        else
            expected = "a name from content/layers";
    } else if (node.key == "active" || node.key == "static") {
        bool value;
        if (!FieldReader::Read(value, reader))
            expected = "true or false";
        else if (node.key == "active")
            object.SetActive(value);
        else
            object.SetStatic(value);
    } else {
        unfilled.context.Complain(node, Concat("there is no class of components called \"", node.key, "\""));
        return;
    }
    if (expected)
        unfilled.context.Complain(node, Concat(node.key, ": expected ", expected, ", found \"", node.value, "\""));
    else if (!node.children.empty())
        unfilled.context.Complain(node.children[0],
                                  Concat(node.key, ": nothing can be below it; is this line indented too far?"));
}

void Loader::Fill(Unfilled& unfilled)
{
    for (const auto& [thing, node, place, object] : unfilled.parts) {
        unfilled.context.place = place;
        unfilled.context.object = object;
        if (auto* component = dynamic_cast<Component*>(thing))
            ReadThing(*component, *node, unfilled.context);
        else
            ReadThing(static_cast<Asset&>(*thing), *node, unfilled.context);
    }
}

} // namespace engine
