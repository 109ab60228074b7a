// What a player can own, unlock or choose: missions, mounts, costumes, boosters. What he has done with it stands in the
// save game under the object's name, so that a template and its living copy share one record.
#pragma once

#include "core/Common.h"
#include "engine/content/Unused.h"
#include "engine/object/Asset.h"

namespace vantrel {

class Bundle;
class Challenge;
class Comment;
class GUIModel;
class IObjective;
class Item_Collection;

class Item : public Component {
    COMPONENT(Item, Component)
public:
    enum class TargetBuild { Any, Paid, Free };
    struct Discount {
        RECORD(Discount)
        // The price on sale, in coins. 0 for what never is.
        int cost = 0;
        // The flag of a season or a sale that has to be on.
        std::string onlineFlag;
    };
    struct Requirements {
        RECORD(Requirements)
        int rank = 0;
        // An item that has to be unlocked first.
        Ref<Item> item;
        TargetBuild targetBuild = TargetBuild::Any;
    };

    // Coins. 0 for what isn't sold.
    int cost = 0;
    // Collections that contain this item. Each of them has to list it, too.
    std::vector<Ref<Item_Collection>> collections;
    bool hidden = false;
    // Without this the player has the item from the start.
    bool mustBeOwned = false;
    // From here to negativeStatLines all are terms but the icon and the model.
    std::string categoryDisplayName;
    std::string subcategoryDisplayName;
    std::string displayName;
    std::string iconName;
    Ref<GUIModel> model;
    std::string description;
    std::string flavourText;
    std::string unlockText;
    std::vector<std::string> statLines;
    std::vector<std::string> negativeStatLines;
    // How often presents hold it, compared with others.
    float giftChance = 1;
    Discount discount;
    Requirements requirements;
    std::vector<Ref<Challenge>> challenges;
    std::vector<Ref<Comment>> comments;
    Unused<std::vector<std::string>> challengeFlags;
    // Loaded to show the item in menus.
    std::vector<Ref<Bundle>> previewBundles;
    // Loaded as long as a copy of the item lives.
    std::vector<Ref<Bundle>> bundles;

    virtual std::string Description() const;
    virtual bool IsAvailable() const { return !hidden && requirements.targetBuild != TargetBuild::Paid; }
    virtual bool AllowRestoreTransactions() const { return false; }
    virtual bool Unlocked() const;
    virtual bool Purchasable() const { return !Unlocked(); }
    virtual bool IsGiftable() const { return IsAvailable() && giftChance > 0 && CurrentCost() > 0; }
    virtual bool IsCached() const { return true; }
    virtual int MaxStars() const;
    virtual int CurrentStars() const;
    virtual int PendingStars() const;
    // Adds what is reached but hasn't been shown to the player yet.
    virtual void GetAllUnfinalisedObjectives(std::vector<IObjective*>& objectives) const;
    virtual bool ShouldBeDiscounted() const;
    // Called each time the items are read from the save game.
    virtual void Init() {}
    virtual void OnCurrentCostRefreshed() {}
    virtual void LoadAssets();
    virtual void UnloadAssets();
    // Called once, right after the instance was made from its template.
    virtual void OnInstantiated() {}

    int CurrentCost() const { return m_currentCost; }
    bool IsDiscounted() const { return m_isDiscounted; }
    void RefreshCurrentCost();
    // Whether the player hasn't looked at it yet, or not since it got further challenges.
    bool IsNew() const;
    void SetIsNew(bool isNew);
    bool HasBeenUsed() const;
    void SetHasBeenUsed(bool hasBeenUsed);
    // How many the player owns.
    int Count() const;

private:
    int m_currentCost = 0;
    bool m_isDiscounted = false;
};

} // namespace vantrel
