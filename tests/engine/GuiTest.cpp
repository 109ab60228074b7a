#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Label.h"
#include "engine/gui/ScrollView.h"
#include "engine/gui/TextField.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/picture/Screen.h"

#include "tests/TestGame.h"

using namespace engine;

namespace {

class TouchLog : public Component, public TouchReceiver {
    COMPONENT(TouchLog, Component)
public:
    static inline std::string log;
    static std::string Take() { return std::exchange(log, {}); }
    void OnPress(bool pressed) override { Note(pressed ? "press" : "release"); }
    void OnClick() override { Note("click"); }
    void OnDrag(Vec2) override { Note("drag"); }
    void OnDragOut() override { Note("out"); }
    void OnSelect(bool selected) override { Note(selected ? "select" : "deselect"); }

private:
    void Note(const char* what) { log += Concat(log.empty() ? "" : " ", Name(), ".", what); }
};
FIELDS(TouchLog)

class GuiTest : public TestGame {
protected:
    GuiTest()
    {
        Instantiate(Content::Load<Object>("interface/Interface"));
        panel = &Make<Panel>("panel");
        TouchLog::Take();
    }

    template <class T>
    static T& Make(std::string_view name, Object* parent = nullptr, Vec2 position = {})
    {
        Object& object = Object::Create(name, parent, false);
        object.SetLayer(Layers::Number("Interface"));
        object.GetTransform().SetPosition(Vec3(position));
        T& made = object.AddComponent<T>();
        object.SetActive(true);
        return made;
    }
    // Canvas units from the middle to pixels.
    static Vec2 Pixel(Vec2 canvas)
    {
        return canvas / Interface::PixelSizeAdjustment() + Vec2{float(Screen::Width()), float(Screen::Height())} / 2;
    }
    static void Click(Vec2 canvas)
    {
        Input::BeginTouch(Touch::Mouse, Pixel(canvas));
        RunFrames(1);
        Input::EndTouch(Touch::Mouse);
        RunFrames(1);
    }

    Panel* panel;
};

TEST_F(GuiTest, TheForemostWidgetGetsThePressAndEmptySpaceTheRest)
{
    auto& back = Make<Widget>("back", &panel->GetObject());
    back.SetSize(400, 400);
    auto& front = Make<Widget>("front", &panel->GetObject(), {100, 0});
    front.SetSize(200, 200);
    front.SetDepth(5);
    Object& rest = Object::Create("rest");
    for (Object* object : {&back.GetObject(), &front.GetObject(), &rest})
        object->AddComponent<TouchLog>();
    Interface::SetFallThrough(&rest);

    Click({100, 0});
    EXPECT_EQ(TouchLog::Take(), "front.press front.select front.release front.click");
    Click({-100, 0});
    EXPECT_EQ(TouchLog::Take(), "back.press front.deselect back.select back.release back.click");
    Input::BeginTouch(1, Pixel({100, 0}));
    RunFrames(1);
    EXPECT_FALSE(Controls::IsHeld(10));
    Input::MoveTouch(1, Pixel({600, 0}));
    RunFrames(1);
    Input::EndTouch(1);
    RunFrames(1);
    EXPECT_EQ(TouchLog::Take(), "front.press front.drag front.out front.release");
    // On a slow computer a quick finger has left before the frame in which it came.
    Input::BeginTouch(1, Pixel({100, 0}));
    Input::MoveTouch(1, Pixel({-100, 0}));
    RunFrames(1);
    Input::EndTouch(1);
    RunFrames(1);
    EXPECT_EQ(TouchLog::Take(), "front.press front.drag front.out front.release");
    Input::BeginTouch(1, Pixel({600, 0}));
    RunFrames(1);
    EXPECT_TRUE(Controls::IsHeld(10));
    EXPECT_EQ(TouchLog::Take(), "rest.press");
    Input::EndTouch(1);

    // Nothing can be pressed that a panel clips away, or that has faded out with it.
    panel->clips = true;
    panel->clipSize = {300, 300};
    Click({180, 0});
    EXPECT_EQ(TouchLog::Take(), "rest.release rest.press rest.release");
    panel->clips = false;
    panel->SetAlpha(0);
    Click({100, 0});
    EXPECT_EQ(TouchLog::Take(), "rest.press rest.release");
    // A widget that hasn't popped up yet has scale 0, and isn't hit by every press.
    panel->SetAlpha(1);
    front.GetTransform().SetScale(Vec3());
    Click({-600, -300});
    EXPECT_EQ(TouchLog::Take(), "rest.press rest.release");
}

TEST_F(GuiTest, AFingerMeansTheSmallButtonThatItJustMisses)
{
    auto make = [this](const char* name, Vec2 position, int size, int depth) {
        auto& widget = Make<Widget>(name, &panel->GetObject(), position);
        widget.SetSize(size, size);
        widget.SetDepth(depth);
        widget.GetObject().AddComponent<TouchLog>();
    };
    make("behind", {-500, 0}, 100, 0);
    make("sheet", {}, 1200, 1);
    make("left", {0, 0}, 100, 2);
    make("right", {200, 0}, 100, 2);
    make("large", {200, 300}, 400, 2);
    const std::pair<Vec2, const char*> cases[] = {{{80, 0}, "left"},
                                                  {{130, 0}, "right"},
                                                  {{320, 0}, "right"},
                                                  {{360, 0}, "sheet"},
                                                  {{-400, 0}, "sheet"},
                                                  // A button that is really hit counts before a small one near by.
                                                  {{200, 110}, "large"}};
    for (auto [place, name] : cases)
        EXPECT_EQ(Interface::FindAt(Pixel(place))->Name(), name) << place.x;
}

TEST_F(GuiTest, ThingsInTheWorldAreTouchedBehindTheWidgets)
{
    auto& camera = Object::Create("eye").AddComponent<Camera>();
    camera.GetTransform().SetPosition({0, 0, -10});
    auto box = [&](const char* name, Vec3 position) {
        Object& object = Object::Create(name);
        object.GetTransform().SetPosition(position);
        object.AddComponent<TouchLog>();
        object.AddComponent<TouchBox>().camera = &camera;
    };
    box("far", {0, 0, 5});
    box("near", {0, 0, 0});
    box("behind", {0, 0, -20});
    auto& widget = Make<Widget>("widget", &panel->GetObject());
    widget.SetSize(20, 20);
    widget.GetObject().AddComponent<TouchLog>();
    Click({0, 0});
    EXPECT_EQ(TouchLog::Take(), "widget.press widget.select widget.release widget.click");
    Click({60, 0});
    EXPECT_EQ(TouchLog::Take(), "near.press widget.deselect near.select near.release near.click");
    // Widgets may stand in the world, too. Like boxes that name no camera they are touched through that of their layer.
    auto& board = Object::Create("board").AddComponent<Panel>();
    board.GetTransform().SetPosition({0, 0, -3});
    board.GetTransform().SetScale(0.01f);
    Object& sign = Object::Create("sign", &board.GetObject());
    sign.AddComponent<Widget>().SetSize(150, 150);
    sign.AddComponent<TouchLog>();
    RunFrames(1);
    Click({60, 0});
    EXPECT_EQ(TouchLog::Take(), "sign.press near.deselect sign.select sign.release sign.click");
    auto area = Interface::AreaOf(sign);
    ASSERT_TRUE(area);
    EXPECT_NEAR(area->Center().x, float(Screen::Width()) / 2, 1);
    EXPECT_NEAR(area->height, 1.5f / 7 / (2 * std::tan(20 * DegToRad)) * float(Screen::Height()), 1);
    board.GetObject().SetActive(false);
    camera.SetEnabled(false);
    Click({160, 0});
    EXPECT_EQ(TouchLog::Take(), "");
}

TEST_F(GuiTest, LabelsKnowTheirSizeAtOnce)
{
    auto& label = Make<Label>("label", &panel->GetObject());
    label.SetOverflow(Label::Overflow::ResizeFreely);
    label.SetFontSize(50);
    label.SetText("Wide");
    float width = label.PrintedSize().x;
    EXPECT_GT(width, 80);
    EXPECT_EQ(label.Width(), int(std::ceil(width)));
    label.SetText("Wide\nWide");
    EXPECT_FLOAT_EQ(label.PrintedSize().x, width);
    label.SetFontSize(100);
    EXPECT_NEAR(label.PrintedSize().x, width * 2, 0.5f);

    label.SetOverflow(Label::Overflow::ResizeHeight);
    label.SetSize(300, 10);
    label.SetText("one two three four five six");
    EXPECT_LE(label.PrintedSize().x, 300.5f);
    EXPECT_GT(label.Height(), 300);
    label.SetOverflow(Label::Overflow::ShrinkContent);
    label.SetSize(300, 100);
    EXPECT_LE(label.PrintedSize().y, 100.5f);
    // The text's own width, however it stands in its rectangle.
    label.SetFontSize(50);
    label.SetSize(2000, 100);
    label.SetText("Wide");
    EXPECT_NEAR(label.PrintedSize().x, width, 0.5f);
    label.SetOverflow(Label::Overflow::ClampContent);
    label.SetSize(200, 130);
    label.SetText("one two three four five six");
    EXPECT_LE(label.PrintedSize().y, 130);
    EXPECT_GT(label.PrintedSize().y, 100);
    // Another font takes effect at once.
    float before = label.PrintedSize().x;
    Content::Load<Font>("interface/fonts/General")->replacement = Content::Load<Font>("interface/fonts/Shout");
    Font::Changed.Raise();
    EXPECT_NE(label.PrintedSize().x, before);

    label.SetTerm("TEST_COINS", {5, "Ada"});
    EXPECT_EQ(label.GetText(), "5 coins\nfor Ada");
    Language::Set("de");
    EXPECT_EQ(label.GetText(), "5 Münzen\nfür Ada");
}

TEST_F(GuiTest, WhatFollowsANumberStandsStillWhileItCounts)
{
    for (const char* font : {"interface/fonts/Text", "interface/fonts/Shout"}) {
        SCOPED_TRACE(font);
        TextStyle style{Content::Load<Font>(font), 50};
        EXPECT_NE(LayoutText("1,111 m", style).size.x, LayoutText("4,000 m", style).size.x);
        style.evenDigits = true;
        EXPECT_FLOAT_EQ(LayoutText("1,111 m", style).size.x, LayoutText("4,000 m", style).size.x);
    }
}

TEST_F(GuiTest, NoWordStandsAloneBelowTheOthers)
{
    TextStyle style{Content::Load<Font>("interface/fonts/Text"), 50};
    for (const char* text : {"Keep your head out of the snow!", "Lande insgesamt 3-mal kopfüber"}) {
        SCOPED_TRACE(text);
        style.wrapWidth = 0;
        float whole = LayoutText(text, style).size.x;
        style.wrapWidth = whole - 1;
        TextLayout layout = LayoutText(text, style);
        EXPECT_EQ(layout.lineCount, 2);
        EXPECT_LT(layout.size.x, 0.65f * whole);
        // Each paragraph is wrapped by itself.
        EXPECT_EQ(LayoutText(Concat(text, "\n", text, text), style).lineCount, 2 + 3);
    }
}

TEST_F(GuiTest, NamesInOtherLettersBorrowAFontOfThisComputer)
{
    TextStyle style{Content::Load<Font>("interface/fonts/Text"), 50};
    // Content names no font that has these, but one is there wherever the game is.
    const char *name = "\U0001d5a0\U0001d5bd\U0001d5ba", *mixed = "Mira\U0001d5a0";
    // Beside other letters, too, borrowed ones are as wide the first time as ever after.
    float width = LayoutText(mixed, style).size.x;
    EXPECT_EQ(LayoutText(mixed, style).size.x, width);
    TextLayout layout = LayoutText(name, style);
    ASSERT_EQ(layout.letters.size(), 3u);
    for (const TextLayout::Letter& letter : layout.letters)
        EXPECT_NE(letter.placed.glyph, 0u);
    // None of the fonts that the tests may use has the character for snow.
    EXPECT_EQ(LayoutText("雪", style).letters.at(0).placed.glyph, 0u);
    EXPECT_EQ(LayoutText(name, style).size.x, layout.size.x);
}

TEST_F(GuiTest, TextRunsBothWays)
{
    const Font* font = Content::Load<Font>("interface/fonts/Text");
    auto xOf = [&](const TextLayout& layout, size_t letter) { return layout.letters[letter].position.x; };
    TextStyle style{font, 50};
    // Letters in the order in which they are drawn: alef stands right of bet, and digits within run to the right.
    TextLayout layout = LayoutText("a אב 12", style);
    EXPECT_LT(layout.pens[0], layout.pens[1]);
    EXPECT_GT(layout.pens[2], layout.pens[4]);
    float width = LayoutText("אב", style).size.x;
    EXPECT_FLOAT_EQ(LayoutText("אב ", style).size.x, width);
    EXPECT_FLOAT_EQ(xOf(LayoutText("אב ", style), 0), xOf(LayoutText("אב", style), 0));
    // Bytes that aren't text at all do no harm.
    EXPECT_GE(LayoutText("\xff\xe2\x82 {0} [b]%s", style).size.x, 0);
}

TEST_F(GuiTest, WidgetsGoWithTheirPanels)
{
    auto& other = Make<Panel>("other");
    auto& widget = Make<Widget>("widget", &panel->GetObject());
    widget.GetObject().AddComponent<TouchLog>();
    auto& rival = Make<Widget>("rival", &panel->GetObject());
    rival.GetObject().AddComponent<TouchLog>();
    rival.SetDepth(50);
    Click({0, 0});
    EXPECT_EQ(TouchLog::Take(), "rival.press rival.select rival.release rival.click");
    // Panels don't mix: the whole of one is in front of the other.
    widget.GetObject().SetParent(&other.GetObject());
    RunFrames(1);
    EXPECT_EQ(widget.GetPanel(), &other);
    Click({0, 0});
    EXPECT_EQ(TouchLog::Take(), "widget.press rival.deselect widget.select widget.release widget.click");
    panel->depth = 1;
    RunFrames(1);
    Click({0, 0});
    EXPECT_EQ(TouchLog::Take(), "rival.press widget.deselect rival.select rival.release rival.click");
    // One that was switched off comes back with all that is in it.
    panel->SetEnabled(false);
    RunFrames(1);
    Click({0, 0});
    panel->SetEnabled(true);
    TouchLog::Take();
    Click({0, 0});
    EXPECT_EQ(TouchLog::Take(), "rival.press widget.deselect rival.select rival.release rival.click");
    rival.GetObject().SetActive(false);
    EXPECT_EQ(Interface::Selected(), nullptr);
}

TEST_F(GuiTest, AnchorsFollowTheCanvasAndOtherWidgets)
{
    float canvas = Widget::CanvasHeight * Screen::Aspect();
    auto& bar = Make<Widget>("bar", &panel->GetObject());
    bar.leftAnchor = Anchor{nullptr, 0, 50};
    bar.rightAnchor = Anchor{nullptr, 1, -50};
    bar.topAnchor = Anchor{nullptr, 1, -20};
    bar.SetHeight(80);
    auto& knob = Make<Widget>("knob", &panel->GetObject());
    knob.SetSize(40, 40);
    knob.leftAnchor = Anchor{&bar.GetObject(), 1, 0};
    RunFrames(2);
    EXPECT_NEAR(bar.Width(), canvas - 100, 1);
    EXPECT_NEAR(bar.GetTransform().Position().y, 1024 - 20 - 40, 1);
    EXPECT_NEAR(knob.GetTransform().Position().x, canvas / 2 - 50 + 20, 1);
    // What slides in is shifted from its place, and still follows the canvas on the way.
    bar.SetAnchorShift({0, 300});
    RunFrames(2);
    EXPECT_NEAR(bar.GetTransform().Position().y, 1024 - 20 - 40 + 300, 1);
    // A canvas that has to be wider is higher as well.
    Interface::GetCamera()->leastWidth = canvas;
    RunFrames(2);
    EXPECT_NEAR(bar.GetTransform().Position().y, 2048 - 20 - 40 + 300, 1);
    Interface::GetCamera()->leastWidth = 0;
    bar.SetAnchorShift({});
    RunFrames(2);
    // Turned over as in a mirror, the bar still lies between its anchors.
    bar.GetTransform().SetScale({-1, 1, 1});
    RunFrames(2);
    EXPECT_NEAR(bar.Width(), canvas - 100, 1);
    EXPECT_NEAR(bar.GetTransform().Position().x, 0, 1);
}

TEST_F(GuiTest, ScrollViewsGlideAndStayWithinTheirContent)
{
    auto& view = Make<ScrollView>("view", &panel->GetObject());
    view.clips = true;
    view.clipSize = {400, 400};
    for (int i = 0; i < 10; i++)
        Make<Widget>("row", &view.GetObject(), {0, -float(i) * 100}).SetSize(400, 100);
    Object& handle = Make<Widget>("handle", &view.GetObject(), {0, -450}).GetObject();
    handle.GetComponent<Widget>()->SetSize(400, 1000);
    handle.AddComponent<ScrollHandle>();
    view.ResetPosition();
    RunFrames(1);
    int finished = 0;
    view.DragFinished.Add([&finished] { finished++; });
    float start = view.ClipOffset().y;
    Input::BeginTouch(1, Pixel({0, 0}));
    RunFrames(1);
    for (int i = 1; i <= 5; i++) {
        Input::MoveTouch(1, Pixel({0, float(i) * 30}));
        RunFrames(1);
    }
    EXPECT_TRUE(view.IsDragging());
    float dragged = view.ClipOffset().y;
    EXPECT_NEAR(start - dragged, 150, 1) << "it stays under the finger";
    Input::EndTouch(1);
    RunFrames(10);
    EXPECT_EQ(finished, 1);
    EXPECT_LT(view.ClipOffset().y, dragged);
    // A finger that rests before it lets go throws nothing.
    RunFrames(120);
    Input::BeginTouch(1, Pixel({0, 0}));
    Input::MoveTouch(1, Pixel({0, -60}));
    RunFrames(30);
    float rested = view.ClipOffset().y;
    Input::EndTouch(1);
    RunFrames(30);
    EXPECT_NEAR(view.ClipOffset().y, rested, 1);
    view.MoveRelative({0, 5000});
    view.RestrictWithinBounds(false);
    RunFrames(120);
    EXPECT_NEAR(view.ClipRect().y, view.ContentBounds().min.y, 1);
    // Filled while its panel hasn't popped in yet, a view stays where it was made.
    panel->GetTransform().SetScale(0);
    view.ResetPosition();
    view.RestrictWithinBounds(true);
    panel->GetTransform().SetScale(1);
    EXPECT_EQ(view.GetTransform().Position().y, 0);
}

TEST_F(GuiTest, TextIsTypedIntoAField)
{
    auto& label = Make<Label>("name", &panel->GetObject());
    label.SetSize(600, 100);
    auto& field = label.GetObject().AddComponent<TextField>();
    field.maxLength = 5;
    field.filter = [](char32_t letter, const std::string&) { return letter != U'x'; };
    std::string events;
    field.Focused.Add([&] { events += "focus "; });
    field.Changed.Add([&](const std::string& text) { events += text + " "; });
    field.Blurred.Add([&] { events += "blur "; });
    Click({0, 0});
    Input::TypeText("Zxoë");
    Input::PressKey(Key::Left, true);
    Input::PressKey(Key::Backspace, true);
    Input::TypeText("abcdef");
    EXPECT_EQ(field.GetText(), "Zabcë");
    // Keys that write do nothing else.
    Input::PressKey(Key::Space, true);
    RunFrames(1);
    EXPECT_FALSE(Controls::IsHeld(10));
    EXPECT_EQ(Controls::Scheme(), ControlScheme::Touch);
    Click({800, 800});
    EXPECT_EQ(events, "focus Zoë Zë Zabcë blur ");
    EXPECT_EQ(label.GetText(), "Zabcë");
    EXPECT_EQ(Interface::Selected(), nullptr);

    // Chosen with keys, a submit begins the writing and the next one ends it.
    field.maxLength = 0;
    field.SetText("");
    Controls::SetScheme(ControlScheme::Controller);
    Interface::Select(&field.GetObject());
    field.OnPress(true);
    EXPECT_FALSE(field.HasFocus());
    field.OnPress(false);
    EXPECT_TRUE(field.HasFocus());
    Input::TypeText("a\nb\t");
    EXPECT_EQ(field.GetText(), "ab");
    field.hasLines = true;
    Input::PressKey(Key::Return, true);
    Input::TypeText("c");
    EXPECT_EQ(field.GetText(), "ab\nc");
    // At either end there is nothing to take away.
    for (Key key : {Key::Delete, Key::Home, Key::Backspace, Key::Left, Key::Delete, Key::Right, Key::Delete})
        Input::PressKey(key, true);
    EXPECT_EQ(field.GetText(), "bc");
    field.hasLines = false;
    Input::PressKey(Key::Return, true);
    EXPECT_FALSE(field.HasFocus());
}

} // namespace
