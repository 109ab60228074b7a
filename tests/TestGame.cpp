#include "tests/TestGame.h"

#include "engine/system/Files.h"
#include "engine/system/Log.h"

#include <filesystem>
#include <unistd.h>

using namespace engine;

static std::string s_errors;

static void CollectErrors(Severity severity, std::string_view line)
{
    if (severity == Severity::Error)
        s_errors += Concat(line, "\n");
}

TestGame::TestGame()
{
    std::filesystem::remove_all(Folder());
    Files::UseDataFolder(Folder());
    s_errors.clear();
    Log::SetTerminal(false);
    Log::AddListener(CollectErrors);
    App::SetHeadless();
    Game::Begin();
}

TestGame::~TestGame()
{
    Game::End();
    Log::RemoveListener(CollectErrors);
    Log::SetTerminal(true);
    // An error that the test didn't expect is a failure.
    EXPECT_EQ(s_errors, "");
    std::filesystem::remove_all(Folder());
}

void TestGame::RunFrames(int count, double seconds)
{
    for (int i = 0; i < count; i++) {
        Time::AdvanceManualClock(seconds);
        Frame::Run();
    }
}

std::string TestGame::TakeErrors() { return std::exchange(s_errors, {}); }

const std::string& TestGame::Folder()
{
    static const std::string folder =
        (std::filesystem::temp_directory_path() / Concat("vantrel-test-", getpid())).string();
    return folder;
}
