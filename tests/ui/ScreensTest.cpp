// The screen stack with small screens of the test's own, then the real menus by touch, keys and pad.
#include "core/TimeScaleManager.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Label.h"
#include "engine/gui/Pictures.h"
#include "engine/gui/Widget.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/language/Language.h"
#include "engine/picture/Screen.h"
#include "presentation/audio/SoundManager.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIPiece_ScreenOverlay.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/HUDPieces.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

std::string s_log;
std::string Take() { return std::exchange(s_log, {}); }
void Note(const Component& who, const char* what) { s_log += Concat(s_log.empty() ? "" : " ", who.Name(), ".", what); }

class ProbePiece : public GUIPiece {
    COMPONENT(ProbePiece, GUIPiece)
    void OnShowing() override { Note(*this, "show"); }
    void OnHiding() override { Note(*this, "hide"); }
    void OnHidden() override { Note(*this, "hidden"); }
};
FIELDS(ProbePiece)

class ProbeScreen : public GUIScreen {
    COMPONENT(ProbeScreen, GUIScreen)
public:
    std::vector<GUIGestureType> gestures;
    bool isBroken = false;
    void OnGesture(GUIGestureType gesture) override { gestures.push_back(gesture); }

private:
    void OnOpening() override
    {
        Super::OnOpening();
        Note(*this, "opening");
        if (isBroken)
            throw std::runtime_error("something is missing");
    }
    void OnOpened() override
    {
        Super::OnOpened();
        Note(*this, "opened");
    }
    void OnClosing() override
    {
        Super::OnClosing();
        Note(*this, "closing");
    }
    void OnClosed() override
    {
        Super::OnClosed();
        Note(*this, "closed");
    }
};
FIELDS(ProbeScreen)

class ScreensTest : public TestGame {
protected:
    template <class T>
    T& Make(std::string_view name)
    {
        Object& object = Object::Create(name, root, false);
        T& made = object.AddComponent<T>();
        object.SetActive(true);
        return made;
    }
    void Begin()
    {
        root = &Object::Create("screens", nullptr, false);
        auto& manager = root->AddComponent<GUIScreenManager>();
        first = &Make<ProbeScreen>("A");
        second = &Make<ProbeScreen>("B");
        third = &Make<ProbeScreen>("C");
        shared = &Make<ProbePiece>("both");
        own = &Make<ProbePiece>("own");
        first->pieces = {shared};
        second->pieces = {shared, own};
        manager.initialScreen = first;
        root->SetActive(true);
        RunFrames(40);
        Take();
    }
    static std::string Stack()
    {
        std::string names;
        for (int i = 0; i < GUIScreenManager::ScreenCount(); i++)
            names += GUIScreenManager::GetScreen(i)->Name();
        return names;
    }

    Object* root = nullptr;
    ProbeScreen *first, *second, *third;
    ProbePiece *shared, *own;
};

// The menus of the game itself.
class MenusTest : public TestGame {
protected:
    MenusTest()
    {
        Instantiate(Content::Load<Object>("demo/Slopes"));
        RunFrames(80);
    }
    static void Press(Key key)
    {
        Input::PressKey(key, true);
        RunFrames(2);
        Input::PressKey(key, false);
        RunFrames(45);
    }
    static void Tap(std::string_view name, int framesOfRest = 45)
    {
        Input::BeginTouch(Touch::Mouse, GUIButton::GetCenter(*Object::Find(name)));
        RunFrames(2);
        Input::EndTouch(Touch::Mouse);
        RunFrames(framesOfRest);
    }
    static std::string Selected() { return Interface::Selected() ? Interface::Selected()->Name() : "none"; }
};

} // namespace

TEST_F(ScreensTest, EveryOperationChangesTheStackOrRefuses)
{
    Begin();
    struct Case {
        const char* what;
        std::function<bool()> operation;
        bool result;
        const char* stack; // the top first
    };
    const Case cases[] = {
        {"push the top again", [&] { return GUIScreenManager::PushScreen(first); }, true, "A"},
        {"push", [&] { return GUIScreenManager::PushScreen(second); }, true, "BA"},
        {"pop and push what is there", [&] { return GUIScreenManager::PopAndPushScreen(first); }, false, "BA"},
        {"pop and push", [&] { return GUIScreenManager::PopAndPushScreen(third); }, true, "CA"},
        {"pop to what isn't there", [&] { return GUIScreenManager::PopToScreen(second); }, false, "CA"},
        {"pop to and push", [&] { return GUIScreenManager::PopToAndPushScreen(first, second); }, true, "BA"},
        {"pop to", [&] { return GUIScreenManager::PopToScreen(first); }, true, "A"},
        {"set several",
         [&] {
             return GUIScreenManager::SetScreens({third, second, first});
         },
         true, "CBA"},
        {"set only the top", [&] { return GUIScreenManager::SetScreens({third}); }, true, "C"},
        {"pop all and push", [&] { return GUIScreenManager::PopAllAndPushScreen(first); }, true, "A"},
        {"pop", [&] { return GUIScreenManager::PopScreen(); }, true, ""},
        {"pop nothing", [&] { return GUIScreenManager::PopScreen(); }, true, ""},
        {"pop nothing and push", [&] { return GUIScreenManager::PopAndPushScreen(second); }, true, "B"},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(test.operation(), test.result) << test.what;
        EXPECT_EQ(Stack(), test.stack) << test.what;
        RunFrames(40);
        EXPECT_FALSE(GUIScreenManager::IsBlocked()) << test.what;
    }
    EXPECT_FALSE(GUIScreenManager::PushScreen(nullptr));
    EXPECT_NE(TakeErrors().find("Cannot push null screen"), std::string::npos);
}

TEST_F(ScreensTest, TransitionsTellEveryoneInOrderAndBlockTheStack)
{
    Begin();
    GUIScreenManager::PushScreen(second);
    EXPECT_EQ(Take(), "A.closing B.opening own.show");
    EXPECT_TRUE(GUIScreenManager::IsBlocked());
    EXPECT_FALSE(GUIScreenManager::PushScreen(third));
    // Transitions run in real time, also while the game stands still.
    Time::SetScale(0);
    RunFrames(29);
    EXPECT_EQ(Take(), "");
    RunFrames(2);
    EXPECT_EQ(Take(), "A.closed B.opened");
    EXPECT_FALSE(first->GetObject().IsActive());
    // Pieces that both screens have stay as they are.
    GUIScreenManager::PopScreen();
    EXPECT_EQ(Take(), "B.closing own.hide A.opening");
    RunFrames(32);
    EXPECT_TRUE(shared->IsShowing());
    EXPECT_FALSE(own->GetObject().IsActive());
}

TEST_F(ScreensTest, AClockThatIsSetBackHoldsUpNoScreen)
{
    Begin();
    float before = first->TimeSinceOpen();
    Time::UseManualClock(Time::WallClock() - 3600);
    RunFrames(60);
    EXPECT_NEAR(first->TimeSinceOpen(), before + 1, 0.01f);
}

TEST_F(ScreensTest, WhatOnlyOneNeedsIsLoadedBetweenThem)
{
    auto& bundles = Object::Create("BundleManager", nullptr, false).AddComponent<BundleManager>();
    Ref<Bundle> blue = Content::Load<Bundle>("bundles/Blue"), red = Content::Load<Bundle>("bundles/Red");
    bundles.bundles = {blue, red};
    bundles.GetObject().SetActive(true);
    Begin();
    second->bundles = {blue};
    third->bundles = {blue, red};
    third->pieces = {shared};
    GUIScreenManager::PushScreen(second);
    EXPECT_EQ(Take(), "A.closing");
    RunFrames(90);
    EXPECT_EQ(Take(), "B.opening own.show A.closed B.opened");
    EXPECT_TRUE(bundles.IsLoaded({blue}));
    GUIScreenManager::PushScreen(third);
    RunFrames(90);
    // Where no bundle has to go first, the old screen is still closing when the new one opens.
    EXPECT_EQ(Take(), "B.closing own.hide own.hidden C.opening B.closed C.opened");
    GUIScreenManager::PopToScreen(first);
    EXPECT_EQ(Take(), "C.closing");
    RunFrames(90);
    EXPECT_EQ(Take(), "C.closed A.opening A.opened");
    EXPECT_FALSE(bundles.IsLoaded({blue}));
    EXPECT_FALSE(GUIScreenManager::IsBlocked());
}

TEST_F(ScreensTest, AScreenThatLacksSomethingIsNoTrap)
{
    Begin();
    second->isBroken = true;
    GUIScreenManager::PushScreen(second);
    RunFrames(40);
    EXPECT_NE(TakeErrors().find("something is missing"), std::string::npos);
    EXPECT_TRUE(second->IsOpen());
    EXPECT_TRUE(GUIScreenManager::PopScreen());
    RunFrames(40);
    EXPECT_TRUE(first->IsOpen());
    // Neither a screen that is gone nor a piece that is missing holds anything up.
    DestroyNow(&third->GetObject());
    EXPECT_EQ(GUIScreen::Find("C"), nullptr);
    DestroyNow(&own->GetObject());
    GUIScreenManager::PushScreen(second);
    RunFrames(40);
    EXPECT_FALSE(GUIScreenManager::IsBlocked());
    TakeErrors();
}

TEST_F(ScreensTest, PiecesComeAndGoInTheirOwnTime)
{
    Begin();
    Time::SetScale(0);
    own->minHideDuration = 0.5f;
    auto& part = Make<GUITransition>("part");
    part.GetObject().SetParent(&own->GetObject());
    auto& piece = Make<ProbePiece>("late");
    EXPECT_EQ(piece.Hide(), 0);
    EXPECT_EQ(own->Show(), 0);
    EXPECT_TRUE(own->IsShown());
    EXPECT_EQ(own->Show(), 0);
    EXPECT_FLOAT_EQ(own->Hide(), 0.5f);
    EXPECT_EQ(own->Hide(), 0);
    RunFrames(15);
    // Shown again before it has gone, a piece never was hidden.
    own->Show();
    RunFrames(60);
    EXPECT_EQ(Take(), "own.show own.hide own.show");
    own->Hide();
    RunFrames(31);
    EXPECT_EQ(Take(), "own.hide own.hidden");
    EXPECT_FALSE(own->GetObject().IsActive());
    own->Show();
    own->SnapHide();
    EXPECT_EQ(Take(), "own.show own.hide own.hidden");
}

TEST_F(ScreensTest, TransitionsMoveOnlyWhatDiffers)
{
    Time::SetScale(0);
    Object& object = Object::Create("sign", nullptr, false);
    object.GetTransform().SetPosition({30, 40, 0});
    auto& widget = object.AddComponent<Widget>();
    widget.SetColor(Color(1, 0, 0));
    auto& transition = object.AddComponent<GUITransition>();
    transition.hideColor = Color(1, 1, 1, 0);
    transition.showDelay = 0.2f;
    object.SetActive(true);
    RunFrames(1);
    EXPECT_FALSE(object.IsActive());
    EXPECT_FLOAT_EQ(transition.Show(), 0.7f);
    EXPECT_EQ(transition.Show(), 0);
    EXPECT_EQ(widget.Alpha(), 0);
    RunFrames(25);
    EXPECT_GT(widget.Alpha(), 0.1f);
    EXPECT_FALSE(transition.IsShown());
    RunFrames(20);
    EXPECT_TRUE(transition.IsShown());
    // Neither the sign's place nor the rest of its colour is touched.
    EXPECT_EQ(widget.GetColor(), Color(1, 0, 0));
    EXPECT_EQ(object.GetTransform().Position(), Vec3(30, 40, 0));
    // Told to go and to come at once, the sign stays.
    transition.Hide();
    transition.Show();
    EXPECT_EQ(widget.Alpha(), 1);
    transition.Hide();
    RunFrames(10);
    EXPECT_LT(widget.Alpha(), 1);
    // Shown again halfway out, it fades in anew.
    transition.Show();
    EXPECT_EQ(widget.Alpha(), 0);
    transition.SnapHide();
    EXPECT_FALSE(object.IsActive());
}

TEST_F(ScreensTest, WhatPopsOutDoesNotComeBackUpsideDown)
{
    Object& object = Object::Create("sign", nullptr, false);
    auto& transition = object.AddComponent<GUITransition>();
    transition.hideScale = 0;
    transition.easeType = Ease::BackOut;
    object.SetActive(true);
    RunFrames(1);
    transition.SnapShow();
    transition.Hide();
    float least = 1;
    while (transition.IsTransitioning()) {
        RunFrames(1);
        least = std::min(least, object.GetTransform().Scale().x);
    }
    EXPECT_EQ(least, 0);
}

TEST_F(ScreensTest, ThePictureOnTheCoverFadesInAndOut)
{
    auto& cover =
        *Instantiate(Content::Load<Object>("interface/pieces/Overlay"))->GetComponent<GUIPiece_ScreenOverlay>();
    float seen = 0, largestStep = 0;
    auto watch = [&] {
        for (int frame = 0; frame < 60; frame++) {
            RunFrames();
            float now = cover.container->GetObject().IsActiveInHierarchy() ? cover.iconSprite->Alpha() : 0;
            largestStep = std::max(largestStep, std::fabs(now - std::exchange(seen, now)));
        }
        return seen;
    };
    cover.SetupInfoLabel("UPDATING_SAVE_GAME", 0);
    cover.Show();
    EXPECT_EQ(watch(), 1);
    RunFrames(60);
    EXPECT_GT(cover.infoLabel->WorldCorners()[0].y, cover.iconSprite->WorldCorners()[2].y) << "it lies on the words";
    cover.Hide();
    EXPECT_EQ(watch(), 0);
    EXPECT_LT(largestStep, 0.3f);
}

TEST_F(ScreensTest, FastDragsBecomeOneSwipe)
{
    Begin();
    float inch = 100;
    auto drag = [&](Vec2 perFrame, int frames) {
        Vec2 place{600, 300};
        Input::BeginTouch(1, place);
        RunFrames(1);
        for (int i = 0; i < frames; i++) {
            Input::MoveTouch(1, place += perFrame);
            RunFrames(1);
        }
        Input::EndTouch(1);
        RunFrames(1);
    };
    drag({0.05f * inch, 0}, 40);
    EXPECT_TRUE(first->gestures.empty());
    drag({0.2f * inch, 0}, 6);
    drag({0, -0.2f * inch}, 6);
    EXPECT_EQ(first->gestures, (std::vector{GUIGestureType::SwipeRight, GUIGestureType::SwipeDown}));
}

TEST_F(MenusTest, AButtonThatIsLetGoWhileScreensChangeComesUpAgain)
{
    const GUIButton& button = *GUIScreen::Get<GUIScreen_Title>()->settingsButton;
    std::string atRest = button.sprite->SpriteName();
    Input::BeginTouch(1, GUIButton::GetCenter(button.GetObject()));
    RunFrames(2);
    EXPECT_NE(button.sprite->SpriteName(), atRest);
    GUIScreenManager::PushScreen(&Object::Create("next").AddComponent<ProbeScreen>());
    Input::EndTouch(1);
    RunFrames(2);
    EXPECT_TRUE(GUIScreenManager::IsBlocked());
    EXPECT_EQ(button.sprite->SpriteName(), atRest);
}

TEST_F(MenusTest, AreWalkedThroughByKeys)
{
    auto& title = *GUIScreen::Get<GUIScreen_Title>();
    Press(Key::Right);
    EXPECT_EQ(Selected(), "Versus");
    Press(Key::Left);
    EXPECT_EQ(Selected(), "Go");
    Press(Key::Left);
    Press(Key::Left);
    EXPECT_EQ(Selected(), "Settings");
    Press(Key::Return);
    Press(Key::Up);
    EXPECT_EQ(Selected(), "Options");
    Press(Key::Return);
    EXPECT_TRUE(title.generalSettings.transition->IsShown());
    EXPECT_EQ(Selected(), "Difficulty");
    // Escape leads back to the button where he was, and an arrow to the side folds the menu up.
    Press(Key::Escape);
    EXPECT_EQ(Selected(), "Options");
    Press(Key::Right);
    EXPECT_EQ(Selected(), "Profile");
    EXPECT_FALSE(title.settingsButton->IsSelected());
    Press(Key::Right);
    EXPECT_EQ(Selected(), "Go");
    Press(Key::Return);
    RunFrames(60);
    ASSERT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_Game>());
    Press(Key::Escape);
    ASSERT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_GamePause>());
    EXPECT_EQ(Time::Scale(), 0);
    Press(Key::Escape);
    ASSERT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_Game>());
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(MenusTest, AKeyDoesNotPressWhatTheMouseHasPassed)
{
    auto& title = *GUIScreen::Get<GUIScreen_Title>();
    auto pass = [](const GUIButton& button) {
        Input::MovePointer(GUIButton::GetCenter(button.GetObject()));
        RunFrames(2);
        EXPECT_EQ(Interface::Selected(), &button.GetObject());
        Input::MovePointer({float(Screen::Width()) / 2, float(Screen::Height()) * 0.98f});
        RunFrames(2);
    };
    Tap("Settings");
    Tap("Languages");
    pass(*title.languages.languageButtons[1].languageButton);
    Press(Key::Space);
    EXPECT_EQ(Language::Current().name, "English");
    EXPECT_TRUE(title.languages.transition->IsShown());
    Press(Key::Escape);
    // An arrow key frames what the mouse has selected, also where it leads no further.
    Tap("Settings");
    Press(Key::Left);
    EXPECT_EQ(Selected(), "Settings");
    Press(Key::Space);
    EXPECT_TRUE(title.settingsButton->IsSelected());
    // Space rides, also past the menu that is still unfolded.
    pass(*title.shopButton);
    Press(Key::Space);
    RunFrames(60);
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_Game>());
}

TEST_F(MenusTest, ADoubleClickOpensAMenu)
{
    const GUIButton& settings = *GUIScreen::Get<GUIScreen_Title>()->settingsButton;
    Tap("Settings", 9);
    Tap("Settings");
    EXPECT_TRUE(settings.IsSelected());
    Tap("Settings");
    EXPECT_FALSE(settings.IsSelected());
}

TEST_F(MenusTest, AKeyThatIsLetGoPressesNothingElse)
{
    auto& settings = *GUIScreen::Get<GUIScreen_Title>()->settingsButton;
    Tap("Settings");
    Input::PressKey(Key::Return, true);
    RunFrames(2);
    EXPECT_EQ(Selected(), "Go");
    Interface::Select(&settings.GetObject());
    Input::PressKey(Key::Return, false);
    RunFrames(2);
    EXPECT_TRUE(settings.IsSelected());
}

TEST_F(MenusTest, AreWalkedThroughByPad)
{
    // The pad's buttons, as SDL counts them.
    constexpr int a = 0, b = 1, start = 6, left = 13;
    auto press = [](int button) {
        Input::PressPadButton(button, true);
        RunFrames(2);
        Input::PressPadButton(button, false);
        RunFrames(45);
    };
    auto& title = *GUIScreen::Get<GUIScreen_Title>();
    press(left);
    press(left);
    press(b);
    EXPECT_TRUE(title.quitConfirmTransition->IsShown());
    EXPECT_EQ(Selected(), "Yes") << "what is safe comes first";
    press(b);
    EXPECT_TRUE(title.IsMainMenuShowing());
    press(a);
    RunFrames(60);
    // During a ride the pad jumps, and doesn't press the button that the mouse was left on.
    Input::MovePointer(GUIButton::GetCenter(GUIPiece::Get<GUIPiece_GamePauseToggle>()->pauseButton->GetObject()));
    RunFrames(1);
    EXPECT_NE(Selected(), "none");
    press(a);
    ASSERT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_Game>());
    press(start);
    ASSERT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_GamePause>());
    press(start);
    ASSERT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_Game>());
}

TEST_F(MenusTest, AreWalkedThroughByTouch)
{
    auto& title = *GUIScreen::Get<GUIScreen_Title>();
    Tap("Settings");
    Tap("Options");
    bool music = SoundManager::Instance()->MusicEnabled();
    Tap("Music");
    EXPECT_NE(SoundManager::Instance()->MusicEnabled(), music) << "by its name, too";
    Input::BeginTouch(Touch::Mouse, GUIButton::GetCenter(title.generalSettings.musicButton->sprite->GetObject()));
    RunFrames(2);
    Input::EndTouch(Touch::Mouse);
    RunFrames(2);
    EXPECT_EQ(SoundManager::Instance()->MusicEnabled(), music);
    Tap("Back");
    EXPECT_TRUE(title.IsMainMenuShowing());
    Tap("Languages");
    Tap("German");
    EXPECT_EQ(Language::Current().code, "de");
    EXPECT_TRUE(title.IsMainMenuShowing());
}
