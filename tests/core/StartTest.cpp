// From the first frame to the first screen.
#include "core/AnalyticsManager.h"
#include "core/AppInfo.h"
#include "core/GameManager.h"
#include "core/Pool.h"
#include "core/RandomUtils.h"
#include "core/TimeScaleManager.h"
#include "engine/content/Fields.h"
#include "engine/language/Language.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "tests/TestGame.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/SplashLoader.h"
#include "world/Location.h"

using namespace vantrel;

namespace {

// Notes, as it is destroyed, whether the whole game ends: then nobody has to put anything away.
class LastGuest : public Component {
    COMPONENT(LastGuest, Component)
public:
    static inline bool hasQuit = false;

protected:
    void OnDestroyed() override { hasQuit = GameManager::HasApplicationQuit(); }
};
FIELDS(LastGuest)

class StartTest : public TestGame {
protected:
    static int Count(std::string_view name)
    {
        return int(std::count_if(Object::Roots().begin(), Object::Roots().end(),
                                 [&](Object* root) { return root->Name() == name && root->IsActiveInHierarchy(); }));
    }
};

} // namespace

TEST_F(StartTest, TheGameStartsUpToItsFirstScreen)
{
    Time::SetScale(0.5f);
    App::SetDisplayRefresh(75);
    Ref<Object> start = Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(2);
    EXPECT_EQ(App::TargetFrameRate(), 75);
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_EQ(Pool::Instance(), nullptr);
    int frames = 0;
    while (start && frames++ < 60)
        RunFrames();
    EXPECT_LT(frames, 60);
    ASSERT_NE(GUIScreenManager::CurrentScreen(), nullptr);
    EXPECT_TRUE(GUIScreenManager::CurrentScreen()->IsOpen());
    for (const char* name : {"Pool", "TimeScaleManager", "GameManager", "Screens", "Terrain"})
        EXPECT_EQ(Count(name), 1) << name;
    EXPECT_EQ(AnalyticsManager::Instance()->GetObject().Parent(), &PlatformManager::Instance()->GetObject());
    std::string story = Files::Read(Files::InData("analytics.log")).value_or("");
    EXPECT_NE(story.find("app_start: build " + AppInfo::Version()), story.npos) << story;
}

TEST_F(StartTest, SpeaksTheLanguageThatThePlayerHasChosen)
{
    Preferences::SetString("language", "de");
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(60);
    EXPECT_EQ(Language::Current().code, "de");
}

TEST_F(StartTest, WithoutItsManagersItSaysSo)
{
    Object& start = Object::Create("Start");
    auto& loader = start.AddComponent<SplashLoader>();
    for (const char* address : {"core/Nothing", "core/Pool"})
        loader.managerAssetRefs.push_back({address});
    RunFrames(10);
    EXPECT_NE(Pool::Instance(), nullptr);
    EXPECT_EQ(App::ExitStatus(), 1);
    std::string errors = TakeErrors();
    EXPECT_NE(errors.find("without core/Nothing"), errors.npos) << errors;
    EXPECT_NE(errors.find("without a screen manager"), errors.npos) << errors;
}

TEST_F(StartTest, TheFirstMakerOfANameWins)
{
    EXPECT_FALSE(GameManager::ApplicationHasFocus());
    Object::Create("Pool");
    Object& made = Object::Create("GameManager", &Object::Create("all"), false);
    auto& manager = made.AddComponent<GameManager>();
    manager.managerPrefabs.push_back(nullptr);
    for (const char* address : {"core/Pool", "core/TimeScaleManager", "core/TimeScaleManager"})
        manager.managerPrefabs.push_back(Content::Load<Object>(address));
    Random::Seed(7);
    made.SetActive(true);
    EXPECT_EQ(Pool::Instance(), nullptr);
    ASSERT_EQ(made.Parent()->Children().size(), 2u);
    EXPECT_EQ(made.Parent()->Children()[1], &TimeScaleManager::Instance()->GetObject());
    EXPECT_EQ(RandomUtils::InitialState(), Random::GetState());

    EXPECT_TRUE(GameManager::ApplicationHasFocus());
    App::SetFocus(false);
    EXPECT_FALSE(GameManager::ApplicationHasFocus());
    App::SetFocus(true);
    EXPECT_TRUE(GameManager::ApplicationHasFocus());
}

TEST_F(StartTest, TheTitleComesWithTheWorld)
{
    Object::Create("TimeScaleManager").AddComponent<TimeScaleManager>();
    TimeScaleManager::SetTimeScale("game_dead", 0.3f);
    auto& manager = Object::Create("GameManager").AddComponent<GameManager>();
    EXPECT_EQ(Time::Scale(), 1);
    std::string states;
    manager.OnStateChanged.Add({[&](GameManager::State state) { states += Concat(int(state)); }});
    RunFrames(3);
    EXPECT_TRUE(manager.Initialising());
    Location::Load(&Object::Create("Location").AddComponent<Location>());
    RunFrames(3);
    EXPECT_FALSE(manager.Initialising());
    manager.SetState(GameManager::State::Title);
    manager.SetEnabled(false);
    manager.SetEnabled(true);
    EXPECT_EQ(states, "10");
}

TEST_F(StartTest, ObjectsThatGoWithTheGameKnowIt)
{
    Object::Create("GameManager").AddComponent<GameManager>();
    DestroyNow(&Object::Create("early").AddComponent<LastGuest>());
    EXPECT_FALSE(LastGuest::hasQuit);
    Object::Create("late").AddComponent<LastGuest>();
    Game::End();
    EXPECT_TRUE(LastGuest::hasQuit);
    Game::Begin();
    EXPECT_FALSE(GameManager::HasApplicationQuit());
}
