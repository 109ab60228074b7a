#include "scoring/comments/Comment.h"

#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "engine/system/Random.h"
#include "missions/Mission.h"
#include "scoring/RankManager.h"
#include "scoring/comments/CommentManager.h"

namespace vantrel {

FIELDS(CommentMessage, text, appleTvText, expression)
FIELDS(Comment::MessageChain, messages)
FIELDS(Comment, messageChains, minRunsForReplay, maxRunsForReplay, maxLevel)
FIELDS(CommentMessageBag, chains, delayUntilNextSpeak)

static void Say(const Comment::MessageChain& chain)
{
    for (const CommentMessage& message : chain.messages)
        CommentManager::ShowMessage(message);
}

bool Comment::CanActivate() const
{
    return Preferences::GetInt(Name()) <= 0 && (maxLevel < 0 || RankManager::Rank() <= maxLevel);
}

void Comment::ShowMessagesAndComplete()
{
    // The comment stays armed for another moment. In a pause or after the ride the commentator would stand before what
    // is written there.
    const Mission* mission = Mission::Instance().Get();
    if (CommentManager::IsShowingCommentator() || (mission && (mission->IsPaused() || mission->IsStopped())))
        return;
    if (!messageChains.empty())
        Say(Random::Pick(messageChains));
    Complete();
}

void Comment::Complete()
{
    Preferences::SetInt(Name(), IntRange{minRunsForReplay, maxRunsForReplay}.GetRandomValue());
    CommentManager::Instance()->OnComplete(*this);
}

void Comment::IncrementRuns() { Preferences::SetInt(Name(), Preferences::GetInt(Name()) - 1); }
void Comment::Reset() { Preferences::SetInt(Name(), 0); }

bool Comment::Accepts(const std::string& filter, const std::string& category)
{
    return filter.empty() || filter == category;
}

bool Comment::Accepts(const Categories& filter, const std::string& category)
{
    return filter.empty() || Contains(filter, category);
}

void Comment::SpeakByChance(float chance)
{
    if (Random::Value() <= chance)
        ShowMessagesAndComplete();
}

void CommentMessageBag::Speak()
{
    if (chains.empty()) {
        Log::Warning("No comment messages");
        return;
    }
    if (int countdown = Preferences::GetInt(Name()) - 1; countdown >= 1) {
        Preferences::SetInt(Name(), countdown);
        return;
    }
    int count = int(chains.size());
    int index = Random::Range(0, count);
    if (Preferences::HasKey(PreviousIndexKey()) && count >= 2)
        for (int tries = 0; tries < 10 && index == Preferences::GetInt(PreviousIndexKey()); tries++)
            index = Random::Range(0, count);
    Say(chains[size_t(index)]);
    Preferences::SetInt(PreviousIndexKey(), index);
    Preferences::SetInt(Name(), delayUntilNextSpeak.GetRandomValue());
}

} // namespace vantrel
