// Somebody who presses whatever there is, and is caught again and again. With --gtest_repeat=100 a hundred others
// follow.
#include "engine/content/Content.h"
#include "engine/system/Random.h"
#include "missions/Boosters.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "missions/Mission_Escape.h"
#include "missions/Rewards.h"
#include "player/Player.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "tests/ui/PlayedGame.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/GUIScreen_Game.h"

#include <random>

using namespace vantrel;

namespace {

class RandomPlayerTest : public PlayedGame {
protected:
    static constexpr int Rides = 8;

    int Dice(int sides) { return int(m_chance() % unsigned(sides)); }
    static void Start()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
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
    }
    // Goals that bring stars, ranks and presents, and what brings him back when he is caught.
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
                EXPECT_TRUE(!isInLedger(*reward) || SaveGameManager::HasTransaction(id)) << id;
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
    static unsigned s_player = 0;
    SCOPED_TRACE(Concat("player ", ++s_player));
    m_chance.seed(s_player);
    Random::Seed(s_player);
    Start();
    SaveGameManager::AddCoins(Dice(3000), "purse");
    for (int ride = 0; ride < Rides; ride++) {
        BeLucky();
        int rides = Mission::OverallRunCount(), endurance = Dice(40);
        double since = Time::RealSinceStart();
        while (Mission::OverallRunCount() == rides) {
            PressSomething();
            Player* player = Player::Instance();
            // At last he stands still, and it has him.
            if (player && IsOn<GUIScreen_Game>() && --endurance < 0)
                player->GetActor().SetVelocity({});
            if (IsOn<GUIScreen_Title>()) {
                ExpectAllRewards();
                EXPECT_EQ(Time::Scale(), 1);
            }
            // Those who leave come back.
            if (App::IsQuitting()) {
                Game::End();
                Game::Begin();
                Start();
                since = Time::RealSinceStart();
            }
            ASSERT_LT(Time::RealSinceStart() - since, 300) << "stuck in " << GUIScreenManager::CurrentScreen()->Name();
        }
    }
}
