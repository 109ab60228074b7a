#include "engine/system/EnumNames.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "engine/system/Random.h"
#include "engine/system/Text.h"

#include "tests/TestGame.h"

#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

class SystemTest : public TestGame {
public:
    enum class Small : uint8_t { None, One, Many = 200 };
    enum class Wide { Below = -1, Zero, Highest = 1 << 30 };
};

static int s_stepsToLive;

// The process ends at each step of a write in turn: the next reader finds the old or the new file, whole.
TEST_F(SystemTest, AWriteThatIsCutOffLeavesAWholeFile)
{
    std::string path = Files::InData("file");
    std::string before(3000000, 'a');
    std::string after(2000000, 'b');
    int newOnes = 0, steps = 0;
    for (bool hasEnded = false; !hasEnded; steps++) {
        ASSERT_TRUE(Files::Write(path, before));
        pid_t child = fork();
        if (child == 0) {
            s_stepsToLive = steps;
            Files::betweenSteps = [](const char*) {
                if (s_stepsToLive-- == 0)
                    _exit(1);
            };
            Files::Write(path, after);
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        hasEnded = WEXITSTATUS(status) == 0;
        std::string found = Files::Read(path).value_or("");
        ASSERT_TRUE(found == before || found == after) << "after step " << steps;
        newOnes += found == after;
    }
    EXPECT_GE(steps, 5);
    EXPECT_EQ(newOnes, 2);
    EXPECT_FALSE(Files::Write(Files::InData("no/such/folder"), "x"));
    EXPECT_NE(TakeErrors(), "");
}

TEST_F(SystemTest, PreferencesLastAndKeepTheirKinds)
{
    Preferences::SetInt("count", 0);
    Preferences::SetFloat("ratio", 0.1f);
    Preferences::SetString("a\tb", "two\nlines\\ and\ttabs");
    Game::End();
    Game::Begin();
    EXPECT_TRUE(Preferences::HasKey("count"));
    EXPECT_EQ(Preferences::GetInt("count", 5), 0);
    EXPECT_EQ(Preferences::GetFloat("ratio"), 0.1f);
    EXPECT_EQ(Preferences::GetString("a\tb"), "two\nlines\\ and\ttabs");
    EXPECT_EQ(Preferences::GetInt("ratio", 7), 7);
    Preferences::DeleteKey("count");
    EXPECT_TRUE(Preferences::Save());
    EXPECT_EQ(Preferences::GetInt("count", 5), 5);
}

TEST_F(SystemTest, ChancePicksEachOfAList)
{
    std::map<std::string, int> picked;
    for (int i = 0; i < 600; i++)
        picked[Random::Pick(std::vector<std::string>{"a", "b", "c"})]++;
    EXPECT_EQ(picked.size(), 3u);
    EXPECT_GT(picked["a"] * picked["b"] * picked["c"], 150 * 150 * 150);
    EXPECT_EQ(Random::Pick(std::vector<std::string>()), "");
}

// Each compiler writes the text that they are read from in its own way.
TEST_F(SystemTest, EnumeratorsHaveTheirNames)
{
    auto list = []<class E>(E) {
        std::string text;
        for (const Enumerator& one : Enumerators<E>())
            text += Concat(one.name, " ", one.value, ", ");
        return text;
    };
    EXPECT_EQ(list(Small()), "None 0, One 1, Many 200, ");
    EXPECT_EQ(list(Wide()), "Below -1, Zero 0, Highest 1073741824, ");
}

TEST_F(SystemTest, TwoCopiesDontShareAFolder)
{
    pid_t child = fork();
    if (child == 0)
        _exit(Files::UseDataFolder(Folder()) ? 0 : 7);
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), 7);
}
