// Buttons by touch and by keys, without screens around them, and what fingers do on an area.
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/picture/Screen.h"
#include "tests/TestGame.h"
#include "ui/core/GUIButtonKinds.h"
#include "ui/core/GUIInput.h"

using namespace vantrel;

namespace {

class ButtonsTest : public TestGame {
protected:
    ButtonsTest()
    {
        Instantiate(Content::Load<Object>("interface/Interface"));
        panel = &Object::Create("panel");
        panel->SetLayer(Layers::Number("Interface"));
        panel->AddComponent<Panel>();
    }
    template <class T = GUIButton>
    T& Make(Vec2 position, Object* parent = nullptr)
    {
        Object& object = Object::Create(Concat("button", ++count), parent ? parent : panel, false);
        object.SetLayer(panel->Layer());
        object.GetTransform().SetPosition(Vec3(position));
        auto& sprite = object.AddComponent<Sprite>();
        T& button = object.AddComponent<T>();
        button.sprite = &sprite;
        button.SetTheme(Content::Load<GUIButtonTheme>("interface/themes/Yellow"));
        object.SetActive(true);
        button.Clicked.Add([this](GUIButton&) { clicks++; });
        return button;
    }
    GUITouchInteraction& MakeTouchArea() const
    {
        Object& object = Object::Create("area", panel, false);
        object.SetLayer(panel->Layer());
        object.AddComponent<Widget>().SetSize(3000, 2000);
        auto& area = object.AddComponent<GUITouchInteraction>();
        area.dragSettings.resize(1);
        area.allowRotate = true;
        area.rotate.limit = {-400, 400};
        object.SetActive(true);
        return area;
    }
    static void Drag(const GUIButton& from, std::vector<Vec2> way)
    {
        Vec2 place = GUIButton::GetCenter(from.GetObject());
        Input::BeginTouch(1, place);
        RunFrames(1);
        for (Vec2 step : way) {
            Input::MoveTouch(1, place += step);
            RunFrames(1);
        }
        Input::EndTouch(1);
        RunFrames(1);
    }

    Object* panel;
    int count = 0;
    int clicks = 0;
};

} // namespace

TEST_F(ButtonsTest, ClickAsTheirModeSays)
{
    using Mode = GUIButton::ToggleMode;
    struct Case {
        Mode mode;
        bool isDisabled, allowsDisabled;
        int clicks; // of three taps
        GUIButton::State state;
    };
    const Case cases[] = {
        {Mode::None, false, false, 3, GUIButton::State::Normal},
        {Mode::Toggle, false, false, 3, GUIButton::State::Selected},
        {Mode::StickyToggle, false, false, 1, GUIButton::State::Selected},
        {Mode::None, true, false, 0, GUIButton::State::Normal},
        {Mode::Toggle, true, true, 3, GUIButton::State::Normal},
    };
    for (const Case& test : cases) {
        GUIButton& button = Make({0, 0});
        button.toggleMode = test.mode;
        button.SetDisabled(test.isDisabled);
        button.allowDisabledClicks = test.allowsDisabled;
        clicks = 0;
        for (int i = 0; i < 3; i++) {
            Drag(button, {});
            RunFrames(20);
        }
        EXPECT_EQ(clicks, test.clicks) << &test - cases;
        EXPECT_EQ(button.CurrentState(), test.state) << &test - cases;
        DestroyNow(&button.GetObject());
    }
}

TEST_F(ButtonsTest, ADoubleTapOnATouchpadSwitchesOnce)
{
    GUIButton& button = Make({0, 0});
    button.toggleMode = GUIButton::ToggleMode::Toggle;
    Vec2 place = GUIButton::GetCenter(button.GetObject());
    Input::BeginTouch(Touch::Mouse, place);
    RunFrames(6);
    // The touchpad tells both at once.
    Input::EndTouch(Touch::Mouse);
    Input::BeginTouch(Touch::Mouse, place);
    RunFrames(6);
    Input::EndTouch(Touch::Mouse);
    RunFrames(1);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(button.IsSelected());
}

TEST_F(ButtonsTest, ASwitchThatWasHammeredInVainHeedsTheNextPress)
{
    GUIButton& button = Make({0, 0});
    button.toggleMode = GUIButton::ToggleMode::Toggle;
    button.SetDisabled(true);
    Drag(button, {});
    button.SetDisabled(false);
    Drag(button, {});
    EXPECT_TRUE(button.IsSelected());
}

TEST_F(ButtonsTest, LookOffAlsoWhenKeysSelectThem)
{
    Input::PressKey(Key::Right, true);
    RunFrames(1);
    Input::PressKey(Key::Right, false);
    GUIButton& button = Make({0, 0});
    Interface::Select(&button.GetObject());
    EXPECT_EQ(button.sprite->SpriteName(), "Button");
    button.SetDisabled(true);
    EXPECT_EQ(button.sprite->SpriteName(), "ButtonDisabled");
    // A theme that has a look for selected buttons shows that instead.
    auto& theme = Content::MakeAsset<GUIButtonTheme>();
    theme.normalSpriteName = "Button";
    theme.normalFocusedSpriteName = "ButtonBlue";
    theme.normalDisabledSpriteName = "ButtonDisabled";
    button.SetTheme(&theme);
    EXPECT_EQ(button.sprite->SpriteName(), "ButtonBlue");
}

TEST_F(ButtonsTest, DragsCancelThem)
{
    GUIButton& plain = Make({0, 0});
    Drag(plain, {{10, 0}, {-5, 5}});
    EXPECT_EQ(clicks, 1);
    Drag(plain, {{200, 0}, {-200, 0}});
    EXPECT_EQ(clicks, 1);
    // In a list a press becomes a drag of the list, on the button itself.
    GUIButton& row = Make({0, 500});
    row.canViewBeDragged = true;
    row.GetObject().SetActive(false);
    row.GetObject().SetActive(true);
    float enough = float(Screen::Height()) * GUIButton::DragScrollViewCancelDistance;
    row.GetComponent<Widget>()->SetSize(800, 400);
    Drag(row, {{0, enough * 0.9f}});
    EXPECT_EQ(clicks, 2);
    Drag(row, {{0, enough * 1.1f}});
    EXPECT_EQ(clicks, 2);
    // A button that goes while it is pressed comes back as if nothing had been.
    Input::BeginTouch(1, GUIButton::GetCenter(plain.GetObject()));
    RunFrames(1);
    plain.GetObject().SetActive(false);
    Input::EndTouch(1);
    RunFrames(1);
    plain.GetObject().SetActive(true);
    EXPECT_EQ(plain.CurrentState(), GUIButton::State::Normal);
    EXPECT_EQ(clicks, 2);
}

TEST_F(ButtonsTest, TheSelectionFindsItsWay)
{
    GUIButton& middle = Make({0, 0});
    GUIButton& right = Make({400, 60});
    GUIButton& farRight = Make({800, 0});
    GUIButton& above = Make({50, 400});
    GUIButton& secret = Make({0, -300});
    secret.navigation.priority = -2;
    auto go = [](GUIButton& from, GUINavigationDir way) {
        Interface::Select(&from.GetObject());
        from.Navigate(way, false);
        return Interface::Selected();
    };
    EXPECT_EQ(go(middle, GUINavigationDir::Right), &right.GetObject());
    EXPECT_EQ(go(middle, GUINavigationDir::Up), &above.GetObject());
    EXPECT_EQ(go(middle, GUINavigationDir::Down), &middle.GetObject());
    middle.navigation.down = &secret.GetObject();
    EXPECT_EQ(go(middle, GUINavigationDir::Down), &secret.GetObject());
    // The way leads past a button that is switched off, to that one's own neighbour.
    middle.navigation.right = &right.GetObject();
    right.navigation.right = &farRight.GetObject();
    right.GetObject().SetActive(false);
    EXPECT_EQ(go(middle, GUINavigationDir::Right), &farRight.GetObject());

    GUIButton::SelectDefault();
    EXPECT_EQ(Interface::Selected(), &middle.GetObject());
    farRight.SetSelected(true);
    GUIButton::SelectDefault();
    EXPECT_EQ(Interface::Selected(), &farRight.GetObject());
    // A dialog keeps the selection to itself for as long as it is there.
    above.navigation.priority = 5;
    above.navigation.lockToPriority = true;
    Interface::Select(&above.GetObject());
    Interface::Select(&middle.GetObject());
    EXPECT_EQ(Interface::Selected(), &above.GetObject());
    EXPECT_TRUE(above.IsFocused());
    above.GetObject().SetActive(false);
    Interface::Select(&middle.GetObject());
    EXPECT_TRUE(middle.IsFocused());
}

TEST_F(ButtonsTest, KeysFindOnlyWhatCanBeSeen)
{
    GUIButton& first = Make({0, 0});
    GUIButton& second = Make({400, 0});
    GUIButton& third = Make({800, 0});
    auto next = [&] {
        Interface::Select(nullptr);
        Interface::Select(&first.GetObject());
        first.Navigate(GUINavigationDir::Right, false);
        return Interface::Selected();
    };
    ASSERT_EQ(next(), &second.GetObject());
    second.GetTransform().SetScale(Vec3());
    EXPECT_EQ(next(), &third.GetObject());
    // First the button hasn't been shown yet, then it is about to come.
    auto& transition = second.GetObject().AddComponent<GUITransition>();
    transition.deactivateOnHide = false;
    EXPECT_EQ(next(), &third.GetObject());
    transition.Show();
    EXPECT_EQ(next(), &second.GetObject());

    // Behind the sheet of a pop-up there is nothing to choose, nor to press.
    Object& sheet = Object::Create("sheet", panel, false);
    sheet.SetLayer(panel->Layer());
    auto& widget = sheet.AddComponent<Widget>();
    widget.SetSize(4000, 3000);
    widget.SetDepth(10);
    sheet.AddComponent<GUICatcher>();
    sheet.SetActive(true);
    GUIButton& answer = Make({0, 300});
    answer.GetComponent<Widget>()->SetDepth(11);
    GUIButton::SelectDefault();
    EXPECT_EQ(Interface::Selected(), &answer.GetObject());
    Drag(third, {});
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(Interface::Selected(), &answer.GetObject());
    Drag(answer, {});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonsTest, AMouseAtRestLeavesTheSelectionAlone)
{
    GUIButton& first = Make({0, 0});
    GUIButton& second = Make({500, 0});
    Input::MovePointer(GUIButton::GetCenter(second.GetObject()));
    RunFrames(1);
    EXPECT_EQ(Interface::Selected(), &second.GetObject());
    Input::PressKey(Key::Left, true);
    RunFrames(1);
    Interface::Select(&first.GetObject());
    // A button that comes up under the resting mouse isn't selected.
    GUIButton& third = Make({500, 0});
    third.GetComponent<Widget>()->SetDepth(9);
    RunFrames(2);
    EXPECT_EQ(Interface::Selected(), &first.GetObject());
    Input::MovePointer(GUIButton::GetCenter(second.GetObject()) + Vec2{5, 0});
    RunFrames(1);
    EXPECT_EQ(Interface::Selected(), &third.GetObject());
    // Nor is one that comes up under a mouse that was used last.
    GUIButton& fourth = Make({500, 0});
    fourth.GetComponent<Widget>()->SetDepth(12);
    RunFrames(2);
    EXPECT_EQ(Interface::Selected(), &third.GetObject());
}

TEST_F(ButtonsTest, ThePressOfANameIsOneOfItsButton)
{
    GUIButton& button = Make({0, 0});
    Object& name = Object::Create("name", &button.GetObject(), false);
    name.SetLayer(panel->Layer());
    name.GetTransform().SetPosition({500, 0, 0});
    name.AddComponent<Widget>().SetSize(300, 100);
    name.AddComponent<GUIButtonArea>().button = &button;
    name.SetActive(true);
    Vec2 place = GUIButton::GetCenter(name);
    Input::BeginTouch(1, place);
    RunFrames(1);
    EXPECT_EQ(button.CurrentState(), GUIButton::State::Pressed);
    Input::EndTouch(1);
    RunFrames(1);
    EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonsTest, TogglesKeepTheirLook)
{
    auto& toggle = Make<GUIButton_Toggle>({0, 0});
    std::string off = toggle.sprite->SpriteName();
    Drag(toggle, {});
    EXPECT_TRUE(toggle.IsToggled());
    std::string on = toggle.sprite->SpriteName();
    EXPECT_NE(on, off);
    toggle.SetFocused(!toggle.IsFocused());
    EXPECT_EQ(toggle.sprite->SpriteName(), on);
    toggle.SetToggled(false);
    EXPECT_EQ(toggle.sprite->SpriteName(), off);
}

TEST_F(ButtonsTest, FingersDragPinchAndTwist)
{
    GUITouchInteraction& area = MakeTouchArea();
    Vec2 middle{640, 360};
    float height = float(Screen::Height());

    Input::BeginTouch(1, middle);
    RunFrames(2);
    Input::MoveTouch(1, middle + Vec2{height / 4, 0});
    RunFrames(60);
    EXPECT_NEAR(area.DragX(), 0.25f, 0.01f);
    EXPECT_EQ(area.zoom, 0);
    // A second finger moves the middle of both, which isn't a drag.
    Input::BeginTouch(2, middle - Vec2{height / 4, 0});
    RunFrames(30);
    EXPECT_NEAR(area.DragX(), 0.25f, 0.01f);
    EXPECT_EQ(area.multiDragX, 0);
    Input::MoveTouch(1, middle + Vec2{height / 2, 0});
    Input::MoveTouch(2, middle - Vec2{height / 2, 0});
    RunFrames(60);
    EXPECT_NEAR(area.zoom, 0.25f, 0.01f);
    Input::MoveTouch(1, middle + Rotate({height / 2, 0}, 20));
    Input::MoveTouch(2, middle - Rotate({height / 2, 0}, 20));
    RunFrames(60);
    EXPECT_NEAR(area.rotate, -20, 1);
    Input::EndTouch(1);
    Input::EndTouch(2);
    RunFrames(2);
    // With a mouse the player turns its wheel.
    area.Reset();
    Input::MovePointer(middle);
    Input::TurnWheel(2);
    RunFrames(30);
    EXPECT_GT(area.zoom, 0.05f);
}

TEST_F(ButtonsTest, WhatClosesUnderAFingerIsLetGo)
{
    GUITouchInteraction& area = MakeTouchArea();
    Input::BeginTouch(1, {640, 360});
    RunFrames(2);
    ASSERT_TRUE(area.IsHeld());
    area.GetObject().SetActive(false);
    Input::EndTouch(1);
    RunFrames(2);
    area.GetObject().SetActive(true);
    RunFrames(2);
    EXPECT_FALSE(area.IsPressed());
}

TEST_F(ButtonsTest, FingersTwistOnWhicheverWayTheyPoint)
{
    GUITouchInteraction& area = MakeTouchArea();
    for (int fingers : {2, 3}) {
        auto each = [&](void (*tell)(int, Vec2), float angle) {
            for (int i = 1; i <= fingers; i++)
                tell(i, Vec2{640, 360} + Rotate({200, 0}, angle + 360.0f * float(i) / float(fingers)));
            RunFrames(2);
        };
        each(Input::BeginTouch, 0);
        area.Reset();
        for (float angle = 0; angle <= 300; angle += 10)
            each(Input::MoveTouch, angle);
        RunFrames(60);
        EXPECT_NEAR(area.rotate, -300, 1) << fingers;
        for (int i = 1; i <= fingers; i++)
            Input::EndTouch(i);
        RunFrames(2);
    }
}
