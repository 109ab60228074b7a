// Goals, comments and chatter remember under their names what has become of them, so nobody may share one.
#include "engine/content/Content.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/comments/Comment.h"

#include <cctype>
#include <map>

namespace vantrel {

static void CheckNames()
{
    std::map<std::string, std::string> addresses;
    for (const char* folder : {"challenges/", "scoring/"})
        for (const std::string& address : Content::Addresses(folder)) {
            auto* object = ThingAs<Object>(Content::LoadThing(address));
            if (!object || (!object->GetComponent<Challenge>() && !object->GetComponent<Comment>() &&
                            !object->GetComponent<CommentMessageBag>()))
                continue;
            // In the same place the game remembers things of its own, under names like "mission_run_count" and
            // "MusicDisabled".
            if (std::islower(static_cast<unsigned char>(object->Name()[0])) || object->Name().ends_with("Disabled"))
                Content::Complain(address + ": the game's own records have such names");
            auto [first, isNew] = addresses.emplace(object->Name(), address);
            if (!isNew)
                Content::Complain(
                    Concat(address, ": ", first->second, " has the same name, and so they share a record"));
        }
}

static const ContentCheck s_check{CheckNames};

} // namespace vantrel
