// The same place by another way. A player rides, shops and presses buttons at random, and then looks round at home: all
// has to be as it is after a fresh start with the same saved game. Arrow keys have to lead to each button and back, and
// nothing may lie on a text, a button or a gauge.
//
// tools/ways tries many.
#include "engine/content/Content.h"
#include "engine/gui/Label.h"
#include "engine/gui/Panel.h"
#include "engine/gui/Pictures.h"
#include "engine/gui/WorldText.h"
#include "engine/picture/Lighting.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/Screen.h"
#include "engine/sound/AudioClip.h"
#include "engine/system/Files.h"
#include "engine/system/Lists.h"
#include "engine/system/Options.h"
#include "engine/system/Preferences.h"
#include "engine/system/Random.h"
#include "engine/system/Text.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "net/NetDiscovery.h"
#include "platform/Device.h"
#include "player/Player.h"
#include "presentation/audio/MusicLayer.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "tools/riders/Rider.h"
#include "ui/core/GUITransition.h"
#include "ui/core/LocManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/hub/GUIScreen_HubEventMissions.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubNews.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/HUDPieces.h"

#include "tests/net/MatchGame.h"
#include "tests/ui/Covered.h"
#include "tests/ui/PlayedGame.h"

#include <filesystem>
#include <map>
#include <random>
#include <set>

using namespace vantrel;
namespace fs = std::filesystem;

namespace {

using Faults = std::set<std::string>;
// What there is to see and hear, by the paths of the objects.
using View = std::map<std::string, std::multiset<std::string>>;

// A place that the player looks at.
struct Stop {
    // What leads there from the stop before, and from the title.
    std::string action, way;
    View view;
    std::string covered;
};

class WaysTest : public PlayedGame {
protected:
    ~WaysTest() override
    {
        fs::remove_all(Kept());
        ChooseWindow("1280x720");
    }

    // Something may be there by chance on this way, and not after a start. So the player goes it again, and looks round
    // at another moment: only what is wrong each time is a fault.
    void Try(unsigned way)
    {
        Faults faults = Go(way, 0);
        for (unsigned moment = 1; moment < 5 && !faults.empty(); moment++) {
            Faults again = Go(way, moment);
            std::erase_if(faults, [&](const std::string& fault) { return !again.contains(fault); });
        }
        for (const std::string& fault : faults)
            ADD_FAILURE() << fault << "\nWay " << way << ":" << m_way;
        EXPECT_EQ(TakeErrors(), "") << "Way " << way << ":" << m_way;
    }

private:
    int Dice(int sides) { return int(m_chance() % unsigned(sides)); }
    template <class T>
    auto& Draw(T& things)
    {
        return *std::next(std::begin(things), Dice(int(std::size(things))));
    }

    Faults Go(unsigned way, unsigned moment)
    {
        m_chance.seed(way);
        m_way.clear();
        // Sales, events and presents come and go with the days.
        m_date = (20000.4 + Dice(500)) * 24 * 60 * 60;
        Game::End();
        fs::remove_all(Folder());
        std::string sizes[] = {"1280x720", "1680x700", "1024x768", "720x1280"};
        ChooseWindow(Draw(sizes));
        Start(way);
        SaveGameManager::AddCoins(Dice(20000), "purse");
        RankManager::Instance()->SetCurrentRank(1 + Dice(40));
        for (int i = 1 + Dice(4); i > 0; i--) {
            Play();
            GoHome();
        }
        std::string languages[] = {"English", "German"};
        LocManager::Instance()->SetLanguage(Draw(languages));
        SaveGameManager::Save();
        Preferences::Save();
        Keep();
        m_date = Time::WallClock();

        std::vector<Stop> stops = LookRound(moment, {});
        StartAgain(moment + 10);
        std::vector<Stop> fresh = LookRound(moment + 10, stops);
        StartAgain(moment + 20);
        Faults faults = Compare(stops, fresh, LookRound(moment + 20, stops));
        for (const Stop& stop : stops)
            for (std::string_view line : Split(stop.covered, '\n'))
                if (!line.empty())
                    faults.insert(Concat(stop.way, ": ", line));
        faults.merge(TryArrows(stops));
        return faults;
    }

    static void ChooseWindow(std::string size)
    {
        std::string name = "--size";
        char* arguments[] = {nullptr, name.data(), size.data()};
        Options::Read(3, arguments);
    }
    void Start(unsigned seed)
    {
        Files::UseDataFolder(Folder());
        Game::Begin();
        Time::UseManualClock(m_date);
        // The player may open a match. No other game on this computer or its network should find it.
        platform::Device::UseNetworkAddress(MatchDevice::OwnAddress());
        Random::Seed(seed);
        Instantiate(Content::Load<Object>("scenes/Start"));
        RunUntil([] { return Mission::Instance() && !GUIScreenManager::IsBlocked(); });
        // Nor should the player find theirs, and join in, pause and leave.
        NetDiscovery::Instance()->OnServerListChanged.Add([] { NetDiscovery::Instance()->ServerList.clear(); });
    }
    void StartAgain(unsigned seed)
    {
        Game::End();
        fs::remove_all(Folder());
        fs::copy(Kept(), Folder(), fs::copy_options::recursive);
        Start(seed);
        GoHome();
    }

    // As a player finds the way from anywhere.
    static void GoHome()
    {
        auto* title = GUIScreen::Get<GUIScreen_Title>();
        auto* result = GUIScreen::Get<GUIScreen_GameOver>();
        for (int i = 0; i < 400; i++) {
            RunFrames(30);
            if (IsOn<GUIScreen_Title>() && title->IsMainMenuShowing() && !title->ExpandedMenu())
                return;
            if (result->IsOpen() && result->submitButtonTransition->IsShown())
                Tap(result->submitButton);
            else if (result->IsOpen() && result->homeButtonTransition->IsShown())
                Tap(result->homeButton);
            else if (Mission::Instance()->IsRunning() && Player::Instance() && i > 2)
                Mission::Instance()->Abort();
            else
                Press(i % 5 == 4 ? Key::Return : Key::Escape);
        }
        ADD_FAILURE() << "There is no way home from " << GUIScreenManager::CurrentScreen()->Name();
    }

    void Play()
    {
        int what = Dice(4);
        if (what == 0)
            return Ride();
        if (what == 1)
            return Shop();
        for (int i = 1 + Dice(8); i > 0; i--) {
            auto buttons = Buttons();
            if (!buttons.empty()) {
                auto& [name, button] = Draw(buttons);
                m_way += " " + name;
                Tap(button);
            }
            RunFrames(Dice(90));
        }
    }
    void Ride()
    {
        m_way += " ride";
        Tap(GUIPiece::Get<GUIPiece_CommonGoButton>()->button);
        RunUntil([] { return Player::Instance() && IsOn<GUIScreen_Game>(); });
        Object& hands = Object::Create("Hands");
        hands.AddComponent<Rider>().Begin(*FindSkill("good"), unsigned(Dice(1000)));
        RunUntil([] { return !IsOn<GUIScreen_Game>(); }, float(5 + Dice(120)));
        Destroy(&hands);
    }
    // Something to wear or ride.
    Item& DrawItem()
    {
        std::string sets[] = {"costume", "equipment", "vehicle"};
        return *Draw(ItemManager::Instance()->GetItemSet(Draw(sets))->items);
    }
    // Buys or chooses it.
    void Shop()
    {
        Item& item = DrawItem();
        m_way += " " + item.Name();
        if (Dice(2))
            SaveGameManager::BuyItem(0, item.Name(), 1, SaveGameManager::GenerateUniqueTransactionId("gift"));
        GUIScreen_HubShop::OpenAt(item);
        RunUntil(IsOn<GUIScreen_HubShop>);
        RunFrames(120);
        // The button below the item.
        if (const Object* selected = Interface::Selected())
            Tap(selected->GetComponent<GUIButton>());
        RunFrames(Dice(120));
    }

    // Those that a finger can press now, by their paths. Of rows that share one, those further down have a number.
    static std::map<std::string, GUIButton*> Buttons()
    {
        std::set<std::tuple<long, float, GUIButton*>> found;
        for (Object* root : Object::Roots())
            for (GUIButton* button : root->GetComponentsInChildren<GUIButton>()) {
                Vec2 center = GUIButton::GetCenter(button->GetObject());
                if (button->IsActiveAndEnabled() && !button->IsDisabled() &&
                    Interface::FindAt(center) == &button->GetObject() &&
                    button != GUIScreen::Get<GUIScreen_Title>()->quitConfirmOkayButton)
                    found.emplace(-std::lround(center.y), center.x, button);
            }
        std::map<std::string, GUIButton*> buttons;
        for (auto& [down, right, button] : found) {
            std::string path = button->GetObject().Path(), name = path;
            for (int i = 2; buttons.contains(name); i++)
                name = Concat(path, " ", i);
            buttons[name] = button;
        }
        return buttons;
    }

    // Shop, map and arcade open with what the player has seen there last. After a start there is nothing yet.
    static void ForgetChoices()
    {
        auto* shop = GUIScreen::Get<GUIScreen_HubShop>();
        for (size_t i = shop->tabs.size(); i-- > 0;)
            shop->SelectItemSet(shop->tabs[i].itemSetNames[0]);
        GUIScreen::Get<GUIScreen_HubMainMissions>()->SelectMission(nullptr);
        GUIScreen::Get<GUIScreen_HubEventMissions>()->SelectEvent("");
    }

    std::string DrawAction()
    {
        auto buttons = Buttons();
        if ((IsOn<GUIScreen_Title>() || IsOn<GUIScreen_Hub>()) && Dice(4) == 0)
            return DrawItem().Name();
        return buttons.empty() || Dice(5) == 0 ? "Escape" : Draw(buttons).first;
    }
    // Presses a button, or goes to an item in the shop. False if there is no such button now.
    static bool Do(const std::string& action, bool byKeys)
    {
        auto buttons = Buttons();
        if (action == "Escape") {
            Press(Key::Escape);
        } else if (!action.starts_with("/")) {
            GUIScreen_HubShop::OpenAt(*ItemManager::Instance()->GetItem(action));
        } else if (!buttons.contains(action)) {
            return false;
        } else if (byKeys) {
            Interface::Select(&buttons[action]->GetObject());
            Press(Key::Return);
        } else {
            Tap(buttons[action]);
        }
        RunUntil([] { return !GUIScreenManager::IsBlocked(); });
        RunFrames(100);
        return true;
    }

    // From the title to some places: the same ones as before, if there are any.
    std::vector<Stop> LookRound(unsigned moment, const std::vector<Stop>& before)
    {
        std::vector<Stop> stops = before;
        if (before.empty())
            stops.resize(size_t(2 + Dice(5)));
        ForgetChoices();
        Controls::SetScheme(ControlScheme::Touch);
        Random::Seed(moment);
        RunFrames(400 + int(moment * 239 % 600));
        stops[0].way = "Title";
        for (size_t i = 0; i < stops.size(); i++) {
            if (before.empty() && i > 0) {
                stops[i].action = DrawAction();
                stops[i].way = stops[i - 1].way + " > " + stops[i].action;
            }
            if (i > 0)
                Do(stops[i].action, false);
            stops[i].view = Look();
            stops[i].covered = FindCovered();
        }
        return stops;
    }

    static View Look()
    {
        View view;
        auto see = [&](const Component& thing, const auto&... what) {
            view[thing.GetObject().Path()].insert(Concat(what...));
        };
        // Colours and places are rounded: smaller differences come and go.
        auto shade = [](Color color) {
            return Concat(" ", int(color.r * 9), int(color.g * 9), int(color.b * 9), int(color.a * 9));
        };
        for (Object* root : Object::Roots()) {
            // The slope and what comes by are others each time.
            if (root->Name() == "Terrain" || root->Name() == "Pool" || root->Name().ends_with("Manager"))
                continue;
            for (Widget* widget : root->GetComponentsInChildren<Widget>()) {
                const Panel* panel = widget->GetPanel();
                if (widget->Alpha() < 0.05f || !panel || panel->WholeAlpha() < 0.05f)
                    continue;
                Vec2 place = GUIButton::GetCenter(widget->GetObject());
                std::string look = Concat(shade(widget->GetColor()), " at ", int(place.x / 40), " ", int(place.y / 40));
                if (auto* label = widget->As<Label>())
                    see(*widget, label->GetText(), look);
                else if (auto* sprite = widget->As<Sprite>())
                    see(*widget, sprite->SpriteName(), look);
            }
            for (WorldText* text : root->GetComponentsInChildren<WorldText>())
                see(*text, text->GetText());
            for (GUIButton* button : root->GetComponentsInChildren<GUIButton>())
                see(*button, button->IsDisabled() ? "disabled" : "button");
            for (MeshRenderer* mesh : root->GetComponentsInChildren<MeshRenderer>())
                see(*mesh, mesh->mesh ? mesh->mesh->Name() : "", " ",
                    mesh->SharedMaterial() ? mesh->SharedMaterial()->Name() : "");
        }
        view["light"] = {shade(Lighting::Values().fogColor)};
        view["screen"] = {GUIScreenManager::CurrentScreen()->Name()};
        view["pace of time"] = {Concat(Time::Scale())};
        if (MusicLayer* layer = SoundManager::Instance()->GetCurrentMusicLayer())
            view["music"] = {layer->GetClip() ? layer->GetClip()->Name() : ""};
        return view;
    }

    // What is the same after two fresh starts, and not after this way. One place is enough: the next ones may follow
    // from it.
    static Faults Compare(std::vector<Stop> stops, std::vector<Stop> fresh, std::vector<Stop> freshAgain)
    {
        Faults faults;
        auto tell = [](const std::multiset<std::string>& things) {
            std::string text;
            for (const std::string& one : things)
                text += Concat(text.empty() ? "\"" : ", \"", one, "\"");
            return text.empty() ? "nothing" : text;
        };
        for (size_t i = 0; i < stops.size() && faults.empty(); i++) {
            View paths = stops[i].view;
            paths.merge(View(fresh[i].view));
            for (auto& [path, any] : paths) {
                auto &here = stops[i].view[path], &there = fresh[i].view[path];
                if (here != there && there == freshAgain[i].view[path])
                    faults.insert(
                        Concat(stops[i].way, ": ", path, " is ", tell(here), ". After a start it is ", tell(there)));
            }
        }
        return faults;
    }

    // By keys, and so without the buttons that only a mouse needs.
    static Faults TryArrows(const std::vector<Stop>& stops)
    {
        Faults faults;
        GoHome();
        ForgetChoices();
        Controls::SetScheme(ControlScheme::Controller);
        for (size_t i = 0; i < stops.size() && (i == 0 || Do(stops[i].action, true)); i++)
            for (const std::string& fault : FindLost())
                faults.insert(Concat(stops[i].way, ": ", fault));
        return faults;
    }
    // Buttons to which no arrow key leads from the selected one, or from which none leads back.
    static Faults FindLost()
    {
        if (!Interface::Selected())
            GUIButton::SelectDefault();
        const Object* first = Interface::Selected();
        // While a text is typed arrows move in it, and on the notice board they turn the sheets.
        if (!first || !first->GetComponent<GUIButton>() || GUIScreen::Get<GUIScreen_HubNews>()->IsOpen())
            return {};
        Faults faults;
        std::vector<const Object*> reached = FollowArrows(*first);
        for (auto& [name, button] : Buttons()) {
            // Pages are turned by the arrows themselves.
            if (button->navigation.priority < 0 || name.ends_with("/Left") || name.ends_with("/Right") ||
                IsBesideMenu(button->GetObject()))
                continue;
            if (!Contains(reached, &button->GetObject()))
                faults.insert("no arrow key leads to " + name);
            else if (!Contains(FollowArrows(button->GetObject()), first))
                faults.insert("no arrow key leads back from " + name);
        }
        return faults;
    }
    // All that arrow keys can select from here on.
    static std::vector<const Object*> FollowArrows(const Object& from)
    {
        std::vector<const Object*> reached{&from};
        for (size_t i = 0; i < reached.size(); i++)
            for (auto direction :
                 {GUINavigationDir::Left, GUINavigationDir::Right, GUINavigationDir::Up, GUINavigationDir::Down}) {
                const auto* button = reached[i]->GetComponent<GUIButton>();
                const Object* next = button ? button->GetNavigationTarget(direction) : nullptr;
                if (next && !IsBesideMenu(*next) && !Contains(reached, next))
                    reached.push_back(next);
            }
        return reached;
    }
    // An arrow key that leaves an unfolded menu of the title folds it up.
    static bool IsBesideMenu(const Object& button)
    {
        const GUIButton* menu = GUIScreen::Get<GUIScreen_Title>()->ExpandedMenu();
        return menu && !button.Path().starts_with(menu->GetObject().Path());
    }

    std::mt19937 m_chance;
    double m_date = 0;
    // What the player has done on it.
    std::string m_way;
};

} // namespace

TEST_F(WaysTest, HomeIsAsAfterAFreshStart)
{
    const char* count = std::getenv("VANTREL_WAYS");
    const char* seed = std::getenv("VANTREL_SEED");
    unsigned first = seed ? unsigned(std::atoi(seed)) : 1;
    for (unsigned i = 0; i < (count ? unsigned(std::atoi(count)) : 2); i++)
        Try(first + i);
}
