// Rows of the hut that no place lists yet.
#include "core/PrefabReference.h"
#include "engine/content/Content.h"
#include "engine/gui/Label.h"
#include "missions/EventCalendar.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "ui/core/GUIModel.h"
#include "ui/core/LocManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIElement_RankUpReward.h"
#include "ui/hub/MapRows.h"
#include "ui/hub/ObjectiveRows.h"
#include "ui/hub/ShopRows.h"

#include "tests/ui/PlayedGame.h"

using namespace vantrel;

namespace {

class HubRowsTest : public PlayedGame {
protected:
    HubRowsTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
    template <class T>
    static T& MakeRow(const char* address)
    {
        Object& title = GUIScreen::Get<GUIScreen_Title>()->GetObject();
        return *Instantiate(Content::Load<Object>(address), &title)->GetComponent<T>();
    }
};

} // namespace

TEST_F(HubRowsTest, AMissionInSmallShowsWhatCountsThere)
{
    auto& row = MakeRow<GUIElement_HubMissionThumbnail>("interface/rows/HubMissionThumbnail");
    auto shown = [&] {
        return std::array{row.starRef->GetObject().IsActive(), row.medalSprite->GetObject().IsActive(),
                          row.categorySprite->GetObject().IsActive()};
    };
    MissionManager& missions = *MissionManager::Instance();
    row.SetupLocation(*missions.mainMissions[1]);
    EXPECT_EQ(shown(), (std::array{true, false, false}));
    EXPECT_TRUE(row.newObject->IsActive());
    row.MarkViewed();
    EXPECT_FALSE(row.newObject->IsActive());
    EXPECT_FALSE(missions.mainMissions[1]->IsNew());

    missions.LoadEvents();
    ASSERT_TRUE(RunUntil([&] { return !missions.Events().empty(); }));
    const OnlineEvent& event = missions.Events().front();
    row.SetupEvent(event);
    EXPECT_EQ(shown(), (std::array{false, true, false}));
    EXPECT_EQ(row.EventId(), event.Id());
    EXPECT_EQ(row.medalSprite->GetColor(), row.unachievedMedalColour);

    row.SetupMultiplayer(*missions.multiplayerMissions[0]);
    EXPECT_EQ(shown(), (std::array{false, false, true}));
    EXPECT_EQ(row.EventId(), "");
    row.SetIsUnlocked(false);
    EXPECT_EQ(row.iconSprite->GetColor(), row.lockedIconSpriteColour);
    row.SetIsSelected(true);
    EXPECT_TRUE(row.selectedObject->IsActive());
}

TEST_F(HubRowsTest, NoNameIsMuchSmallerThanItsNeighbours)
{
    // How large the label sets its longest word, or the whole where there is one line only.
    auto share = [](Label& label, std::string name, bool hasLines) {
        if (hasLines)
            for (size_t blank; (blank = name.find(' ')) != name.npos;)
                name = blank > name.size() / 2 ? name.substr(0, blank) : name.substr(blank + 1);
        auto width = float(label.Width());
        label.SetOverflow(Label::Overflow::ResizeFreely);
        label.SetText(name);
        float wanted = label.PrintedSize().x;
        label.SetOverflow(Label::Overflow::ShrinkContent);
        label.SetWidth(int(width));
        return width / wanted;
    };
    Label& world = *MakeRow<GUIElement_HubItemProgress>("interface/rows/TitleItemProgress").nameLabel;
    Label& card = *MakeRow<GUIElement_ShopItem>("interface/rows/ShopItem").nameLabel;
    for (const char* language : {"English", "German"}) {
        LocManager::Instance()->SetLanguage(language);
        for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions)
            EXPECT_GT(share(world, Language::Translate(mission->displayName), false), 0.8f) << mission->Name();
        for (const ItemSet& set : ItemManager::Instance()->itemSets)
            for (const Ref<Item>& item : set.items)
                EXPECT_GT(share(card, Language::Translate(item->displayName), true), 0.65f) << item->Name();
    }
}

TEST_F(HubRowsTest, ACardTurnsOverOnce)
{
    auto& card = MakeRow<GUIElement_RankUpReward>("interface/rows/RankUpReward");
    card.Setup("Cook", "", ItemManager::Instance()->GetItem("CostumeCook")->model);
    card.BeginAppear();
    RunFrames(60);
    card.BeginFlip();
    RunFrames(int(card.flipDuration * 60 / 2) - 2);
    EXPECT_TRUE(card.backContainer->IsActive());
    RunFrames(5);
    EXPECT_FALSE(card.backContainer->IsActive());
    EXPECT_TRUE(card.frontContainer->IsActive());
    EXPECT_FALSE(card.IsFlipComplete());
    RunFrames(20);
    EXPECT_TRUE(card.IsFlipComplete());
    card.BeginFlip();
    RunFrames();
    EXPECT_TRUE(card.IsFlipComplete()) << "it stays as it lies";
}

TEST_F(HubRowsTest, HowManyStarsAMountWantsIsReadAsOneLine)
{
    auto& row = MakeRow<GUIElement_RankUpObjective>("interface/rows/RankUpObjective");
    // The first wants five stars, the others more than nine, which takes two digits.
    for (const Ref<MissionStartingMount>& mount : MissionManager::Instance()->mainMissions.front()->startingMounts) {
        row.Setup(*mount);
        float end = row.starCountLabel->GetTransform().Position().x + row.starCountLabel->PrintedSize().x;
        EXPECT_NEAR(row.starCountMissionLabel->GetTransform().Position().x - end, 20, 10) << mount->requiredStars;
    }
}

TEST_F(HubRowsTest, APresentGlowsOnlyOnceItIsWon)
{
    auto& row = MakeRow<GUIElement_RankUpObjective>("interface/rows/RankUpObjective");
    MissionStartingMount& mount = *MissionManager::Instance()->mainMissions.front()->startingMounts.back();
    auto seen = [&] {
        row.Setup(mount);
        return std::pair{row.rewardIconSprite->GetObject().IsActive(),
                         row.rewardIconBackgroundSprite->GetObject().IsActive()};
    };
    EXPECT_EQ(seen(), (std::pair{false, false}));
    mount.requiredStars = 0;
    EXPECT_EQ(seen(), (std::pair{true, true}));
}
