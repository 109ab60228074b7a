#include "save/SaveGameManager.h"

#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "save/SaveGame.h"
#include "save/online/OnlineAccount.h"
#include "save/sync/CloudManager.h"
#include "save/sync/FileManager.h"
#include "scoring/stunts/StuntManager.h"
#include "ui/core/GUIScreenManager.h"

#include "tests/TestGame.h"

#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace vantrel;

namespace {

// Keeps its copy of the save game in memory.
class TestAccount : public OnlineAccount {
    COMPONENT(TestAccount, OnlineAccount)
public:
    std::string committed;
    std::string held;

    bool IsSupported() const override { return true; }
    std::string AccountName() const override { return "Ada"; }

protected:
    void DoInit() override { HandleAuthenticateSucceeded(); }
    MergeResult DoSynchroniseSaveGame(SaveGame& saveGame) override
    {
        SaveGame copy;
        return copy.LoadBytes(std::exchange(held, {})) ? saveGame.Merge(copy) : MergeResult::None;
    }
    void DoCommitSaveGame(SaveGame& saveGame) override { committed = saveGame.CompressedBytes(); }
};

FIELDS(TestAccount)

struct FullDisk : Orwick::Rimvale::Sync::DefaultFileManager {
    bool WriteBytes(const std::string&, std::string_view) override { return false; }
};

struct SickDisk : Orwick::Rimvale::Sync::DefaultFileManager {
    std::optional<std::string> ReadAllBytes(const std::string&) override { return {}; }
};

int s_stepsUntilKilled;

} // namespace

class SaveGameManagerTest : public TestGame {
protected:
    SaveGameManagerTest() { Start(); }

    static void Start()
    {
        Object::Create("SaveGameManager").AddComponent<SaveGameManager>();
        SaveGameManager::Load();
    }
    // Ends the game in good order, as a player does.
    static void Restart()
    {
        Game::End();
        Game::Begin();
        Start();
    }
    static std::string Path() { return Files::InData("saves/default"); }
    static std::vector<std::string> FilesBeside()
    {
        auto names = Files::List(Files::InData("saves"));
        std::erase(names, "default");
        return names;
    }
};

TEST_F(SaveGameManagerTest, ProgressLasts)
{
    EXPECT_FALSE(Files::Exists(Path()));
    SaveGameManager::AddCoinsToCurrentDevice(300);
    SaveGameManager::BuyItem(120, "Goat", 1, "");
    SaveGameManager::CreateMission("Alps", LeaderboardUnits::Point, LeaderboardSorting::Descending);
    SaveGameManager::AddLeaderboardEntry(
        "Alps", SaveGameManager::GenerateLeaderboardEntry("Fox", "Ada", 900, Difficulty::Easy, ""));
    EXPECT_TRUE(SaveGameManager::Save());
    EXPECT_FALSE(SaveGameManager::Save());
    // Nobody saves this one: leaving the game does.
    SaveGameManager::SetChallengeIsFinalised("Flip5", true);
    Restart();
    EXPECT_EQ(SaveGameManager::Coins(), 180);
    EXPECT_EQ(SaveGameManager::GetItem("Goat").Count, 1);
    EXPECT_TRUE(SaveGameManager::GetChallengeIsFinalised("Flip5"));
    EXPECT_EQ(SaveGameManager::GetLeaderboard("Alps")->GetEntry(0)->Score(), 900);
    EXPECT_FALSE(SaveGameManager::IsModified());
}

TEST_F(SaveGameManagerTest, AFailedWriteIsTriedAgain)
{
    auto& account = Object::Create("account").AddComponent<TestAccount>();
    Orwick::Rimvale::Sync::FileManager::SetActive(std::make_unique<FullDisk>());
    SaveGameManager::AddCoins(5, "");
    EXPECT_FALSE(SaveGameManager::Save());
    EXPECT_TRUE(SaveGameManager::IsModified());
    EXPECT_EQ(account.committed, "");
    Orwick::Rimvale::Sync::FileManager::SetActive(nullptr);
    EXPECT_TRUE(SaveGameManager::Save());
    EXPECT_EQ(account.committed, Files::Read(Path()));
    EXPECT_EQ(SaveGameManager::GetString("last_account_name"), "Ada");
}

TEST_F(SaveGameManagerTest, AFileThatCannotBeReadJustNowIsLeftAlone)
{
    SaveGameManager::AddCoins(5, "");
    SaveGameManager::Save();
    std::string before = Files::Read(Path()).value();
    Game::End();
    Game::Begin();
    Orwick::Rimvale::Sync::FileManager::SetActive(std::make_unique<SickDisk>());
    Start();
    EXPECT_NE(TakeErrors().find("can't be read just now"), std::string::npos);
    SaveGameManager::AddCoins(1, "");
    EXPECT_FALSE(SaveGameManager::Save());
    Restart();
    EXPECT_EQ(Files::Read(Path()), before);
    EXPECT_EQ(FilesBeside(), std::vector<std::string>());
    EXPECT_EQ(SaveGameManager::Coins(), 5);
}

TEST_F(SaveGameManagerTest, ACopyTakesNoChangesAway)
{
    auto copy = [](const char* name) {
        auto* handle = Orwick::Rimvale::Sync::CloudManager::DuplicateHandle(SaveGameManager::Handle(), name, false);
        return handle->GetData<SaveGame>().Coins();
    };
    SaveGameManager::AddCoins(5, "");
    EXPECT_EQ(copy("changed"), 5);
    EXPECT_TRUE(SaveGameManager::Save());
    EXPECT_EQ(copy("saved"), 5);
    EXPECT_FALSE(SaveGameManager::IsModified());
}

// Otherwise each kill would make this install a new device.
TEST_F(SaveGameManagerTest, WhatTheDeviceKnowsSurvivesAKill)
{
    auto isWritten = [](const char* text) {
        return Files::Read(Files::InData("preferences")).value_or("").find(text) != std::string::npos;
    };
    SaveGameManager::AddCoinsToCurrentDevice(5);
    SaveGameManager::Save();
    EXPECT_TRUE(isWritten("device_instance_id"));
    SaveGameManager::SetLocalPlayerName("Ada");
    // Another thread writes it, a moment later.
    for (int i = 0; i < 500 && !isWritten("Ada"); i++) {
        RunFrames(1, 0.2);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_TRUE(isWritten("Ada"));
}

TEST_F(SaveGameManagerTest, AfterANewBeginningThingsCanBeReachedAgain)
{
    Instantiate(Content::Load<Object>("missions/MissionManager"));
    auto& stunts = Object::Create("StuntManager").AddComponent<StuntManager>();
    const Mission& mission = *MissionManager::Instance()->mainMissions[0];
    SaveGameManager::CreateMission(mission.MissionId(), mission.Units(), mission.Sorting());
    SaveGameManager::UpdateBestDistance(mission.MissionId(), 900);
    int most = stunts.MaxCombo();
    StuntManager::IncreaseMaxCombo(9);
    SaveGameManager::ResetProgress();
    EXPECT_EQ(stunts.MaxCombo(), most);
    EXPECT_EQ(SaveGameManager::GetBestDistance(mission.MissionId()), 0);
    SaveGameManager::UpdateBestDistance(mission.MissionId(), 40);
    EXPECT_EQ(SaveGameManager::GetBestDistance(mission.MissionId()), 40);
}

TEST_F(SaveGameManagerTest, AnotherCopyIsReadOnceWhenTheTitleOpens)
{
    auto& account = Object::Create("account").AddComponent<TestAccount>();
    static int replaced, synchronised;
    replaced = synchronised = 0;
    SaveGameManager::ProgressReplaced.Add([] { replaced++; });
    SaveGameManager::Synchronised.Add([] { synchronised += replaced; });
    SaveGame elsewhere;
    elsewhere.AddCoins(70, "gift");
    account.held = elsewhere.ToBytes();
    ScreenEvents::IsTitleOpen = true;
    for (int i = 0; i < 3; i++)
        GUIScreenManager::FinishedTransitionToScreen.Raise(nullptr);
    EXPECT_EQ(SaveGameManager::Coins(), 70);
    EXPECT_EQ(synchronised, 1);
    EXPECT_FALSE(SaveGameManager::IsModified());
}

TEST_F(SaveGameManagerTest, ThePlayerWhoBeganAnewMoreOftenWins)
{
    SaveGameManager::SetProperty(SaveGame::ResetProgressKey, 2);
    auto offer = [](int resets) {
        auto other = std::make_unique<SaveGame>();
        other->SetProperty(SaveGame::ResetProgressKey, resets);
        other->SetProperty("from", resets);
        SaveGameManager::Handle().Conflicts.push_back(std::move(other));
        SaveGameManager::ResolveConflict();
        EXPECT_FALSE(SaveGameManager::HasConflict());
        return SaveGameManager::GetProperty("from");
    };
    EXPECT_EQ(offer(1), 0);
    EXPECT_EQ(offer(2), 2);
}

TEST_F(SaveGameManagerTest, ThePlayerHasAName)
{
    EXPECT_EQ(SaveGameManager::LocalPlayerName(), "Torvik");
    SaveGameManager::SetLocalPlayerName("");
    EXPECT_FALSE(Preferences::HasKey("local_player_name"));
    SaveGameManager::SetLocalPlayerName("Ada\xF0\x9F\x98\x80");
    EXPECT_EQ(SaveGameManager::LocalPlayerName(), "Ada");
    SaveGameManager::SetCurrentProfileMode(ProfileMode::Temporary);
    SaveGameManager::SetProfileString("mount", "Goat");
    EXPECT_EQ(SaveGameManager::GetProfileString("mount"), "");
}

TEST_F(SaveGameManagerTest, ScoresCarryACheckValue)
{
    std::string text = SaveGameManager::GenerateScoreExtraData(0, 0, 0.9f, 0, 0, false, 0, 0, Difficulty::Easy);
    EXPECT_TRUE(text.starts_with("10-0-0-0-0-N-0-0-10-")) << text;
    text = SaveGameManager::GenerateScoreExtraData(25000, 1300, 61.5f, 37, 2, true, -1, 12, Difficulty::Hard);
    // 1300 + 25000/7 + 61 + 37 + 2 + 12 - 1300%13 - 37%11 = 4979, and 25000%10007 = 4986
    EXPECT_TRUE(text.starts_with("11373-514-3D-25-2-S-FFFFFFFF-C-2137A-")) << text;
}

// The game is killed at each step of a write in turn. The next start finds the progress of before or of after.
TEST_F(SaveGameManagerTest, AGameThatIsKilledLosesNothingOld)
{
    SaveGameManager::AddCoins(1, "old");
    SaveGameManager::Save();
    std::string before = Files::Read(Path()).value();
    int newOnes = 0, steps = 0;
    for (bool hasEnded = false; !hasEnded; steps++) {
        ASSERT_TRUE(Files::Write(Path(), before));
        Restart();
        pid_t child = fork();
        if (child == 0) {
            s_stepsUntilKilled = steps;
            Files::betweenSteps = [](const char*) {
                if (s_stepsUntilKilled-- == 0)
                    _exit(1);
            };
            SaveGameManager::AddCoins(2, "new");
            SaveGameManager::Save();
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        hasEnded = WEXITSTATUS(status) == 0;
        Restart();
        ASSERT_TRUE(SaveGameManager::Coins() == 1 || SaveGameManager::Coins() == 3) << "after step " << steps;
        newOnes += SaveGameManager::Coins() == 3;
    }
    EXPECT_GE(steps, 5);
    EXPECT_EQ(newOnes, 2);
}
