// Icons are known by their names alone, and one that isn't there is simply not drawn: nobody would tell.
#include "core/Common.h"
#include "engine/content/Content.h"
#include "engine/content/Node.h"
#include "engine/gui/Pictures.h"
#include "engine/system/Text.h"

namespace vantrel {

// A value such as "IconMira". With a space in it, it is a line of a clip that moves a part called Icon: "- Icon scale 1
// 1 1".
static bool IsIcon(std::string_view value) { return value.starts_with("Icon") && value.find(' ') == value.npos; }

static void CheckIcon(const Node& node)
{
    std::string name = Unquoted(node.value);
    if (!name.empty() && !Atlas::Main()->Find(name))
        Content::Complain(Concat(node.Where(), ": there is no icon ", name));
}

static void CheckIcons(const Node& node)
{
    for (const Node& child : node.children) {
        // Fields such as "iconName" and "normalSpriteName". Only a Sprite's own "sprite" names a picture; elsewhere it
        // is a widget.
        if (child.key.ends_with("conName") || child.key.ends_with("priteName") || IsIcon(child.value) ||
            (child.key == "sprite" && node.key == Sprite::StaticType().Name()))
            CheckIcon(child);
        CheckIcons(child);
    }
}

static const ContentCheck s_check{[] {
    if (!Atlas::Main())
        return;
    for (const std::string& address : Content::Addresses())
        if (address.find('.') == std::string::npos && address.find('/') != std::string::npos)
            CheckIcons(ParseNode(*Content::ReadFile(address), address));
}};

} // namespace vantrel
