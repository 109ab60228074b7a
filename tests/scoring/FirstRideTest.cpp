// What the commentator says at the start of a ride, in the whole game.
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/system/Preferences.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "scoring/comments/CommentManager.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/LessonComments.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class FirstRideTest : public TestGame {
protected:
    FirstRideTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        for (int i = 0; i < 1200 && GUIScreenManager::CurrentScreen() != GUIScreen::Get<GUIScreen_Title>(); i++)
            RunFrames();
        RunFrames(60);
    }
    // All that he says in this many seconds, each line with a dash before it.
    static std::string Listen(float seconds)
    {
        std::string all, last;
        for (int frame = 0; frame < int(seconds * 60); frame++) {
            RunFrames();
            auto* piece = GUIPiece::Get<GUIPiece_Commentator>();
            std::string line = piece->IsShowing() ? piece->messageText->GetText() : "";
            if (line != last && !line.empty())
                all += "- " + line;
            last = line;
        }
        return all;
    }
    static bool Has(const std::string& speech, const char* term)
    {
        return speech.find("- " + Language::Translate(term)) != std::string::npos;
    }
};

} // namespace

// The first stone comes after 6.5 s, the first ramp after 9.4: there are two seconds to read how to flip.
TEST_F(FirstRideTest, TeachesInTimeForTheFirstStoneAndTheFirstRamp)
{
    Mission::Instance()->Begin();
    std::string before = Listen(4.5f);
    EXPECT_TRUE(Has(before, "TALK_FIRST_1"));
    EXPECT_TRUE(Has(before, "TALK_JUMP_1") || Has(before, "TALK_JUMP_2")) << before;
    EXPECT_TRUE(Has(Listen(2.8f), "TALK_FLIP_1"));
}

TEST_F(FirstRideTest, TeachesNobodyWhatHeHasDone)
{
    Mission::Instance()->Begin();
    Listen(2);
    ASSERT_TRUE(Player::Instance());
    Input::PressKey(Key::Space, true);
    RunFrames(4);
    Input::PressKey(Key::Space, false);
    Player::Backflipped.Raise(*Player::Instance());
    std::string speech = Listen(12);
    for (const char* term : {"TALK_JUMP_1", "TALK_JUMP_2", "TALK_JUMP_3", "TALK_FLIP_1"})
        EXPECT_FALSE(Has(speech, term)) << speech;
}

TEST_F(FirstRideTest, AGreetingMayAskForSilenceOrForACostumeAndTellsNobodyWhatHeKnows)
{
    CommentManager& comments = *CommentManager::Instance();
    comments.ForAllComments([](Comment& comment) { Preferences::SetInt(comment.Name(), 9999); });
    Object& templates = Object::Create("templates", nullptr, false);
    auto greets = [&](const char* name, const char* term) -> Comment_Intro& {
        auto& comment = Object::Create(name, &templates).AddComponent<Comment_Intro>();
        comment.messageChains.push_back({{{.text = {term}}}});
        comment.delay = 0.2f;
        return comment;
    };
    Comment_Intro& quiet = greets("Quiet", "TALK_QUIET_1");
    quiet.noSoundOnly = true;
    Comment_Intro& dressed = greets("Dressed", "TALK_AGAIN_2");
    dressed.requiredItem = ItemManager::Instance()->GetItemSet("costume")->items.back();
    Comment_Intro& plain = greets("Plain", "TALK_AGAIN_4");
    plain.delay = 0.4f;
    plain.ownRidesOnly = true;
    Comment_Intro& known = greets("Known", "TALK_SIXTH_1");
    known.delay = 0.1f;
    known.knownProperty = "found";
    SaveGameManager::SetProperty("found", 1);
    comments.commonComments = {&quiet, &dressed, &plain, &known};

    SoundManager::Instance()->SetSFXEnabled(true);
    Mission::Instance()->Begin();
    EXPECT_EQ(Listen(4), "- " + Language::Translate("TALK_AGAIN_4"));
    Mission::Instance()->Restart();
    SoundManager::Instance()->SetSFXEnabled(false);
    SoundManager::Instance()->SetMusicEnabled(false);
    EXPECT_EQ(Listen(6), "- " + Language::Translate("TALK_QUIET_1"));
}
