// Something that the commentator says once, when its moment comes, and then not again for a while. A template is armed
// by CommentManager as a living copy of the same name; the kinds listen for their moment.
#pragma once

#include "engine/system/Range.h"
#include "scoring/comments/CommentMessage.h"

namespace vantrel {

class Comment : public Component {
    COMPONENT(Comment, Component)
public:
    struct MessageChain {
        RECORD(MessageChain)
        // Said one after the other.
        std::vector<CommentMessage> messages;
    };
    // One of them is said.
    std::vector<MessageChain> messageChains;
    // Runs until it may be said again.
    int minRunsForReplay = 2;
    int maxRunsForReplay = 10;
    // The highest rank that hears it; negative for all.
    int maxLevel = 15;

    bool CanActivate() const;
    void ShowMessagesAndComplete();
    // Counts as said, also when the player has already done what he would have been told.
    void Complete();
    void IncrementRuns();
    void Reset();

protected:
    using Categories = std::vector<std::string>;

    // An empty filter accepts everything.
    static bool Accepts(const std::string& filter, const std::string& category);
    static bool Accepts(const Categories& filter, const std::string& category);
    // Otherwise it waits for the next moment that fits.
    void SpeakByChance(float chance);
};

// What screens say to pass the time.
class CommentMessageBag : public Component {
    COMPONENT(CommentMessageBag, Component)
public:
    using MessageChain = Comment::MessageChain;
    std::vector<MessageChain> chains;
    // How often Speak is called from one chain to the next.
    IntRange delayUntilNextSpeak;

    void Speak();
    std::string PreviousIndexKey() const { return Name() + "_previous"; }
};

} // namespace vantrel
