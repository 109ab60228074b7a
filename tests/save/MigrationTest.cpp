// What the game's server keeps for an account comes in once, and the start waits for it, but not for ever.
#include "engine/content/Fields.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount_Test.h"
#include "save/online/OnlineClient.h"
#include "save/online/SaveGameMigrationHelper.h"

#include "tests/TestGame.h"
#include "tests/save/LocalServer.h"

using namespace vantrel;

namespace {

class MigrationTest : public TestGame {
protected:
    static constexpr const char* Id = "g 1&x=2";
    static std::string CachePath() { return Files::InData(std::string("saves/") + Id); }

    static std::string Bytes(const std::string& body)
    {
        return LocalServer::Reply(body, "Content-Type: application/octet-stream\r\n");
    }

    // Another session on this device, up to where the launcher has done its part. Returns the seconds that it waited.
    double Start(const LocalServer& server, const std::string& accountType = "GP")
    {
        Game::End();
        Game::Begin();
        Object::Create("SaveGameManager").AddComponent<SaveGameManager>();
        Object& online = Object::Create("Online", nullptr, false);
        online.AddComponent<OnlineClient>().serverAddress = server.Address() + "/api";
        account = &online.AddComponent<OnlineAccount_Test>();
        account->accountType = accountType;
        account->authenticateDelay = {0, 0};
        Preferences::SetString(account->PlayerIdKey(), Id);
        Preferences::SetInt(account->WasAuthenticatedKey(), 1);
        online.SetActive(true);
        RunFrames(3);
        EXPECT_TRUE(account->IsAuthenticated());
        SaveGameManager::Load();
        double start = Time::RealSinceStart();
        RoutineHandle begun = account->StartRoutine(SaveGameMigrationHelper::Begin());
        // The server answers by the clock on the wall.
        while (begun.IsRunning()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            RunFrames(1, 0.01);
        }
        SaveGameMigrationHelper::MergeOutstandingSaveGames();
        return Time::RealSinceStart() - start;
    }

    OnlineAccount_Test* account = nullptr;
};

} // namespace

TEST_F(MigrationTest, TheServersCopyComesInOnce)
{
    SaveGame old;
    old.AddCoins(70, "old");
    std::string bytes = old.ToBytes();
    LocalServer server([&](const std::string&) { return Bytes(bytes); });
    Start(server, "XX");
    EXPECT_EQ(server.Requests().size(), 0u);
    for (int i = 0; i < 2; i++) {
        Start(server);
        EXPECT_EQ(SaveGameManager::Coins(), 70);
        EXPECT_EQ(SaveGameManager::GetString(SaveGameMigrationHelper::MigrateAccountKey), Id);
    }
    ASSERT_EQ(server.Requests().size(), 1u);
    EXPECT_TRUE(server.Requests()[0].starts_with("GET /api/fetchsave?acc_type=GP&acc_id=g%201%26x%3D2 HTTP/"))
        << server.Requests()[0];
    // The progress of this device is lost. What it once fetched from the server is still here.
    Files::Remove(Files::InData("saves/default"));
    Start(server);
    EXPECT_EQ(SaveGameManager::Coins(), 70);
    EXPECT_EQ(server.Requests().size(), 1u);
}

TEST_F(MigrationTest, OnlyAClearAnswerIsRemembered)
{
    struct Case {
        const char* name;
        std::string reply;
        // Whether the next sessions know it as well, and don't ask again.
        bool isRemembered;
    } cases[] = {
        {"damaged", Bytes("no save game"), false},
        {"failure", LocalServer::Reply("", "", "500 No"), false},
        {"page", LocalServer::Reply("<html>Please log in</html>", "Content-Type: text/html\r\n"), false},
        {"none", Bytes(""), true},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.name);
        LocalServer server([&](const std::string&) { return one.reply; });
        Start(server);
        SaveGameManager::Save();
        Start(server);
        EXPECT_EQ(server.Requests().size(), one.isRemembered ? 1u : 2u);
        EXPECT_EQ(SaveGameManager::HasString(SaveGameMigrationHelper::MigrateAccountKey), one.isRemembered);
        EXPECT_FALSE(Files::Exists(CachePath()));
        TakeErrors();
    }
}

TEST_F(MigrationTest, TheStartWaitsSomeSeconds)
{
    SaveGame old;
    old.AddCoins(70, "old");
    std::string bytes = old.ToBytes();
    std::atomic<bool> mayAnswer = false;
    LocalServer server([&](const std::string&) {
        while (!mayAnswer)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return Bytes(bytes);
    });
    EXPECT_NEAR(Start(server), SaveGameMigrationHelper::LongestFirstWait, 0.1);
    EXPECT_NEAR(Start(server), SaveGameMigrationHelper::LongestWait, 0.1);
    EXPECT_EQ(SaveGameManager::Coins(), 0);
    mayAnswer = true;
    for (int i = 0; i < 2000 && SaveGameManager::Coins() == 0; i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        RunFrames(1, 1e-4);
        SaveGameManager::Synchronise();
    }
    EXPECT_EQ(SaveGameManager::Coins(), 70);
}
