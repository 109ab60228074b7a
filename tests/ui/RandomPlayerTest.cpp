// Somebody who presses whatever there is, and is caught again and again. Other such players follow with --gtest_shuffle
// --gtest_random_seed=1 --gtest_repeat=100.
#include "engine/content/Content.h"
#include "engine/system/Random.h"
#include "missions/Boosters.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "missions/Rewards.h"
#include "platform/Device.h"
#include "player/Player.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "tests/net/MatchGame.h"
#include "tests/ui/PlayedGame.h"
#include "threats/Collectable.h"
#include "threats/Threat.h"
#include "ui/core/GUIPiece_ScreenOverlay.h"
#include "ui/core/GUITransition.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/missions/Mission_Escape.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/HUDPieces.h"

#include <random>

using namespace vantrel;

namespace {

class RandomPlayerTest : public PlayedGame {
protected:
    static constexpr int Rides = 8;

    int Dice(int sides) { return int(m_chance() % unsigned(sides)); }
    // Starts the game, up to the title or to what waits before it.
    static void Start()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        ASSERT_TRUE(RunUntil([] { return Mission::Instance() && !GUIScreenManager::IsBlocked(); }));
    }
    void PressSomething()
    {
        constexpr Key Photo{19};
        constexpr Key others[] = {Key::Escape, Photo, Key::Left, Key::Right, Key::Up, Key::Down, Key::Down, Key::Right};
        if (int what = Dice(10); what < 5) {
            Press(Key::Return, 1 + Dice(3));
        } else if (what < 7) {
            Press(Key::Space, 1 + Dice(40));
        } else if (what < 9) {
            Press(others[Dice(std::size(others))]);
        } else {
            Input::BeginTouch(Touch::Mouse, {float(Dice(1280)), float(Dice(720))});
            RunFrames(1 + Dice(5));
            Input::EndTouch(Touch::Mouse);
        }
        RunFrames(Dice(25));
        // The computer is busy with something else.
        if (Dice(10) == 0)
            RunFrames(1, 0.1 * Dice(10));
        if (Player::Instance() && Time::Scale() > 0 && Dice(20) == 0)
            Collectable::OnPlayerCollect.Raise(*Player::Instance(), *Content::Load<Collectable>("collectables/Camera"));
    }
    // After two minutes of this he only looks for the way to his next ride. On a ride he waits for its end: in some
    // events nothing chases him, and their clock stands still while he pauses.
    void RideOn()
    {
        if (IsOn<GUIScreen_Game>() && Time::Scale() > 0) {
            RunFrames(3);
            return;
        }
        auto* go = GUIPiece::Get<GUIPiece_CommonGoButton>();
        auto* result = GUIScreen::Get<GUIScreen_GameOver>();
        if (go->IsShowing())
            Tap(go->button);
        else if (result->IsOpen() && result->submitButtonTransition->IsShown() && Dice(2))
            Tap(result->submitButton);
        else
            Press(Dice(2) ? Key::Escape : Key::Return);
        RunFrames(30);
    }
    // He reaches goals that bring stars, ranks and presents, and has what brings him back when he is caught.
    void BeLucky()
    {
        for (const Ref<Challenge>& challenge : Mission::Instance()->challenges)
            if (Dice(8) == 0)
                challenge->Complete();
        if (auto* run = Mission::Instance()->As<Mission_Escape>()) {
            run->threatStartDistance = -45;
            const Ref<Item_Booster>& booster =
                run->secondChanceBoosters[size_t(Dice(int(run->secondChanceBoosters.size())))];
            SaveGameManager::BuyItem(0, booster->Name(), 1, SaveGameManager::GenerateUniqueTransactionId("luck"));
        }
    }
    static void ExpectAllRewards()
    {
        auto isInLedger = [](const Reward& reward) {
            return !reward.As<Reward_Key>() && !reward.As<Reward_MaxCombo>();
        };
        for (int rank = 2; rank <= RankManager::Rank(); rank++) {
            int number = 0;
            for (const Ref<Reward>& reward : RankManager::Instance()->GetRewardsForRank(rank)) {
                std::string id = RankManager::RewardId(rank, ++number);
                EXPECT_TRUE(reward->isPast || !isInLedger(*reward) || SaveGameManager::HasTransaction(id)) << id;
            }
        }
        for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions)
            for (const Ref<MissionMedal>& medal : mission->medals)
                if (const Reward* reward = medal->IsFinalised() ? medal->GetReward() : nullptr) {
                    std::string id = medal->UniqueId();
                    EXPECT_TRUE(!isInLedger(*reward) || SaveGameManager::HasTransaction(id)) << id;
                }
    }

    std::mt19937 m_chance;
};

} // namespace

TEST_F(RandomPlayerTest, IsNeverStuckAndLosesNothing)
{
    int player = testing::UnitTest::GetInstance()->random_seed();
    SCOPED_TRACE(Concat("player ", player));
    m_chance.seed(unsigned(player));
    Random::Seed(unsigned(player));
    // The player may open a match. No other game on this computer or its network should find it.
    platform::Device::UseNetworkAddress(MatchDevice::OwnAddress());
    Start();
    SaveGameManager::AddCoins(Dice(3000), "purse");
    for (int ride = 0; ride < Rides; ride++) {
        BeLucky();
        int rides = Mission::OverallRunCount(), endurance = Dice(40);
        double since = Time::RealSinceStart();
        while (Mission::OverallRunCount() == rides) {
            double seconds = Time::RealSinceStart() - since;
            ASSERT_LT(seconds, 240) << "stuck in " << GUIScreenManager::CurrentScreen()->Name();
            seconds < 120 ? PressSomething() : RideOn();
            // In the end the hero stands still, and the avalanche has him. What has passed over him he runs into.
            Player* body = Player::Instance();
            const Threat* threat = Threat::Instance().Get();
            if (body && threat && threat->GetTransform().WorldPosition().x < body->GetTransform().WorldPosition().x &&
                IsOn<GUIScreen_Game>() && --endurance < 0)
                body->GetActor().SetVelocity({0, body->GetActor().Velocity().y});
            if (IsOn<GUIScreen_Title>()) {
                ExpectAllRewards();
                // It stands still while another world is loaded.
                EXPECT_TRUE(Time::Scale() == 1 || GUIPiece::Get<GUIPiece_ScreenOverlay>()->IsShowing());
            }
            // If he has left the game he begins it again.
            if (App::IsQuitting()) {
                Game::End();
                Game::Begin();
                Start();
                since = Time::RealSinceStart();
            }
        }
    }
}
