// What is seen of the challenges during a run.
#include "engine/content/Content.h"
#include "engine/sound/AudioSource.h"
#include "missions/Mission.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/BasicChallenges.h"
#include "tests/TestGame.h"
#include "ui/run/GUIElement_GameChallenge.h"
#include "ui/run/GUIPiece_GameChallengeAttack.h"
#include "ui/run/GUIPiece_GameChallengeList.h"
#include "ui/run/GUIPiece_GameScore.h"

using namespace vantrel;

namespace {

class ChallengePiecesTest : public TestGame {
protected:
    ChallengePiecesTest()
    {
        Object::Create("Save").AddComponent<SaveGameManager>();
        SaveGameManager::Load();
        Instantiate(Content::Load<Object>("interface/Interface"));
        Instantiate(Content::Load<Object>("interface/pieces/ChallengeList"));
        Instantiate(Content::Load<Object>("interface/pieces/ChallengeAttack"));
        RunFrames(2);
        list = GUIPiece::Get<GUIPiece_GameChallengeList>();
        attack = GUIPiece::Get<GUIPiece_GameChallengeAttack>();
        Mission::SetOverallRunCount(1);
    }
    static Challenge_Count& Count(const char* name, int target)
    {
        auto& challenge = Object::Create(name).AddComponent<Challenge_Count>();
        challenge.description = name;
        challenge.countRequirements.count = target;
        return challenge;
    }
    static Challenge_Time& Seconds(const char* name, int target)
    {
        auto& challenge = Object::Create(name).AddComponent<Challenge_Time>();
        challenge.description = name;
        challenge.timeRequirements.time = target;
        return challenge;
    }
    static void RunSeconds(float seconds) { RunFrames(int(seconds * 60)); }
    // The challenge whose progress pops up.
    std::string Popup() const { return list->IsShowingProgress() ? list->progress->GetChallenge()->Name() : ""; }
    static bool IsSeen(const Component& part) { return part.GetObject().IsActiveInHierarchy(); }

    GUIPiece_GameChallengeList* list;
    GUIPiece_GameChallengeAttack* attack;
};

} // namespace

TEST_F(ChallengePiecesTest, TheListComesAtTheStartAndInThePause)
{
    auto &coins = Count("coins", 5), &flips = Count("flips", 2);
    list->SetChallenges({&coins, &flips}, true);
    list->ShowForGame();
    RunSeconds(1);
    EXPECT_TRUE(list->IsShowingList());
    EXPECT_EQ(list->list->ElementCount(), 2);
    EXPECT_GT(list->list->GetElementAt<GUIElement_GameChallenge>(0)->descriptionLabel->Width(), 500) << "readable";
    RunSeconds(4);
    EXPECT_FALSE(list->IsShowingList());
    list->ShowForPause();
    EXPECT_TRUE(list->IsShowingList());
    list->ShowForGame();
    EXPECT_FALSE(list->IsShowingList());
    list->Hide();
    RunSeconds(1);

    list->SetChallenges({&flips}, false);
    list->ShowForGame();
    RunSeconds(0.5f);
    EXPECT_FALSE(list->IsShowingList());
    EXPECT_EQ(list->list->ElementCount(), 1);
    list->Hide();
    RunSeconds(1);
    list->ShowForGame();
    RunSeconds(0.5f);
    EXPECT_FALSE(list->IsShowingList()) << "after a photo";
    list->Hide();
    RunSeconds(1);
    list->ShowForPause();
    RunSeconds(0.5f);
    EXPECT_TRUE(list->IsShowingList());
    list->Hide();
    RunSeconds(1);
    list->SetChallenges({}, true);
    list->ShowForGame();
    EXPECT_FALSE(list->IsShowing());
}

TEST_F(ChallengePiecesTest, ACountInThousandsCanBeRead)
{
    auto &coins = Count("coins", 3000), &flips = Count("flips", 2);
    coins.IncrementCount(1234);
    list->SetChallenges({&coins, &flips}, true);
    auto height = [&](int row) {
        return list->list->GetElementAt<GUIElement_GameChallenge>(row)->countLabel->PrintedSize().y;
    };
    EXPECT_GT(height(0), height(1) * 0.45f);
}

TEST_F(ChallengePiecesTest, TheListLeavesTheRoomToTheNamesOfTricks)
{
    Instantiate(Content::Load<Object>("interface/pieces/Score"));
    RunFrames(2);
    auto* score = GUIPiece::Get<GUIPiece_GameScore>();
    score->Show();
    list->SetChallenges({&Count("coins", 5)}, true);
    list->ShowForGame();
    RunSeconds(1);
    ASSERT_TRUE(list->IsShowingList());
    score->AddStuntPoints(100, 1, "Narrow escape!", false, [](int, int) {});
    RunFrames(2);
    ASSERT_TRUE(score->IsPraising());
    EXPECT_FALSE(list->IsShowingList());
    list->ShowForPause();
    RunFrames(2);
    EXPECT_TRUE(list->IsShowingList());
}

TEST_F(ChallengePiecesTest, TheStarRingsAsItIsSeen)
{
    auto &photos = Count("photos", 1), &coins = Count("coins", 2);
    photos.rewardStars = coins.rewardStars = 1;
    list->SetChallenges({&photos, &coins}, false);
    list->ShowForGame();
    RunSeconds(0.5f);
    auto isHeard = [&] {
        const auto* sound = list->progress->starSprite->GetComponentInChildren<AudioSource>();
        return sound && sound->IsPlaying();
    };
    // After a photo the ride still stands.
    Time::SetScale(0);
    photos.IncrementCount(1);
    for (int frame = 0; frame < 30 && list->progressTransition->GetTransform().Scale().x == 0; frame++) {
        EXPECT_FALSE(isHeard());
        RunFrames();
    }
    RunFrames(2);
    EXPECT_TRUE(isHeard());
    Time::SetScale(1);
    RunSeconds(4);
    // In a row that is there already it is seen at once.
    coins.IncrementCount(1);
    RunSeconds(0.5f);
    ASSERT_EQ(Popup(), "coins");
    EXPECT_FALSE(isHeard());
    coins.IncrementCount(1);
    RunFrames(2);
    EXPECT_TRUE(isHeard());
}

TEST_F(ChallengePiecesTest, WhatMovesPopsUpAndTheNearestFirst)
{
    auto &coins = Count("coins", 10), &flips = Count("flips", 4);
    list->SetChallenges({&coins, &flips}, false);
    list->ShowForGame();
    RunSeconds(0.5f);
    EXPECT_EQ(Popup(), "");
    coins.IncrementCount(1);
    flips.IncrementCount(2);
    RunFrames(1);
    EXPECT_EQ(Popup(), "coins") << "in the order of the list";
    RunSeconds(0.5f);
    EXPECT_EQ(Popup(), "flips") << "it is nearer to its end";
    EXPECT_EQ(list->progress->countLabel->GetText(), "2/4");
    EXPECT_GT(list->progress->descriptionLabel->Width(), 300) << "readable";
    RunSeconds(1.5f);
    flips.IncrementCount(1);
    RunSeconds(1.5f);
    EXPECT_EQ(Popup(), "flips") << "it has moved again";
    RunSeconds(1.5f);
    EXPECT_EQ(Popup(), "");

    // Progress that the player has made before isn't worth a word.
    coins.hideRepeatProgress = true;
    coins.IncrementCount(1);
    RunFrames(2);
    EXPECT_EQ(Popup(), "coins");
    RunSeconds(3);
    coins.ResetCount();
    coins.IncrementCount(1);
    RunFrames(2);
    EXPECT_EQ(Popup(), "");

    Mission::SetOverallRunCount(0);
    flips.ResetCount();
    flips.IncrementCount(1);
    RunFrames(2);
    EXPECT_EQ(Popup(), "") << "in the very first run only what is done";
    flips.IncrementCount(3);
    RunFrames(2);
    EXPECT_EQ(Popup(), "flips");
    // The run ends and takes its challenges along while one of them is shown.
    DestroyNow(&flips.GetObject());
    DestroyNow(&coins.GetObject());
    RunSeconds(3);
    EXPECT_EQ(Popup(), "");
}

TEST_F(ChallengePiecesTest, WhatBeginsAnewIsSeenOnlyWhenItIsMoreThanBefore)
{
    auto& hops = Count("hops", 3);
    list->SetChallenges({&hops}, false);
    list->ShowForGame();
    std::string seen;
    for (int reached : {1, 1, 2, 1, 2, 3}) {
        for (int hop = 0; hop < reached; hop++) {
            hops.IncrementCount(1);
            RunFrames(2);
        }
        seen += Popup() == "" ? "- " : Concat(reached, " ");
        RunSeconds(3);
        // The hero touches the ground, and his hops are counted anew.
        hops.ResetCount();
        RunFrames(2);
        EXPECT_EQ(Popup(), "") << "what he has lost";
    }
    EXPECT_EQ(seen, "1 - 2 - - 3 ");
}

TEST_F(ChallengePiecesTest, WhatMovesAllTheTimeLeavesRoomForOthers)
{
    auto& coins = Count("coins", 100);
    auto& seconds = Seconds("seconds", 40);
    list->SetChallenges({&seconds, &coins}, false);
    list->ShowForGame();
    std::string seen;
    for (int second = 1; second <= 22; second++) {
        for (int frame = 0; frame < 60; frame++) {
            seconds.Increment(1 / 60.0f);
            RunFrames();
        }
        // Of a hundred coins the tenth is the first that is worth a look.
        if (second > 4 && second <= 14)
            coins.IncrementCount(1);
        if (Popup() != "" && !seen.ends_with(Popup() + " "))
            seen += Popup() + " ";
    }
    EXPECT_EQ(seen, "seconds coins seconds ");
}

TEST_F(ChallengePiecesTest, WhatIsDoneIsToldHoweverShortTheLastStepWas)
{
    auto& seconds = Seconds("seconds", 90);
    seconds.Increment(89.99f);
    list->SetChallenges({&seconds}, false);
    list->ShowForGame();
    RunFrames(2);
    seconds.Increment(0.02f);
    RunFrames(2);
    EXPECT_EQ(Popup(), "seconds");
}

TEST_F(ChallengePiecesTest, ARowShowsHowFarHeIs)
{
    auto &coins = Count("coins", 250), &once = Count("once", 1);
    auto& seconds = Seconds("seconds", 10);
    GUIElement_GameChallenge& row = *attack->challengeElement;
    attack->Show();
    auto looks = [&] {
        return Concat(IsSeen(*row.barWindow) ? "bar " : "", IsSeen(*row.countLabel) ? "count " : "",
                      IsSeen(*row.tickSprite) ? "tick " : "", IsSeen(*row.starSprite) ? "star " : "");
    };
    attack->SetChallenge(once);
    int widest = row.descriptionLabel->Width();
    EXPECT_EQ(looks(), "");
    attack->SetChallenge(seconds);
    EXPECT_EQ(looks(), "bar ");
    EXPECT_LT(row.descriptionLabel->Width(), widest);
    seconds.Increment(4);
    RunFrames(2);
    EXPECT_EQ(row.barCurrentFillSprite->FillAmount(), 0.4f);
    attack->SetChallenge(coins);
    EXPECT_EQ(looks(), "count ");
    coins.IncrementCount(12);
    RunFrames(2);
    EXPECT_EQ(row.countLabel->GetText(), "12/250");
    coins.IncrementCount(250);
    RunFrames(2);
    EXPECT_EQ(looks(), "star ");
    once.rewardStars = 0;
    attack->SetChallenge(once);
    EXPECT_EQ(row.descriptionLabel->Width(), widest);
    once.IncrementCount();
    attack->ShowChallengePoints(1200);
    EXPECT_EQ(looks(), "tick ");
    EXPECT_EQ(attack->scoreLabel->GetText(), "+1,200");
}

TEST_F(ChallengePiecesTest, TimeThatIsUpStrikesTheRowOutOnce)
{
    auto& coins = Count("coins", 5);
    attack->Show();
    attack->SetChallenge(coins);
    attack->UpdateTimer(0.25f);
    EXPECT_EQ(attack->timerSprite->FillAmount(), 0.25f);
    EXPECT_TRUE(attack->attentionTransition->IsShowing());
    RunSeconds(3.2f);
    EXPECT_FALSE(attack->attentionTransition->IsShowing());
    attack->UpdateTimer(0);
    RunSeconds(0.5f);
    attack->UpdateTimer(0);
    EXPECT_EQ(attack->failStrikeoutSprite->Width(), attack->failStrikeoutWidth);
    EXPECT_FALSE(IsSeen(*attack->timerSprite));
    attack->SetChallenge(coins);
    EXPECT_FALSE(IsSeen(*attack->failStrikeoutSprite));
    EXPECT_FALSE(IsSeen(*attack->timerFailSprite));
}
