// Pages between runs that show what has just become of use. A set of them is shown once; that it was stands in the
// save game.
#pragma once

#include "core/Singleton.h"
#include "engine/content/Unused.h"
#include "scoring/comments/CommentMessage.h"

namespace vantrel {

class Challenge;
class GUIScreen;
class Item;
class Mission;

// Met as soon as one of these is; without any, never.
struct TutorialCondition {
    RECORD(TutorialCondition)
    bool alwaysShow = false;
    // For a platform that is not this one.
    Unused<bool> disableOnAppleTV;
    // On televisions it is then never met, whatever else is true.
    bool disableOnAndroidTV = false;
    // Below 1 they don't count.
    int minRank = -1;
    int minStarCount = -1;
    std::vector<Ref<Item>> equippedItems;
    // Boosters count as owned while there is one left.
    std::vector<Ref<Item>> ownedItems;
    std::vector<Ref<Item>> canBuyItems;
    std::vector<Ref<Challenge>> completedChallenges;
    // Met when the player has earned a starting mount of one of these with stars.
    std::vector<Ref<Mission>> missionStartingMounts;

    bool IsMet() const;
};

enum class TutorialButtonAction { NoButton, ShowWorldMap, ShowProfile, ShowShopBoosters, ShowPhotos };

class TutorialManager : public Singleton<TutorialManager> {
    COMPONENT(TutorialManager, Singleton<TutorialManager>)
public:
    struct Page {
        RECORD(Page)
        // The address of the template that is the picture.
        std::string textureName;
        // Terms. The second one is for televisions, where it is set.
        std::string description;
        std::string gamepadDescription;
        // For a platform that is not this one.
        Unused<std::string> appleTvDescription;
        TutorialButtonAction buttonAction = TutorialButtonAction::NoButton;
        std::string buttonText;
        // Said once the page has been seen for a moment.
        std::vector<CommentMessage> commentMessages;

        const std::string& Description() const;
    };
    struct PageSet {
        RECORD(PageSet)
        // Never changed: that it was seen is stored under it.
        std::string name;
        TutorialCondition condition;
        // When it is met, nobody needs the pages any more.
        TutorialCondition skipCondition;
        // The screen where the player finds what the pages are about. Nothing reads it.
        Unused<Ref<GUIScreen>> hubScreen;
        std::vector<Page> pages;
    };
    using PageSetList = std::vector<const PageSet*>;

    static constexpr const char* PageSetKeyPrefix = "Tutorial-";

    // In the order in which they are shown.
    std::vector<PageSet> pageSets;

    bool HasUnviewedPageSets() const;
    // Null for none of that name.
    const PageSet* GetPageSet(std::string_view pageSetName) const;
    bool ShouldShowPageSet(std::string_view pageSetName) const;
    static bool ShouldShowPageSet(const PageSet& pageSet);
    PageSetList GetPageSetsToShow() const;
    PageSetList GetViewedPageSets() const;
    // Those that became needless before they were seen count as seen.
    void UpdateSkippedPageSets();

    static std::string GetPageSetKey(const PageSet& pageSet) { return PageSetKeyPrefix + pageSet.name; }
    static bool HasPageSetBeenViewed(const PageSet& pageSet);
    static void MarkPageSetViewed(const PageSet& pageSet);
    void ResetViewedPageSets();

    std::string FindFault() const override;

protected:
    void OnCreated() override;

private:
    PageSetList FindPageSets(bool (*fits)(const PageSet&)) const;
};

} // namespace vantrel
