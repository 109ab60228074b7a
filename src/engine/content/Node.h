// The text format of content files, as a tree. content/README.md shows how it is written.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Node {
    // "rollSpeed", "Tumbleweed" (a component), "/Board" (an object below), or "-" for an item of a list.
    std::string key;
    // What stands behind the colon, quotes included.
    std::string value;
    std::vector<Node> children = {};
    int line = 0;
    // The file that the node was read from.
    std::shared_ptr<const std::string> file = nullptr;
    // The template in which the node was written, as a number: a "/" in its paths means the root of that one, also
    // after others were started from it.
    int scope = 0;
    // The scopes whose root this object is.
    std::vector<int> begins = {};

    bool IsList() const { return !children.empty() && children[0].key == "-"; }
    const Node* Find(std::string_view key) const;
    // "props/Rock.object:12"
    std::string Where() const;
};

struct ContentError : std::exception {
    explicit ContentError(std::string message) : message(std::move(message)) {}
    const char* what() const noexcept override { return message.c_str(); }
    std::string message;
};

// Throws ContentError with file and line.
Node ParseNode(std::string_view text, const std::string& file);

// `over` on top of `base`: values replace values, children with the same key are merged, lists are replaced whole, and
// "!Key" takes away what the base has. With items by name, those of the same name are merged and the others stay.
enum class Lists { Whole, ByName };
Node Merge(Node base, const Node& over, Lists lists = Lists::Whole);

// Without quotes and escapes.
std::string Unquoted(std::string_view value);
// At the commas that stand outside quotes.
std::vector<std::string_view> SplitList(std::string_view value);

} // namespace engine
