// Something to do on a ride, with stars for it. Templates stand on items and missions and answer the menus; for a run
// the mission makes living copies of the same name, which count and store what they have counted under it.
#pragma once

#include "missions/IObjective.h"
#include "save/Leaderboard.h"
#include "scoring/comments/CommentMessage.h"

namespace engine {
class PhysicsMaterial2D;
}

namespace vantrel {

class Actor;
class Item;
class Mission;
class Modifier;
class Player;
class PlayerSkierMountTrigger;

class Challenge : public Component, public IObjective {
    COMPONENT(Challenge, Component)
public:
    using Messages = std::vector<CommentMessage>;
    using Categories = std::vector<std::string>;

    struct BaseRequirements {
        RECORD(BaseRequirements)
        int rank = 0;
        // All of them equipped.
        std::vector<Ref<Item>> items;
        // One of them played; none means any.
        std::vector<Ref<Mission>> missions;
        // The player must have more stars of that mission than this; 0 asks for none.
        int missionStars = 0;
    };
    // For matches, whose missions read them. The challenge itself doesn't.
    struct MultiplayerRequirements {
        RECORD(MultiplayerRequirements)
        // Seconds.
        float startTime = 0;
        float activeDuration = 0;
        bool failOnComplete = false;
    };
    // Said once in a run, as long as the player has never done anything of what is asked.
    struct TipMessages {
        RECORD(TipMessages)
        Categories playerCategories;
        bool isBurning = false;
        int ghostCount = 0;
        Ref<PhysicsMaterial2D> lastContactMaterial;
        // Seconds into the run; 0 for never.
        float displayAfterTime = 0;
        Messages messages;
    };

    // A term.
    std::string description;
    std::string iconName;
    BaseRequirements baseRequirements;
    MultiplayerRequirements multiplayerRequirements;
    // Without any it is never new and always finalised.
    int rewardStars = 1;
    // Progress is told only when it beats the best.
    bool hideRepeatProgress = false;
    std::vector<Ref<Modifier>> modifiers;
    Messages completionMessages;
    TipMessages tipMessages;
    // Belongs to the mirrored slope.
    bool mirrorMode = false;

    Event<Challenge&> OnChallengeComplete;
    Event<Challenge&> OnChallengeIncrement;

    std::string IconName() const override { return iconName; }
    std::string Description() const override;
    int RewardStars() const override { return rewardStars; }
    Reward* GetReward() const override { return nullptr; }
    std::string UniqueId() const override { return Name(); }
    virtual int Score() const { return 0; }
    virtual LeaderboardUnits ScoreUnits() const { return LeaderboardUnits::Point; }
    bool IsNew() const;
    void SetIsNew(bool isNew);
    bool IsFinalised() const override;
    void SetIsFinalised(bool isFinalised) override;
    // Whether it can be played now.
    virtual bool HasBasicRequirements() const;

    // Shares of the target: of this run, and the best known.
    virtual float CompletionRatio() const = 0;
    virtual float BestCompletionRatio() const = 0;

    void Load();
    void Save();
    // Also called on templates, as when the player buys a star for them in the shop.
    virtual void Complete();
    // For matches: counts from nothing, whatever the player had reached before, and never lowers what is saved.
    void DeleteSaveGameState() { m_beginsAnew = true; }

protected:
    // The kind's own part of Complete, Load and Save. What is stored never falls.
    virtual void OnComplete() = 0;
    virtual void OnLoad() = 0;
    virtual void OnSave() = 0;
    int StoredValue() const;
    void StoreValue(int value);
    virtual int SavedValue() const;
    virtual void SaveValue(int value);
    // The translated term, with the target in it.
    std::string DescribeWith(int target) const;
    // Complains about a target below 1, as ratios divide by it.
    static std::string FaultOfTarget(const char* field, int target);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

    // An empty requirement accepts everything. Kinds that take only what is equal compare for themselves.
    static bool Accepts(const std::string& required, const std::string& category)
    {
        return required.empty() || category == required;
    }
    static bool Accepts(const Categories& required, const std::string& category);
    static bool CheckPlayerCategory(const Player& player, const std::string& requiredPlayerCategory);
    static bool CheckPlayerCategories(const Player& player, const Categories& requiredPlayerCategories);
    static bool CheckPlayerSubCategory(const Player& player, const std::string& requiredPlayerSubCategory);
    static bool CheckPlayerCategory(const PlayerSkierMountTrigger& mountTrigger,
                                    const std::string& requiredMountCategory);
    static bool CheckAttachmentCategory(const Player& player, const std::string& requiredAttachmentCategory);
    // Each of them has to ride along.
    static bool CheckAttachmentCategories(const Player& player, const Categories& requiredAttachmentCategories);
    // Whether both fit, or at least one of them.
    static bool CheckMountAndAttachment(const Player& player, const std::string& requiredPlayerCategory,
                                        const std::string& requiredAttachmentCategory, bool eitherIsEnough);
    static bool IsInCave(const Component& thing);
    // Whether the hero has ridden this many metres in this run. False without a run.
    static bool HasRidden(int distance);

private:
    bool IsTimeForTip() const;

    bool m_beginsAnew = false;
    // What was reached since DeleteSaveGameState.
    int m_newValue = 0;
    bool m_isAwaitingTip = false;
    double m_tipDisplayTime = 0;
};

} // namespace vantrel
