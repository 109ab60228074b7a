// Rows, pages, and the small parts that widgets carry.
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/input/Input.h"
#include "engine/picture/Screen.h"
#include "presentation/camera/MainCamera.h"
#include "tests/TestGame.h"
#include "ui/core/GUIAutoScroll.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUIWidgets.h"
#include "ui/demo/GUICoverFlow.h"

using namespace vantrel;

namespace {

class ListsTest : public TestGame {
protected:
    ListsTest()
    {
        Instantiate(Content::Load<Object>("interface/Interface"));
        panel = &Make<Panel>("panel").GetObject();
    }
    template <class T>
    T& Make(std::string_view name, Object* parent = nullptr, bool active = true)
    {
        Object& object = Object::Create(name, parent, false);
        object.SetLayer(Layers::Number("Interface"));
        T& made = object.AddComponent<T>();
        object.SetActive(active);
        return made;
    }
    // A button 180 high.
    GUIElement_Base& Row()
    {
        auto& row = Make<GUIElement_Base>("row", nullptr, false);
        row.GetObject().AddComponent<Widget>().SetSize(600, 180);
        row.GetObject().AddComponent<GUIButton>();
        return row;
    }
    static std::vector<float> Places(const GUIElementList& list, float Vec3::*axis)
    {
        std::vector<float> places;
        list.ForEachElement<GUIElement_Base>(
            [&](GUIElement_Base& one) { places.push_back(one.GetTransform().Position().*axis); });
        return places;
    }

    Object* panel;
};

class WideElement : public GUIElement_Base {
    COMPONENT(WideElement, GUIElement_Base)
public:
    Vec2 extra;
    Vec2 SizeOffset() const override { return extra; }
};

FIELDS(WideElement, extra)

} // namespace

TEST_F(ListsTest, ElementsStandSideBySide)
{
    using Alignment = GUIElementList::Alignment;
    struct Case {
        Alignment alignment;
        bool isReverse;
        std::vector<float> x, y;
        Vec2 extent;
    };
    const Case cases[] = {
        {Alignment::Left, false, {0, 100, 250}, {0, 0, 0}, {350, 0}},
        {Alignment::Left, true, {250, 100, 0}, {0, 0, 0}, {350, 0}},
        {Alignment::Right, false, {0, -100, -150}, {0, 0, 0}, {-250, 0}},
        {Alignment::Top, false, {0, 0, 50}, {0, -100, -200}, {50, -300}},
        {Alignment::Bottom, false, {0, 0, 50}, {0, 100, 200}, {50, 300}},
        {Alignment::CentreHorizontal, false, {-100, 0, 150}, {0, 0, 0}, {250, 0}},
        {Alignment::CentreVertical, false, {0, 0, 50}, {100, 0, -100}, {50, -200}},
        {Alignment::Custom, false, {0, 10, 70}, {0, 20, 40}, {80, 60}},
    };
    auto& element = Make<WideElement>("element", nullptr, false);
    for (const Case& test : cases) {
        auto& list = Make<GUIElementList>("list", panel, false);
        auto& widget = list.GetObject().AddComponent<Widget>();
        widget.SetSize(7, 7);
        list.elementPrefab = &element;
        list.alignment = test.alignment;
        list.elementOffset = {10, 20, 0};
        list.reverseElementOrder = test.isReverse;
        list.GetObject().SetActive(true);
        for (int i = 0; i < 3; i++)
            list.AddElement<WideElement>()->extra = {i == 1 ? 50.0f : 0.0f, 0};
        list.UpdateElementPositions();
        EXPECT_EQ(Places(list, &Vec3::x), test.x) << &test - cases;
        EXPECT_EQ(Places(list, &Vec3::y), test.y) << &test - cases;
        EXPECT_EQ(list.AccumulatedSizeOffset(), test.extent) << &test - cases;
        EXPECT_EQ(widget.Width(), test.extent.x == 0 ? 7 : int(std::fabs(test.extent.x))) << &test - cases;
    }
}

TEST_F(ListsTest, ElementsAreUsedAgain)
{
    auto& list = Make<GUIElementList>("list", panel, false);
    list.elementPrefab = &Make<WideElement>("element", nullptr, false);
    list.GetObject().SetActive(true);
    auto match = [](float x) { return [x](WideElement& one) { return one.extra.x == x; }; };
    for (int i = 0; i < 6; i++)
        list.AddElement<WideElement>()->extra.x = float(i);
    size_t made = list.GetObject().Children().size();
    EXPECT_EQ(list.RemoveAllElements<WideElement>([](WideElement& one) { return int(one.extra.x) % 2 == 1; }), 3);
    list.SortElements<WideElement>([](WideElement& a, WideElement& b) { return int(b.extra.x - a.extra.x); });
    EXPECT_EQ(list.FindElementIndex<WideElement>(match(4)), 0);
    list.MoveElement(0, 2);
    list.Swap(0, 1);
    EXPECT_EQ(list.FindElementIndex<WideElement>(match(4)), 2);
    EXPECT_EQ(list.FindElement<WideElement>(match(0)), list.GetElementAt<WideElement>(0));
    list.RemoveElement<WideElement>(match(0));
    EXPECT_EQ(list.ElementCount(), 2);
    // Asking for what isn't there gives none, and does no harm.
    EXPECT_EQ(list.GetElementAt<WideElement>(2), nullptr);
    EXPECT_EQ(list.GetElementAt<WideElement>(-1), nullptr);
    EXPECT_EQ(list.GetElementAt<GUIElement_Sprite>(0), nullptr);
    list.RemoveElementAt(5);
    list.Swap(0, 9);
    list.MoveElement(9, 0);
    list.RemoveElement<WideElement>(match(77));
    EXPECT_NE(TakeErrors().find("Could not find element to remove"), std::string::npos);
    list.Resize(6);
    EXPECT_EQ(list.ElementCount(), 6);
    EXPECT_EQ(list.GetObject().Children().size(), made);
    // Filled anew a list has the same rows at the same places, as others may remember them.
    auto* second = list.GetElementAt<WideElement>(1);
    list.ClearElements();
    EXPECT_EQ(list.ElementCount(), 0);
    list.Resize(3);
    EXPECT_EQ(list.GetElementAt<WideElement>(1), second);
    list.ClearElements();
    // A list without a template says so and goes on.
    auto& empty = Make<GUIElementList>("empty", panel);
    EXPECT_EQ(empty.AddElement<WideElement>(), nullptr);
    empty.Resize(3);
    EXPECT_NE(TakeErrors().find("elementPrefab"), std::string::npos);
}

TEST_F(ListsTest, RowsScrollWithKeysAndFingersAndStayInView)
{
    Object& part = *Instantiate(Content::Load<Object>("interface/parts/ScrollList"), panel);
    // The part itself names no row: whatever starts from it does.
    EXPECT_NE(TakeErrors().find("elementPrefab: must be set"), std::string::npos);
    auto& view = *part.GetComponent<ScrollView>();
    view.clipSize = {700, 800};
    auto& list = *part.GetComponentInChildren<GUIElementList>();
    list.elementPrefab = &Row();
    list.spacing = 200;
    auto fill = [&](int count) {
        list.ClearElements();
        for (int i = 0; i < count; i++)
            list.AddElement<GUIElement_Base>();
        list.UpdateElementPositions();
    };
    auto isSeen = [&](int i) {
        return view.Shows(list.GetElementAt<GUIElement_Base>(i)->GetTransform().WorldPosition());
    };
    fill(10);
    RunFrames(2);
    EXPECT_TRUE(isSeen(0) && isSeen(3));
    EXPECT_FALSE(isSeen(4));
    EXPECT_NEAR(view.ContentBounds().max.y, view.ClipRect().Top(), 1);

    // The list scrolls to the row that keys select.
    Controls::SetScheme(ControlScheme::Controller);
    auto* button = list.GetElementAt<GUIElement_Base>(0)->GetComponent<GUIButton>();
    Interface::Select(&button->GetObject());
    for (int i = 1; i < 10; i++) {
        ASSERT_TRUE(Interface::Selected()->GetComponent<GUIButton>()->Navigate(GUINavigationDir::Down, false)) << i;
        RunFrames(40);
        EXPECT_TRUE(isSeen(i)) << i;
    }
    EXPECT_EQ(Interface::Selected(), &list.GetElementAt<GUIElement_Base>(9)->GetObject());
    EXPECT_FALSE(isSeen(0));
    // A list that is filled anew while it is seen stays as near to its place as it can.
    fill(8);
    EXPECT_TRUE(isSeen(7));
    fill(2);
    EXPECT_TRUE(isSeen(0));

    // A drag scrolls whether it begins on a row or between two.
    fill(10);
    int clicks = 0;
    list.ForEachElement<GUIElement_Base>(
        [&](GUIElement_Base& row) { row.GetComponent<GUIButton>()->Clicked.Add([&](GUIButton&) { clicks++; }); });
    Vec2 middle{float(Screen::Width()) / 2, float(Screen::Height()) / 2};
    for (float from : {35.0f, 3.5f}) {
        view.ResetPosition();
        RunFrames(2);
        Input::BeginTouch(1, middle + Vec2{0, from});
        RunFrames(1);
        for (int i = 1; i <= 10; i++) {
            Input::MoveTouch(1, middle + Vec2{0, from + float(i) * 15});
            RunFrames(1);
        }
        Input::EndTouch(1);
        RunFrames(60);
        EXPECT_FALSE(isSeen(0)) << from;
    }
    EXPECT_EQ(clicks, 0);
    // A list that opens again begins at its start.
    part.SetActive(false);
    part.SetActive(true);
    fill(10);
    EXPECT_TRUE(isSeen(0));
    // So does one that was filled twice before it opened.
    view.MoveRelative({0, 500});
    part.SetActive(false);
    fill(12);
    fill(10);
    part.SetActive(true);
    RunFrames(1);
    EXPECT_TRUE(isSeen(0));
    EXPECT_FALSE(isSeen(4));
    // A list opens where its selected row is seen.
    part.SetActive(false);
    fill(10);
    list.GetElementAt<GUIElement_Base>(8)->GetComponent<GUIButton>()->SetSelected(true);
    part.SetActive(true);
    RunFrames(60);
    EXPECT_TRUE(isSeen(8));
    // When a row has grown before the list is seen, the list can be scrolled to its new end.
    part.SetActive(false);
    fill(10);
    auto& last = *list.GetElementAt<GUIElement_Base>(9)->GetComponent<Widget>();
    last.SetHeight(last.Height() + 200);
    part.SetActive(true);
    RunFrames(1);
    view.OnWheel(-100);
    EXPECT_NEAR(view.GetTransform().FromWorld(last.WorldCorners()[0]).y, view.ClipRect().y, 1);
}

TEST_F(ListsTest, MarksFlashOnce)
{
    auto& mark = Make<GUIElement_CommonToggleSprite>("mark", panel, false);
    auto& sprite = mark.GetObject().AddComponent<Sprite>();
    mark.activeSprite = &sprite;
    mark.flashDuration = 0.1f;
    mark.flashCount = 4;
    mark.GetObject().SetActive(true);
    EXPECT_FALSE(sprite.IsEnabled());
    auto flashes = [&] {
        int count = 0;
        bool wasBright = false;
        for (int i = 0; i < 90; i++) {
            RunFrames(1);
            bool isBright = sprite.IsEnabled() && sprite.Alpha() > 0.5f;
            count += isBright && !std::exchange(wasBright, isBright);
            wasBright = isBright;
        }
        return count;
    };
    mark.SetToggled(true, true);
    mark.SetToggled(true, true);
    EXPECT_TRUE(mark.IsToggled());
    EXPECT_EQ(flashes(), 3);
    EXPECT_EQ(sprite.GetColor(), mark.normalColour);
    mark.SetToggled(false, true);
    EXPECT_EQ(sprite.GetColor(), mark.hideColour);
    // Switched on again halfway out, the mark stays.
    RunFrames(3);
    mark.SetToggled(true, false);
    RunFrames(90);
    EXPECT_TRUE(sprite.IsEnabled());
    mark.SetToggled(false, true);
    RunFrames(90);
    EXPECT_FALSE(sprite.IsEnabled());
}

TEST_F(ListsTest, PagesComeFromOneSideAndLeaveToTheOther)
{
    auto& flow = Make<GUICoverFlow>("flow", panel);
    std::vector<Ref<Object>> pages;
    flow.Init([&](int, Transform& parent) {
        pages.push_back(&Make<Panel>("page", &parent.GetObject()).GetObject());
        return pages.back().Get();
    });
    flow.Show(1, false);
    EXPECT_FALSE(flow.HasInstance()) << "there are no pages yet";
    flow.SetCount(3);
    auto x = [&](size_t page) { return pages.at(page)->GetTransform().Position().x; };
    flow.Show(5, false);
    EXPECT_EQ(flow.Index(), 2);
    EXPECT_GT(pages[0]->GetTransform().Position().y, 1000);
    RunFrames(40);
    EXPECT_EQ(pages[0]->GetTransform().Position(), Vec3());
    flow.Show(2, false);
    EXPECT_EQ(pages.size(), 1u);
    flow.Show(0, false);
    EXPECT_LT(x(1), -1000);
    EXPECT_EQ(pages[1]->GetComponent<Panel>()->Alpha(), 0);
    RunFrames(20);
    EXPECT_GT(x(0), 1000);
    RunFrames(20);
    EXPECT_FALSE(pages[0]);
    flow.Show(true);
    EXPECT_GT(x(2), 1000);
    flow.Hide();
    EXPECT_FALSE(flow.HasInstance());
    RunFrames(40);
    EXPECT_FALSE(pages[1] || pages[2]);
}

TEST_F(ListsTest, LongTextsScrollByThemselvesWhenLeftAlone)
{
    auto& view = Make<ScrollView>("view", panel);
    view.clips = true;
    view.clipSize = {500, 500};
    Make<Widget>("text", &view.GetObject()).SetSize(500, 900);
    view.ResetPosition();
    auto& scroll = Make<GUIAutoScroll>("scroll", panel, false);
    scroll.scrollView = &view;
    scroll.GetObject().SetActive(true);
    auto place = [&] { return view.GetTransform().Position().y; };
    float start = place();
    // In 240 frames a second, as its speed must not depend on them.
    auto run = [](double seconds) { RunFrames(int(seconds * 240), 1.0 / 240); };
    run(1.9);
    EXPECT_EQ(place(), start);
    run(1);
    float moved = place() - start;
    EXPECT_GT(moved, 10);
    EXPECT_LT(moved, 60) << "it only just gathers speed";
    run(1);
    EXPECT_GT(place() - start - moved, 90);
    // A player who drags the text has it to himself for two seconds.
    view.OnPress(true);
    view.OnPress(false);
    float left = place();
    run(1.9);
    EXPECT_EQ(place(), left);
    Time::SetScale(0);
    run(3);
    EXPECT_EQ(place(), left);
    Time::SetScale(1);
    run(4);
    EXPECT_NEAR(place(), start + 400, 1);
    run(5);
    EXPECT_LT(place(), start + 300) << "and back";
    scroll.timeToMaxScrollSpeed = 0;
    scroll.ResetDelay();
    run(3);
    EXPECT_FALSE(std::isnan(place()));
}

TEST_F(ListsTest, SmallPartsDoTheirOneThing)
{
    auto& sticker = Make<GUINewSticker>("sticker", panel);
    Transform& pivot = Object::Create("pivot", &sticker.GetObject()).GetTransform();
    sticker.pivot = &pivot;
    sticker.SetShowing(true);
    sticker.SetShowing(true);
    sticker.SetShowing(false);
    RunFrames(15);
    EXPECT_LT(pivot.Scale().x, 1);
    sticker.SetShowing(true);
    EXPECT_EQ(pivot.Scale().x, 1);
    RunFrames(30);
    EXPECT_TRUE(pivot.GetObject().IsActive());
    sticker.SetShowing(false);
    RunFrames(30);
    EXPECT_FALSE(pivot.GetObject().IsActive());

    auto& label = Make<Label>("label", panel);
    auto& count = label.GetObject().AddComponent<GUINotificationIndicator>();
    count.label = &label;
    count.SetCount(0);
    EXPECT_FALSE(label.GetObject().IsActive());
    count.SetCount(1234);
    EXPECT_TRUE(label.GetObject().IsActive());
    EXPECT_EQ(label.GetText(), "1,234");
    auto& version = Make<GUIVersionLabel>("version", panel, false);
    version.label = &label;
    version.GetObject().SetActive(true);
    EXPECT_EQ(label.GetText(), "Version 1.0.0 (100)");

    auto& mirrored = Make<Widget>("mirrored", panel);
    mirrored.SetPivot(Pivot::TopLeft);
    mirrored.leftAnchor = Anchor{nullptr, 0.1f, 0};
    mirrored.GetObject().AddComponent<GUIMirrorFlip>().UpdateFlip(true);
    RunFrames(1);
    EXPECT_EQ(mirrored.GetPivot(), Pivot::TopRight);
    EXPECT_FLOAT_EQ(mirrored.leftAnchor->relative, 0.9f);
    EXPECT_EQ(mirrored.GetTransform().Scale(), Vec3(-1, 1, 1));

    auto& picture = Make<TextureWidget>("picture", panel, false);
    picture.GetObject().AddComponent<GUIUVScroller>().speed = {0.7f, -0.5f};
    picture.GetObject().SetActive(true);
    RunFrames(120);
    EXPECT_NEAR(picture.TextureRect().x, 0.4f, 0.02f);
    EXPECT_LE(picture.TextureRect().y, 1);

    auto& shaped = Make<GUICopyWidgetAspect>("shaped", panel);
    shaped.widget = &mirrored;
    mirrored.SetSize(300, 0);
    RunFrames(1);
    EXPECT_EQ(shaped.GetTransform().Scale().x, 1);
    mirrored.SetSize(300, 100);
    RunFrames(1);
    EXPECT_FLOAT_EQ(shaped.GetTransform().Scale().x, 3);

    auto& viewport = Make<GUIViewport>("viewport", panel, false);
    auto& camera = viewport.GetObject().AddComponent<Camera>();
    viewport.SetSize(1024, 1024);
    viewport.GetObject().SetActive(true);
    RunFrames(1);
    EXPECT_NEAR(camera.viewport.height, 0.5f, 0.01f);
    EXPECT_NEAR(camera.viewport.Center().x, 0.5f, 0.01f);
}
