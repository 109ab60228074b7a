// Goals, stunts and their things in the game as it is played.
#include "engine/picture/ParticleSystem.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "player/Follower.h"
#include "player/PlayerManager.h"
#include "scoring/challenges/ChallengeManager.h"
#include "scoring/challenges/PropChallenges.h"
#include "scoring/stunts/StuntManager.h"
#include "threats/obstacles/DoorTrigger.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/missions/Mission_Escape.h"

#include "tests/ui/PlayedGame.h"

using namespace vantrel;

namespace {

class ChallengesInGameTest : public PlayedGame {
protected:
    static bool StartGame()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        return RunUntil([] {
            return GUIScreenManager::CurrentScreen() &&
                   GUIScreenManager::CurrentScreen() == GUIScreen::Get<GUIScreen_Title>();
        });
    }
    static std::string Names(const Mission::ChallengeList& list)
    {
        std::string names;
        for (const Ref<Challenge>& challenge : list)
            names += challenge->Name() + (challenge->IsComplete() ? "! " : " ");
        return names;
    }
};

} // namespace

TEST_F(ChallengesInGameTest, ARideAsksForThreeThingsAndTheNextForOthers)
{
    ASSERT_TRUE(StartGame());
    auto& mission = *Mission::Instance()->As<Mission_Escape>();
    mission.Begin();
    ASSERT_TRUE(RunUntil([] { return Player::Instance(); }));
    for (int i = 0; i < 5; i++)
        Actor::ActorJumped.Raise(Player::Instance()->GetActor());
    EXPECT_EQ(Names(mission.ActiveChallenges()), "GoalJumpAround! GoalFirstCoins GoalFirstFlip ");

    std::string stunts;
    StuntManager::Instance()->PointsAdded.Add(
        [&](int, int, const std::string& description, bool) { stunts += description + " "; });
    auto* cabins = mission.InstantiateChallenge(*Content::Load<Challenge>("challenges/mountain/GoalHutVisit"), true);
    DoorTrigger& door = Object::Create("door", nullptr, false).AddComponent<DoorTrigger>();
    auto openDoor = [&] { DoorTrigger::OnPlayerOpenDoor.Raise(*Player::Instance(), door); };
    openDoor();
    EXPECT_FALSE(cabins->IsComplete()) << "he starts at one";
    ASSERT_TRUE(RunUntil([&] { return mission.CurrentDistance() >= 10; }));
    openDoor();
    EXPECT_TRUE(cabins->IsComplete());
    EXPECT_EQ(stunts, "STUNT_DOOR ");
    // The light of a goal that came nearer goes along with the hero.
    RunFrames(30);
    const auto& light = *mission.GetTransform().Find("Goal")->GetObject().GetComponent<ParticleSystem>();
    EXPECT_GT(light.Count(), 0);
    EXPECT_LT(Distance(light.GetBounds().Center(), Player::Instance()->GetTransform().WorldPosition()), 5);

    // To follow the reindeer with the bells is a stunt of its own, however many others are there.
    Player& hero = *Player::Instance();
    Player& bells = *PlayerManager::ReplacePlayer(hero, Content::Load<Player>("player/ReindeerBells"),
                                                  hero.GetTransform().WorldPosition(), {}, {}, Player::Level::None);
    bells.PushFollowers({Pool::Spawn(Content::Load<Follower>("player/guests/Reindeer"), Vec3())});
    stunts.clear();
    Player::LeaderFollowed.Raise(bells);
    RunFrames();
    EXPECT_EQ(stunts, "STUNT_FOLLOW_CHIEF ");

    mission.Finish();
    EXPECT_EQ(Names(mission.GenerateChallengeList()), "GoalFirstCoins GoalFirstFlip GoalFirstKilometre ");
    EXPECT_EQ(ChallengeManager::Instance()->GetAllUnfinalisedObjectives().size(), 2u);
}

// Testers have commands for what others ride for.
TEST_F(ChallengesInGameTest, AllCanBeReachedAtOnce)
{
    ASSERT_TRUE(StartGame());
    ChallengeManager& goals = *ChallengeManager::Instance();
    goals.CountStars();
    ASSERT_GT(goals.TotalMaxStars(), 100);
    goals.DebugCompleteNextChallenge(true);
    goals.CountStars();
    EXPECT_EQ(goals.TotalCurrentStars(), 1);
    goals.DebugCompleteAll();
    EXPECT_TRUE(goals.HasAllStars());
    EXPECT_TRUE(goals.GetAllUnfinalisedObjectives().empty());
    for (const Ref<MissionMedal>& medal : MissionManager::Instance()->mainMissions[0]->medals)
        EXPECT_TRUE(medal->IsComplete()) << medal->Name();
}
