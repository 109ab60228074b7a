#include "engine/language/Language.h"

#include "tests/TestGame.h"

#include <cstdlib>

using namespace engine;

class LanguageTest : public TestGame {};

TEST_F(LanguageTest, FormatsValuesAsTheLanguageDoes)
{
    struct {
        const char* format;
        FormatValue value;
        const char* english;
        const char* german;
    } cases[] = {
        {"{0}", 1234567, "1234567", "1234567"},
        {"{0}", 0.5f, "0.5", "0,5"},
        {"{0:N0}", 1234567, "1,234,567", "1.234.567"},
        {"{0:N0}", -999.6, "-1,000", "-1.000"},
        {"{0:N0}", -0.2, "0", "0"},
        {"{0:N2}", 1234.5, "1,234.50", "1.234,50"},
        {"{0:F1}", 1234.56, "1234.6", "1234,6"},
        {"{0:00}:{0:D3}", 7, "07:007", "07:007"},
        {"{0:#,##0.0}", 1234.56, "1,234.6", "1.234,6"},
        {"{0:P0}", 0.25, "25%", "25%"},
        {"[{0,4}|{0,-4}]", "ab", "[  ab|ab  ]", "[  ab|ab  ]"},
        {"{{{0}}}", "x", "{x}", "{x}"},
        {"{1}", "x", "{1} [ERR]", "{1} [ERR]"},
        {"{0", "x", "{0 [ERR]", "{0 [ERR]"},
        {"{0:Q}", 1, "{0:Q} [ERR]", "{0:Q} [ERR]"},
        {"{0}", "{0} stays", "{0} stays", "{0} stays"},
    };
    for (auto& c : cases) {
        Language::Set("English");
        EXPECT_EQ(FormatList(c.format, {c.value}), c.english);
        Language::Set("German");
        EXPECT_EQ(FormatList(c.format, {c.value}), c.german);
    }
}

TEST_F(LanguageTest, TermsFollowTheLanguage)
{
    int changes = 0;
    Language::Changed.Add([&changes] { changes++; });
    EXPECT_EQ(Language::Translate("TEST_COINS", 1200, "Ada"), "1,200 coins\nfor Ada");
    EXPECT_TRUE(Language::Set("German"));
    EXPECT_TRUE(Language::Set("de"));
    EXPECT_FALSE(Language::Set("Klingon"));
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Language::Translate("TEST_COINS", 1200, "Ada"), "1.200 Münzen\nfür Ada");
    EXPECT_EQ(Language::Translate("TEST_BAD", 3), "{7} Münzen [ERR]");
    EXPECT_EQ(Language::Translate("NO_SUCH"), "<NO_SUCH>");
    EXPECT_EQ(Language::Translate(""), "");
    EXPECT_TRUE(Language::IsSame("de-AT", "German"));
    EXPECT_FALSE(Language::IsSame("en", "German"));

    // Remembered for the next game.
    Game::End();
    Game::Begin();
    EXPECT_EQ(Language::Current().code, "de");
}

TEST_F(LanguageTest, BeginsWithWhatTheSystemSpeaks)
{
    const char* names[] = {"LANG", "LC_MESSAGES", "LANGUAGE", "LC_ALL"};
    struct {
        const char* values[4];
        const char* code;
    } systems[] = {
        {{"de_AT.UTF-8", "", "", ""}, "de"},
        {{"de_DE.UTF-8", "en_US.UTF-8", "", ""}, "en"},
        {{"en_US.UTF-8", "", "fr:de_DE:en", ""}, "de"},
        {{"fr_FR.UTF-8", "", "", ""}, "en"},
        {{"de_DE.UTF-8", "", "de", "C"}, "en"},
    };
    for (auto& system : systems) {
        Game::End();
        for (int i = 0; i < 4; i++)
            setenv(names[i], system.values[i], 1);
        Game::Begin();
        EXPECT_EQ(Language::Current().code, system.code) << system.values[0];
    }
}
