// Comments and chatter remember under their names when they have spoken, so no two may share one.
#include "engine/content/Content.h"
#include "scoring/comments/Comment.h"

#include <map>

namespace vantrel {

static void CheckNames()
{
    std::map<std::string, std::string> addresses;
    for (const std::string& address : Content::Addresses("scoring/")) {
        auto* object = ThingAs<Object>(Content::LoadThing(address));
        if (!object || (!object->GetComponent<Comment>() && !object->GetComponent<CommentMessageBag>()))
            continue;
        auto [first, isNew] = addresses.emplace(object->Name(), address);
        if (!isNew)
            Content::Complain(Concat(address, ": ", first->second, " has the same name, and so they share a record"));
    }
}

static const ContentCheck s_check{CheckNames};

} // namespace vantrel
