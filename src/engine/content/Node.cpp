#include "engine/content/Node.h"

#include "engine/content/Content.h"
#include "engine/system/Lists.h"
#include "engine/system/Text.h"

#include <algorithm>

namespace engine {

const Node* Node::Find(std::string_view wanted) const
{
    auto found = std::find_if(children.begin(), children.end(), [&](const Node& child) { return child.key == wanted; });
    return found == children.end() ? nullptr : &*found;
}

std::string Node::Where() const { return Concat(file ? *file : "", ":", line); }

namespace {

// What stands before a comment: two slashes at the start or behind a blank, outside quotes.
std::string_view WithoutComment(std::string_view line)
{
    bool quoted = false;
    for (size_t i = 0; i < line.size(); i++) {
        if (line[i] == '\\' && quoted)
            i++;
        else if (line[i] == '"')
            quoted = !quoted;
        else if (!quoted && line.substr(i).starts_with("//") && (i == 0 || line[i - 1] == ' '))
            return line.substr(0, i);
    }
    return line;
}

class Parser {
public:
    Parser(std::string_view text, const std::string& file)
        : m_file(std::make_shared<const std::string>(file)), m_lines(Split(text, '\n'))
    {}

    Node Parse()
    {
        Node root = Make("", "", 0);
        root.line = 1;
        m_open.push_back({-1, &root});
        for (std::string_view line : m_lines) {
            m_number++;
            line = WithoutComment(line);
            std::string_view text = Trimmed(line);
            if (text.empty())
                continue;
            size_t indent = line.find_first_not_of(' ');
            if (line[indent] == '\t')
                Fail("indent with blanks, not with tabs");
            Add(int(indent), text);
        }
        return root;
    }

private:
    struct Level {
        int indent;
        Node* node;
    };

    [[noreturn]] void Fail(std::string_view what) { throw ContentError(Concat(*m_file, ":", m_number, ": ", what)); }

    Node Make(std::string_view key, std::string_view value, int line)
    {
        return {std::string(key), std::string(value), {}, line, m_file};
    }

    void Add(int indent, std::string_view text)
    {
        while (m_open.back().indent >= indent)
            m_open.pop_back();
        Node& parent = *m_open.back().node;
        if (!parent.children.empty() && parent.children[0].key == "-" && text[0] != '-')
            Fail("expected \"- \", like the items before");

        if (text == "-" || text.starts_with("- ")) {
            Open(indent, parent, Make("-", "", m_number));
            text = Trimmed(text.substr(1));
            if (text.empty())
                return;
            // "- chance: 3" begins a record, "- props/Rock" is a plain value.
            if (ColonBehindKey(text) == text.npos) {
                m_open.back().node->value = text;
                return;
            }
            Add(indent + 2, text);
            return;
        }
        size_t colon = ColonBehindKey(text);
        if (colon == text.npos)
            Open(indent, parent, Make(text, "", m_number));
        else
            Open(indent, parent, Make(text.substr(0, colon), Trimmed(text.substr(colon + 1)), m_number));
    }

    void Open(int indent, Node& parent, Node node)
    {
        parent.children.push_back(std::move(node));
        m_open.push_back({indent, &parent.children.back()});
    }

    static size_t ColonBehindKey(std::string_view text)
    {
        size_t colon = text.find(':');
        if (colon == text.npos || (colon + 1 < text.size() && text[colon + 1] != ' ') || text[0] == '"')
            return text.npos;
        return colon;
    }

    std::shared_ptr<const std::string> m_file;
    std::vector<std::string_view> m_lines;
    std::vector<Level> m_open;
    int m_number = 0;
};

} // namespace

Node ParseNode(std::string_view text, const std::string& file) { return Parser(text, file).Parse(); }

static bool HasNamedItems(const Node& list)
{
    return list.IsList() &&
           std::all_of(list.children.begin(), list.children.end(), [](const Node& item) { return item.Find("name"); });
}

static Node MergeByName(Node base, const Node& over)
{
    for (const Node& item : over.children) {
        auto same = std::find_if(base.children.begin(), base.children.end(), [&](const Node& other) {
            return Unquoted(other.Find("name")->value) == Unquoted(item.Find("name")->value);
        });
        if (same != base.children.end())
            *same = Merge(std::move(*same), item, Lists::ByName);
        else
            base.children.push_back(item);
    }
    return base;
}

Node Merge(Node base, const Node& over, Lists lists)
{
    if (lists == Lists::ByName && HasNamedItems(base) && HasNamedItems(over))
        return MergeByName(std::move(base), over);
    base.key = over.key;
    base.begins.insert(base.begins.end(), over.begins.begin(), over.begins.end());
    if (!over.value.empty() || over.IsList()) {
        // What stood below the old value belonged to that.
        if (over.value != base.value && !base.IsList())
            base.children.clear();
        base.value = over.value;
        // The message about a wrong value should lead to where it was written.
        base.line = over.line;
        base.file = over.file;
        base.scope = over.scope;
    }
    if (over.IsList() || base.IsList()) {
        if (!over.children.empty() || !over.value.empty())
            base.children = over.children;
        return base;
    }
    for (const Node& child : over.children)
        if (child.key.starts_with('!')) {
            std::string name = child.key.substr(1);
            // The line stays when nothing here has that name: `base` may be laid over another template that has.
            if (std::erase_if(base.children, [&](const Node& other) { return other.key == name; }) == 0)
                base.children.push_back(child);
            if (!child.children.empty())
                Content::Complain(Concat(child.children[0].Where(), ": ", child.key,
                                         ": nothing can be below it; is this line indented too far?"));
        }
    std::vector<size_t> used;
    for (const Node& child : over.children) {
        if (child.key.starts_with('!'))
            continue;
        // The second "Rotator" meets the second one of the base.
        size_t at = 0;
        while (at < base.children.size() && (base.children[at].key != child.key || Contains(used, at)))
            at++;
        used.push_back(at);
        if (at < base.children.size())
            base.children[at] = Merge(std::move(base.children[at]), child, lists);
        else
            base.children.push_back(child);
    }
    // A message about a component as a whole leads to where it was last changed.
    if (!over.children.empty()) {
        base.line = over.line;
        base.file = over.file;
    }
    return base;
}

std::string Unquoted(std::string_view value)
{
    if (value.size() < 2 || value.front() != '"' || value.back() != '"')
        return std::string(value);
    value = value.substr(1, value.size() - 2);
    std::string text;
    for (size_t i = 0; i < value.size(); i++)
        if (value[i] == '\\' && i + 1 < value.size())
            text += value[++i] == 'n' ? '\n' : value[i] == 't' ? '\t' : value[i];
        else
            text += value[i];
    return text;
}

std::vector<std::string_view> SplitList(std::string_view value)
{
    std::vector<std::string_view> items;
    bool quoted = false;
    size_t start = 0;
    for (size_t i = 0; i < value.size(); i++) {
        if (value[i] == '\\' && quoted)
            i++;
        else if (value[i] == '"')
            quoted = !quoted;
        else if (value[i] == ',' && !quoted) {
            items.push_back(Trimmed(value.substr(start, i - start)));
            start = i + 1;
        }
    }
    if (std::string_view last = Trimmed(value.substr(start)); !last.empty() || !items.empty())
        items.push_back(last);
    return items;
}

} // namespace engine
