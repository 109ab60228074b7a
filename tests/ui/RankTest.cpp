// What a player has earned: goals become stars, full rows another rank, and boxes show what is his by then.
#include "core/BundleManager.h"
#include "core/GUIUtils.h"
#include "engine/content/Content.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Panel.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/system/Files.h"
#include "missions/GiftManager.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "missions/Products.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "save/ProgressRecords.h"
#include "save/SaveGame.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "ui/core/GUIModel.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIElement_CommonStar.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/missions/Mission_Singleplayer.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameCredits.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/RunScreens.h"

#include "tests/ui/PlayedGame.h"

using namespace vantrel;

namespace {

class RankTest : public PlayedGame {
protected:
    RankTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        Controls::SetScheme(ControlScheme::Controller);
    }

    // All three medals of the first world.
    static void WinMedals()
    {
        SaveGameManager::AddLeaderboardEntry(
            Mission::Instance()->MissionId(),
            SaveGameManager::GenerateLeaderboardEntry("", "Torvik", 9000000, Difficulty::Easy, ""));
    }
    // Opens what comes, by keys alone, until the way on is there. Gives the number of boxes.
    static int WatchToTheEnd(const std::function<void()>& everyFrame = {})
    {
        auto* screen = GUIScreen::Get<GUIScreen_Rank>();
        auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
        int boxes = 0;
        for (int frame = 0; frame < 120 * 60 && !screen->homeButtonTransition->IsShown(); frame++) {
            RunFrames();
            if (everyFrame)
                everyFrame();
            bool isBox = Interface::Selected() == &gifts->giftButton->GetObject();
            if (isBox || Interface::Selected() == &gifts->continueButton->GetObject()) {
                boxes += isBox;
                // Space, with which he jumps, opens them as well, however long he presses.
                Press(boxes % 2 ? Key::Space : Key::Return, isBox ? 45 : 2);
            }
        }
        EXPECT_TRUE(screen->homeButtonTransition->IsShown());
        return boxes;
    }
};

} // namespace

// Whenever the game is killed, what stands in the file is whole: goals with the ranks and presents that they bring.
TEST_F(RankTest, AGoalIsSavedWithAllThatItBrings)
{
    std::string world = Mission::Instance()->MissionId();
    std::string path = Files::InData("saves/default"), last;
    WinMedals();
    ASSERT_FALSE(GUIScreen_Rank::CanSkipScreen());
    GUIScreen_Rank::Show();
    std::string seen;
    int boxes = WatchToTheEnd([&] {
        std::string bytes = Files::Read(path).value_or("");
        if (bytes == std::exchange(last, bytes))
            return;
        SaveGame saved;
        ASSERT_TRUE(saved.Load(path));
        int stars = 0;
        for (const char* medal : {"Medal_Bronze", "Medal_Silver", "Medal_Gold"})
            stars += saved.GetMedalIsFinalised(world, medal);
        seen += Concat(stars);
        // The second rank takes one star, the third one two more.
        EXPECT_EQ(saved.GetItem("BoosterRockets").Count, stars > 0);
        EXPECT_EQ(saved.GetItem("CostumeCook").Count, stars == 3);
    });
    EXPECT_EQ(boxes, 3);
    EXPECT_NE(seen.find("123"), std::string::npos) << seen;
    EXPECT_EQ(RankManager::Rank(), 3);
    EXPECT_TRUE(GUIScreen_Rank::CanSkipScreen());
    // There is nothing to go back to: Escape shows what leads on.
    auto* screen = GUIScreen::Get<GUIScreen_Rank>();
    Press(Key::Escape);
    EXPECT_EQ(Interface::Selected(), &screen->homeButton->GetObject());
    EXPECT_TRUE(screen->IsOpen());
    // No ride waits, so the large button leads to the title.
    EXPECT_TRUE(screen->continueButtonTransition->IsShowing());
    Interface::Select(&screen->continueButton->GetObject());
    Press(Key::Return);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
}

// The golden goat used to come with the thirtieth rank.
TEST_F(RankTest, WhatARankNoLongerBringsWaitsForAPlayerWhoHasWonIt)
{
    RankManager& ranks = *RankManager::Instance();
    ChallengeManager& challenges = *ChallengeManager::Instance();
    auto hasGoat = [&] {
        std::vector<PendingReward> boxes = ranks.UnopenedRewards();
        return std::any_of(boxes.begin(), boxes.end(), [](const PendingReward& pending) {
            return pending.reward->AnalyticsDescription() == "CostumeGoldenGoat";
        });
    };
    for (const Ref<Mission>& world : MissionManager::Instance()->mainMissions)
        for (const Ref<Challenge>& goal : world->challenges)
            if (challenges.CountStars(); challenges.TotalCurrentStars() < 110)
                goal->SetIsFinalised(true);
    ranks.Load();
    ranks.GiveReachedRewards();
    ASSERT_EQ(ranks.CurrentRank(), 30);
    EXPECT_GT(ItemManager::Instance()->GetItem("CostumeRobot")->Count(), 0);
    EXPECT_FALSE(hasGoat());
    challenges.Give(*ranks.GetRewardsForRank(30)[0], RankManager::RewardId(30, 1));
    EXPECT_TRUE(hasGoat());
}

TEST_F(RankTest, TheResultLeadsOverTheRankToTheNextRide)
{
    auto isRiding = [] { return IsOn<GUIScreen_Game>() && Player::Instance(); };
    SaveGameManager::AddTokens(2, "purse");
    for (int cost : {0, 1}) {
        Mission::Instance()->tokensToPlay = cost;
        Mission::Instance()->Begin();
        ASSERT_TRUE(RunUntil(isRiding));
        WinMedals();
        Mission::Instance()->Finish();
        auto* result = GUIScreen::Get<GUIScreen_GameOver>();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
        ASSERT_TRUE(RunUntil([&] {
            return result->HeedsKeys() &&
                   (result->nextButtonTransition->IsShown() || result->submitButton->IsFocused());
        }));
        if (!result->nextButtonTransition->IsShown())
            Press(Key::Return);
        ASSERT_TRUE(RunUntil([&] { return result->nextButtonTransition->IsShown(); }));
        EXPECT_FALSE(result->restartButtonTransition->IsShowing());
        Press(Key::Space);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Rank>));
        WatchToTheEnd();
        RunFrames(60);
        Press(Key::Return);
        EXPECT_TRUE(RunUntil(isRiding));
        // To ride on from the ranks costs as much as from the result.
        EXPECT_EQ(SaveGameManager::Tokens(), 2 - cost);
        Mission::Instance()->Abort();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        SaveGameManager::ResetProgress();
    }
}

TEST_F(RankTest, GoingHomeShowsHisStarsWithTheTitlesMusic)
{
    Mission::Instance()->Begin();
    ASSERT_TRUE(RunUntil([] { return IsOn<GUIScreen_Game>() && Player::Instance(); }));
    WinMedals();
    Mission::Instance()->Finish();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
    RunScreens::GoHome();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Rank>));
    RunFrames(60);
    const MusicLayer& music = *SoundManager::Instance()->GetCurrentMusicLayer();
    EXPECT_TRUE(music.IsFadingInOrPlaying());
    EXPECT_EQ(music.GetClip(), GUIScreen::Get<GUIScreen_Title>()->music->clip.Get());
}

TEST_F(RankTest, GivingUpARideStillShowsWhatItBrought)
{
    Mission::Instance()->Begin();
    ASSERT_TRUE(RunUntil([] { return IsOn<GUIScreen_Game>() && Player::Instance(); }));
    WinMedals();
    // He gives up in the pause, where time stands still.
    Mission::Instance()->Pause();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    Mission::Instance()->Abort();
    EXPECT_EQ(WatchToTheEnd(), 3);
    GUIScreen_Rank& screen = *GUIScreen::Get<GUIScreen_Rank>();
    RunFrames(60);
    EXPECT_EQ(Interface::Selected(), &screen.homeButton->GetObject()) << "keys go on home";
    screen.homeButton->OnPress(true);
    screen.homeButton->OnPress(false);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
}

// He has seen the medal ticked off on the way already.
TEST_F(RankTest, GivingUpKeepsTheMedalThatHeHasPassed)
{
    auto ride = [](int score) {
        Mission::Instance()->Begin();
        ASSERT_TRUE(RunUntil([] { return IsOn<GUIScreen_Game>() && Player::Instance(); }));
        Mission::Instance()->As<Mission_Singleplayer>()->AddScore(score, false);
    };
    MissionMedal& bronze = *Mission::Instance()->medals[0];
    auto board = SaveGameManager::GetLeaderboard(Mission::Instance()->MissionId());
    ride(bronze.score / 2);
    Mission::Instance()->Abort();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    EXPECT_EQ(board->EntryCount(), 0);
    ride(bronze.score + 10);
    // He closes the window, or only goes home: the ride counts once.
    App::Quitting.Raise();
    EXPECT_EQ(board->EntryCount(), 1);
    Mission::Instance()->Abort();
    EXPECT_EQ(WatchToTheEnd(), 2);
    EXPECT_TRUE(bronze.IsFinalised());
    EXPECT_EQ(board->EntryCount(), 1);
}

TEST_F(RankTest, ARideThatIsPaidForFollowsAllThatWasEarned)
{
    auto isRiding = [] { return IsOn<GUIScreen_Game>() && Player::Instance(); };
    Mission::Instance()->tokensToPlay = 1;
    Mission::Instance()->Begin();
    ASSERT_TRUE(RunUntil(isRiding));
    WinMedals();
    Mission::Instance()->Pause();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    Mission::Instance()->Restart();
    WatchToTheEnd();
    GUIScreen_Rank& screen = *GUIScreen::Get<GUIScreen_Rank>();
    RunFrames(60);
    screen.homeButton->OnPress(true);
    screen.homeButton->OnPress(false);
    EXPECT_TRUE(RunUntil(isRiding));
}

TEST_F(RankTest, EachNewRankIsShownOnceHoweverItIsReached)
{
    struct Case {
        const char* what;
        int highestRank;
        int starsForBronze;
        int boxes;
        int rank;
    };
    // A longer combo and rockets come with the second rank, a costume with the third, a combo and tokens with the
    // fourth. After a new beginning only combos come again: the others are still his.
    const Case cases[] = {
        {"stars beyond the highest rank", 2, 1, 2, 2},
        {"a goal that passes two ranks at once", 3, 5, 2, 3},
        {"stars that don't fill the row that is shown", 4, 4, 3, 4},
    };
    RankManager& ranks = *RankManager::Instance();
    auto descriptors = ranks.rankDescriptors;
    MissionMedal& bronze = *MissionManager::Instance()->mainMissions[0]->medals[0];
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        SaveGameManager::ResetProgress();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        ranks.rankDescriptors = {descriptors.begin(), descriptors.begin() + test.highestRank};
        bronze.rewardStars = test.starsForBronze;
        ranks.Load();
        ASSERT_EQ(RankManager::Rank(), 1);
        WinMedals();
        GUIScreen_Rank::Show();
        EXPECT_EQ(WatchToTheEnd(), test.boxes);
        EXPECT_EQ(RankManager::Rank(), test.rank);
        Press(Key::Return);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
}

// Each of two computers has won some stars, and together they are worth a higher rank than both had.
TEST_F(RankTest, StarsFromAnotherComputerBringTheirPresentsInBoxes)
{
    // The costume that he has already needs no box.
    SaveGameManager::BuyItem(0, "BoosterRockets", 1, "shop");
    SaveGameManager::BuyItem(0, "CostumeCook", 1, "shop2");
    for (const char* medal : {"Medal_Bronze", "Medal_Silver", "Medal_Gold"})
        SaveGameManager::SetMedalIsFinalised(Mission::Instance()->MissionId(), medal, true);
    SaveGameManager::StarsReplaced.Raise();
    EXPECT_EQ(RankManager::Rank(), 3);
    EXPECT_EQ(ItemManager::Instance()->GetItem("BoosterRockets")->Count(), 2);
    SaveGameManager::Save();
    // A player who leaves before he has opened his boxes finds them when he comes back.
    Game::End();
    Game::Begin();
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Rank>));
    Controls::SetScheme(ControlScheme::Controller);
    EXPECT_EQ(WatchToTheEnd(), 2);
    EXPECT_EQ(ItemManager::Instance()->GetItem("BoosterRockets")->Count(), 2);
    EXPECT_TRUE(GUIScreen_Rank::CanSkipScreen());
    Press(Key::Return);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
}

TEST_F(RankTest, APresentIsPromisedOnlyWhereOneComes)
{
    RankManager& ranks = *RankManager::Instance();
    WinMedals();
    GUIScreen_Rank::Show();
    WatchToTheEnd();
    EXPECT_TRUE(GUIScreen::Get<GUIScreen_Rank>()->presentObject->IsActive());
    Press(Key::Return);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    // After a new beginning he wins longer combos once more, but not the costume that he has kept.
    SaveGameManager::ResetProgress();
    std::string promised;
    for (int rank : {1, 2, 3, int(ranks.rankDescriptors.size())}) {
        ranks.SetCurrentRank(rank);
        promised += ranks.IsPresentAhead() ? "+" : "-";
    }
    EXPECT_EQ(promised, "+-+-");
    GUIScreen_Rank::Show();
    RunFrames(2);
    EXPECT_FALSE(GUIScreen::Get<GUIScreen_Rank>()->presentObject->IsActive());
}

TEST_F(RankTest, NewThingsToWearAreAdvisedOnlyWhileTheyBringGoals)
{
    ItemManager& items = *ItemManager::Instance();
    Mission& world = *Mission::Instance();
    ChallengeManager::DebugCompleteChallenges(world.challenges);
    ChallengeManager::DebugCompleteMedals(world);
    RankManager::Instance()->Load();
    GUIScreen_Rank& screen = *GUIScreen::Get<GUIScreen_Rank>();
    auto isAdvised = [&] {
        GUIScreen_Rank::Show();
        WatchToTheEnd();
        RunFrames(60);
        bool isSeen = screen.moreObjectivesHintObject->IsActive() && screen.equipItemsObject->IsActive();
        Press(Key::Return);
        EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        return isSeen;
    };
    ChallengeManager::DebugCompleteChallenges(items.GetItem("BoardRed")->challenges);
    EXPECT_TRUE(isAdvised()) << "the skis";
    ChallengeManager::DebugCompleteChallenges(items.GetItem("SkisFirst")->challenges);
    EXPECT_FALSE(isAdvised()) << "all else is still in the shop";
    SaveGameManager::BuyItem(0, "BoardPlank", 1, "plank");
    EXPECT_TRUE(isAdvised());
    items.EquipItem(items.GetItem("BoardPlank"));
    EXPECT_FALSE(isAdvised()) << "he wears it";
}

// No ledger tells that the player has had a switch.
TEST_F(RankTest, ASwitchIsInOneBoxOnly)
{
    auto& reward = Object::Create("reward").AddComponent<Reward_Key>();
    ChallengeManager& presents = *ChallengeManager::Instance();
    presents.Give(reward, "switch");
    EXPECT_TRUE(presents.IsUnopened("switch"));
    presents.SetOpened("switch");
    presents.Give(reward, "switch");
    EXPECT_FALSE(presents.IsUnopened("switch"));
}

TEST_F(RankTest, PresentsFollowEachOther)
{
    auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
    int finished = 0;
    gifts->FinishedShowingGifts.Add({gifts, [&] { finished++; }});
    // Without presents it is over at once.
    gifts->ShowGiftsForPendingRewards({});
    EXPECT_EQ(finished, 1);
    EXPECT_FALSE(gifts->IsShowing());
    // A set is refused while presents are shown. Afterwards its items come without boxes, as they are his already.
    GiftManager& manager = *GiftManager::Instance();
    auto& coins = *manager.FindReward("coins", 100)->As<Reward_Coins>();
    // Bundles that can't be loaded aren't waited for.
    coins.bundles = {Content::Load<Bundle>("bundles/Broken")};
    manager.ClaimReward(coins, "one", "", {});
    auto& set = *ItemManager::Instance()->GetItem("Item_Collection_Kitchen")->As<Item_Collection>();
    gifts->ShowCollection(set);
    std::string errors = TakeErrors();
    EXPECT_NE(errors.find("plainer than it should"), std::string::npos);
    EXPECT_NE(errors.find("Cannot show collection"), std::string::npos);
    std::string opened;
    for (int frame = 0; frame < 60 * 60 && finished < 3; frame++) {
        RunFrames();
        bool isBox = Interface::Selected() == &gifts->giftButton->GetObject();
        if (isBox || gifts->continueButtonTransition->IsShown()) {
            opened += isBox ? "box " : "next ";
            Press(Key::Return);
        }
        if (finished == 2 && !gifts->IsShowing())
            gifts->ShowCollection(set);
    }
    std::string expected = "box next ";
    for (size_t i = 0; i < set.items.size(); i++)
        expected += "next ";
    EXPECT_EQ(opened, expected);
    EXPECT_EQ(finished, 3);
    EXPECT_EQ(SaveGameManager::Coins(), 100);
    EXPECT_TRUE(RunUntil([&] { return !gifts->GetObject().IsActive(); }));
}

TEST_F(RankTest, HisCoinsAreCountedInFrontOfTheEvening)
{
    auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
    auto* count = GUIPiece::Get<GUIPiece_GameCoinCount>();
    GiftManager& manager = *GiftManager::Instance();
    manager.ClaimReward(*manager.FindReward("coins", 100), "one", "", {});
    ASSERT_TRUE(RunUntil([&] { return Interface::Selected() == &gifts->giftButton->GetObject(); }));
    Press(Key::Return);
    ASSERT_TRUE(RunUntil([&] { return count->transition->IsShown(); }));
    std::vector<const Object*> places;
    for (const Panel* panel : Panel::All())
        if (panel->Name() == "Evening" || &panel->GetObject() == &count->GetObject())
            places.push_back(&panel->GetObject());
    ASSERT_EQ(places.size(), 2u);
    EXPECT_EQ(places.back(), &count->GetObject());
}

TEST_F(RankTest, WhatIsInABoxIsSeenFromHeadToFoot)
{
    auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
    for (const Ref<Mission>& world : MissionManager::Instance()->mainMissions)
        for (const Ref<MissionStartingMount>& mount : world->startingMounts) {
            if (!mount->GetModel())
                continue;
            gifts->ShowGift(*mount, "", "");
            RunFrames(60);
            gifts->giftButton->Clicked.Raise(*gifts->giftButton);
            ASSERT_TRUE(RunUntil([&] { return gifts->continueButtonTransition->IsShown(); }));
            const auto* model = gifts->rewardModelNode->GetObject().GetComponentInChildren<GUIModel>();
            Vec3 head = model->GetTransform().ToWorld({0, model->LocalBounds().max.y, 0});
            EXPECT_LT(gifts->GetTransform().FromWorld(head).y, float(GUIUtils::UIHeight()) / 2) << mount->Name();
            gifts->continueButton->Clicked.Raise(*gifts->continueButton);
            ASSERT_TRUE(RunUntil([&] { return !gifts->IsShowing(); }));
        }
}

TEST_F(RankTest, WhatIsInABoxIsPutOnOnlyWhenChosen)
{
    GUIScreen_Rank::Show();
    WatchToTheEnd();
    auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
    auto& reward = Object::Create("reward").AddComponent<Reward_Item>();
    reward.item = ItemManager::Instance()->GetItem("CostumeCook");
    gifts->ShowGift(reward, "cook", "");
    ASSERT_TRUE(RunUntil([&] { return gifts->rewardGiftTransition->IsShown(); }));
    // The second press comes before the button that goes on.
    for (int presses = 0; presses < 2; presses++) {
        Press(Key::Return);
        RunFrames(6);
    }
    EXPECT_FALSE(ItemManager::Instance()->IsItemEquipped(reward.item));
    ASSERT_TRUE(RunUntil([&] { return Interface::Selected() == &gifts->continueButton->GetObject(); }));
    Press(Key::Up);
    Press(Key::Return);
    EXPECT_TRUE(ItemManager::Instance()->IsItemEquipped(reward.item));
}

TEST_F(RankTest, HammeringStillShowsWhatIsInEachBox)
{
    auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
    WinMedals();
    GUIScreen_Rank::Show();
    std::vector<int> seen{0};
    int firstBox = 0;
    for (int frame = 0; frame < 60 * 60 && !IsOn<GUIScreen_Title>(); frame++) {
        Input::PressKey(Key::Return, frame % 12 < 5);
        RunFrames();
        if (firstBox == 0 && gifts->IsShowing())
            firstBox = frame;
        if (gifts->rewardDetailsTransition->IsShowing())
            seen.back()++;
        else if (seen.back() > 0)
            seen.push_back(0);
    }
    Input::PressKey(Key::Return, false);
    EXPECT_LT(firstBox, 290) << "and waits less for it";
    ASSERT_EQ(seen.size(), 4u);
    for (int i = 0; i < 3; i++)
        EXPECT_GT(seen[size_t(i)], 60);
}

TEST_F(RankTest, TheCreditsLeadHome)
{
    for (Key key : {Key::Return, Key::Space}) {
        MissionManager::Instance()->StartTemporaryMission(*MissionManager::Instance()->creditsMission);
        ASSERT_TRUE(RunUntil([] { return IsOn<GUIScreen_Game>() && Player::Instance(); }));
        Mission::Instance()->Finish();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameCredits>));
        RunFrames(60);
        // There is no page for the legal button.
        EXPECT_FALSE(GUIScreen::Get<GUIScreen_GameCredits>()->legalButton->GetObject().IsActive());
        Press(Key::Escape);
        EXPECT_TRUE(IsOn<GUIScreen_GameCredits>());
        Press(key);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        EXPECT_EQ(Mission::Instance()->Name(), MissionManager::Instance()->mainMissions[0]->Name());
    }
}

TEST_F(RankTest, StarsFillAsFarAsTheirGoals)
{
    auto& star =
        *Instantiate(Content::Load<Object>("interface/rows/CommonStar"))->GetComponent<GUIElement_CommonStar>();
    struct Case {
        int current, most;
        // 1 for what is seen: the star, its empty shape, that one's parts, the full shape and its glow.
        const char* seen;
    };
    const Case cases[] = {{0, 3, "1 1 0000 0 0"}, {1, 4, "1 1 1100 0 0"}, {3, 4, "1 1 1111 0 0"},
                          {4, 4, "1 0 0000 1 1"}, {0, 0, "0 0 0000 1 1"}, {2, 4, "1 1 1110 0 0"}};
    for (const Case& test : cases) {
        star.Setup(test.current, test.most);
        std::string parts;
        for (const auto& piece : star.pieces)
            parts += Concat(int(piece.sprite->GetObject().IsActive()));
        EXPECT_EQ(Concat(int(star.GetObject().IsActive()), " ", int(star.emptySprite->GetObject().IsActive()), " ",
                         parts, " ", int(star.filledSprite->GetObject().IsActive()), " ",
                         int(star.glowObject->IsActive())),
                  test.seen)
            << test.current << " of " << test.most;
    }
}
