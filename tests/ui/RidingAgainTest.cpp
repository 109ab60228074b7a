// How long it takes, and how many presses, from the catch to the next ride if the player wants nothing else.
#include "engine/content/Content.h"
#include "engine/system/Files.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "missions/Rewards.h"
#include "player/Player.h"
#include "player/PlayerManager.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "tests/ui/PlayedGame.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_Rank.h"

#include <filesystem>

using namespace vantrel;

namespace {

enum class Ending { Poor, Good, TwoRanks };
enum class Hand { Keys, Pad, Finger };

class RidingAgainTest : public PlayedGame {
protected:
    struct Way {
        double seconds = 0;
        int presses = 0;
    };

    static void BeginAnew()
    {
        Game::End();
        for (const char* kept : {"saves", "account"})
            std::filesystem::remove_all(Files::InData(kept));
        Game::Begin();
    }
    static bool IsRiding()
    {
        return GUIScreen::IsOpen<GUIScreen_Game>() && Player::Instance() && !Player::Instance()->IsCaught() &&
               !ScreenTransitionManager::IsRunning();
    }
    static void Start(Ending ending)
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        std::string world = Mission::Instance()->MissionId();
        if (ending != Ending::TwoRanks) {
            SaveGameManager::AddCoins(500, "saved");
            for (int i = 0; i < 3; i++)
                Mission::Instance()->challenges[size_t(i)]->Complete();
        }
        if (ending == Ending::Poor)
            for (int i = 0; i < 10; i++)
                SaveGameManager::AddLeaderboardEntry(
                    world, SaveGameManager::GenerateLeaderboardEntry("", "Torvik", 90000, Difficulty::Hard, ""));
        for (IObjective* objective : ChallengeManager::Instance()->GetAllUnfinalisedObjectives())
            ChallengeManager::FinaliseObjective(*objective);
        RankManager::Instance()->Load();
        // The presents for these goals have been opened before.
        for (const PendingReward& seen : RankManager::Instance()->UnopenedRewards())
            ChallengeManager::Instance()->SetOpened(seen.transactionId);
        Mission::Instance()->Begin();
        ASSERT_TRUE(RunUntil(IsRiding));
        RunFrames(60);
        // The first three goals bring two ranks, and a later one nothing but its star.
        const auto& goals = Mission::Instance()->challenges;
        for (int i = 0; ending == Ending::TwoRanks && i < 3; i++)
            goals[size_t(i)]->Complete();
        if (ending == Ending::Good)
            goals[4]->Complete();
        auto* dead = GUIScreen::Get<GUIScreen_GameDead>();
        ASSERT_TRUE(RunUntil([&] {
            if (Player* player = Player::Instance(); player && !dead->IsOpen())
                player->GetActor().SetVelocity({});
            return dead->IsOpen();
        }));
    }
    // What leads on to the next ride, null where nothing is to be seen.
    static const Component* FindWayOn()
    {
        auto* dead = GUIScreen::Get<GUIScreen_GameDead>();
        auto* result = GUIScreen::Get<GUIScreen_GameOver>();
        auto* rank = GUIScreen::Get<GUIScreen_Rank>();
        auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
        if (dead->IsOpen() && dead->secondChanceTransition->IsShowing())
            return dead;
        if (gifts->IsShowing()) {
            for (const GUIButton* button : {gifts->giftButton.Get(), gifts->continueButton.Get()})
                if (button->GetObject().IsActiveInHierarchy() && gifts->rootTransition->IsShowing())
                    return button;
            return nullptr;
        }
        std::pair<GUIScreen*, const GUIButton*> const ways[] = {{result, result->submitButton},
                                                                {result, result->nextButton},
                                                                {result, result->restartButton},
                                                                {rank, rank->restartButton}};
        for (auto [screen, button] : ways)
            if (screen->IsOpen() && button->GetComponent<GUITransition>()->IsShowing())
                return button;
        return nullptr;
    }
    // The player presses less than half a second after a button begins to come, and tries again where nothing has
    // happened.
    static Way RideAgain(Hand hand)
    {
        constexpr int Reaction = 25, Patience = 40;
        auto* dead = GUIScreen::Get<GUIScreen_GameDead>();
        Way way;
        const Component* seen = nullptr;
        int wait = 0;
        int frames = 0;
        for (; frames < 90 * 60 && !IsRiding(); frames++) {
            RunFrames();
            const Component* now = FindWayOn();
            if (now != std::exchange(seen, now))
                wait = Reaction;
            if (!now || --wait > 0)
                continue;
            way.presses++;
            wait = Patience;
            bool declines = now == dead;
            auto press = [&](bool down) {
                if (hand == Hand::Keys)
                    Input::PressKey(Key::Space, down);
                else if (hand == Hand::Pad)
                    Input::PressPadButton(declines ? 1 : 0, down);
                else if (!down)
                    Input::EndTouch(1);
                else
                    Input::BeginTouch(1, declines ? Vec2(60, 300) : GUIButton::GetCenter(now->GetObject()));
            };
            press(true);
            RunFrames(4);
            press(false);
            frames += 4;
        }
        way.seconds = frames / 60.0;
        return way;
    }
};

} // namespace

TEST_F(RidingAgainTest, HeRidesAgainSoonIfHeWantsNothingElse)
{
    // Stars, ranks and presents take their time to be seen.
    const struct {
        Ending ending;
        double seconds;
        int presses;
    } cases[] = {{Ending::Poor, 2.3, 2}, {Ending::Good, 6.5, 4}, {Ending::TwoRanks, 22, 9}};
    for (auto& one : cases)
        for (Hand hand : {Hand::Keys, Hand::Pad, Hand::Finger}) {
            SCOPED_TRACE(Concat("ending ", int(one.ending), ", hand ", int(hand)));
            BeginAnew();
            Start(one.ending);
            Way way = RideAgain(hand);
            EXPECT_LE(way.seconds, one.seconds);
            EXPECT_LE(way.presses, one.presses);
        }
}
