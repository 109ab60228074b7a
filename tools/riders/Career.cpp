#include "tools/riders/Career.h"

#include "core/DataUtils.h"
#include "engine/content/Content.h"
#include "engine/gui/Interface.h"
#include "engine/input/Input.h"
#include "engine/object/Frame.h"
#include "engine/system/Preferences.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "missions/Boosters.h"
#include "missions/EventCalendar.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "missions/Rewards.h"
#include "player/Player.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "scoring/challenges/MishapChallenges.h"
#include "scoring/challenges/StuntChallenges.h"
#include "tools/riders/Diary.h"
#include "tools/riders/Ear.h"
#include "tools/riders/Rider.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/RunScreens.h"

#include <fstream>
#include <unistd.h>

namespace vantrel {

namespace {

constexpr double FrameLasts = 1.0 / 60;
constexpr double HalfHour = 30 * 60;
// Seconds after which a ride is ended if the rider isn't caught.
constexpr double LongestRide = 10 * 60;

void RunUntil(const std::function<bool()>& isDone, double seconds)
{
    for (double waited = 0; !isDone(); waited += FrameLasts) {
        if (waited > seconds)
            throw std::runtime_error(
                Concat("The game doesn't go on from ",
                       GUIScreenManager::CurrentScreen() ? GUIScreenManager::CurrentScreen()->Name() : "nothing",
                       " in ", Mission::Instance() ? Mission::Instance()->Name() : "no mission"));
        Time::AdvanceManualClock(FrameLasts);
        Frame::Run();
    }
}

void RunFor(double seconds)
{
    double end = Time::RealSinceStart() + seconds;
    RunUntil([end] { return Time::RealSinceStart() >= end; }, seconds + 1);
}

template <class T>
bool IsOn()
{
    return GUIScreenManager::CurrentScreen() && !GUIScreenManager::IsBlocked() &&
           GUIScreenManager::CurrentScreen() == GUIScreen::Get<T>();
}

int MegabytesInUse()
{
    std::ifstream usage("/proc/self/statm");
    int64_t all = 0, resident = 0;
    usage >> all >> resident;
    return int(resident * sysconf(_SC_PAGESIZE) >> 20);
}

class Career {
public:
    void RideOnce(const Skill& skill, uint32_t seed)
    {
        DressUp();
        AddGoals();
        Mission::Instance()->Begin();
        Ride(skill, seed);
        DoWhatTakesOtherHands();
        TickOffGoals();
    }

    // Each hour counts as a day, as players who ride an hour each evening find other events every time. Each event is
    // tried once.
    void RideEvents(const Skill& skill, uint32_t seed, double hours)
    {
        const MissionManager& missions = *MissionManager::Instance();
        for (const EventCalendar::Entry& entry : missions.eventCalendar->events) {
            Ref<Mission> event = ListUtils::FindByName(missions.eventMissions, entry.id);
            if (entry.day != 1 + int(hours) % missions.eventCalendar->days || !event || m_diary.Knows(entry.id) ||
                SaveGameManager::Tokens() < event->tokensToPlay)
                continue;
            m_diary.Add(entry.id);
            // From the title, as players do: the hero of the last ride would still stand in the way.
            if (!IsOn<GUIScreen_Title>())
                GoTo(*missions.CurrentMainMission());
            MissionManager::Instance()->StartTemporaryMission(*event);
            RunUntil([&] { return Mission::Instance() && Mission::Instance()->Name() == entry.id; }, 60);
            Ride(skill, seed);
            TickOffGoals();
            GoTo(*missions.CurrentMainMission());
        }
    }

    // Called after a ride and what it has paid for: notes what he has for the first time.
    void LookForNews(double hours)
    {
        m_diary.Add("rank-" + std::to_string(RankManager::Rank()));
        for (const ItemSet& set : ItemManager::Instance()->itemSets)
            for (const Ref<Item>& item : set.items)
                if (item->As<Item_Booster>() ? item->Count() > 0 : item->Unlocked())
                    m_diary.Add(item->Name());
        for (const Ref<Mission>& world : MissionManager::Instance()->mainMissions) {
            if (world->Unlocked())
                m_diary.Add(world->Name());
            for (const Ref<MissionStartingMount>& mount : world->startingMounts)
                if (mount->IsFinalised())
                    m_diary.Add(world->Name() + "/" + mount->Name());
        }
        for (const Goal& goal : m_goals)
            m_diary.Add(std::string(goal.challenge->GetType().Name()));
        m_diary.CloseDay(hours, m_rides);
    }

    // The cheapest thing first; a new world is ridden at once.
    void GoShopping()
    {
        for (Item* item = FindCheapest(); item; item = FindCheapest()) {
            m_spent += item->CurrentCost();
            m_news += " " + item->Name();
            SaveGameManager::BuyItem(item->CurrentCost(), item->Name(), 1,
                                     SaveGameManager::GenerateUniqueTransactionId("shop-"));
            if (auto* world = item->As<Mission>())
                GoTo(*world);
        }
        SkipGoal();
    }

    // A rider who has reached nothing for a while tries the next of his worlds.
    void ChangeWorld()
    {
        if (m_rides - m_lastNews < MostRidesWithoutNews)
            return;
        m_lastNews = m_rides;
        // First comes the same slope mirrored, if it has goals left.
        Mission& here = *MissionManager::Instance()->CurrentMainMission();
        here.Loadout().SetMirrorMode(!here.Loadout().MirrorMode());
        if (here.Loadout().MirrorMode() && HasGoals(here))
            return;
        here.Loadout().SetMirrorMode(false);
        const auto& worlds = MissionManager::Instance()->mainMissions;
        auto present = std::find_if(worlds.begin(), worlds.end(), [](const Ref<Mission>& world) {
            return world->MissionId() == Mission::Instance()->MissionId();
        });
        for (size_t i = 1; i < worlds.size(); i++)
            if (const Ref<Mission>& next = worlds[(size_t(present - worlds.begin()) + i) % worlds.size()];
                next->Unlocked())
                return GoTo(*next);
    }

    std::string TakeRow(double hours)
    {
        char text[160];
        std::snprintf(text, sizeof text, "%5.1f%7d%6d%7d%8d%8d%5d  ", hours, m_rides, RankManager::Rank(),
                      ChallengeManager::Instance()->TotalCurrentStars(), SaveGameManager::Coins() + m_spent, m_spent,
                      MegabytesInUse());
        return text + std::exchange(m_news, "") + "\n";
    }

    // Medals, rivals, goals and things that he hasn't got yet.
    static std::string TellWhatIsLeft(double hours)
    {
        int worlds = 0, medals[3] = {}, rivals = 0, goals = 0, things = 0;
        auto countGoals = [&](const Item& item) {
            goals += int(std::count_if(item.challenges.begin(), item.challenges.end(),
                                       [](const Ref<Challenge>& challenge) { return !challenge->IsComplete(); }));
        };
        for (const Ref<Mission>& world : MissionManager::Instance()->mainMissions) {
            countGoals(*world);
            if (!world->Unlocked())
                continue;
            worlds++;
            for (size_t i = 0; i < world->medals.size(); i++)
                medals[std::min(i, size_t(2))] += !world->medals[i]->IsComplete();
            auto board = SaveGameManager::GetLeaderboard(world->Name());
            int best = board && board->BestEntry() ? board->BestEntry()->Score() : 0;
            rivals += int(std::count_if(world->dummyScores.begin(), world->dummyScores.end(),
                                        [best](const DummyScore& rival) { return rival.score > best; }));
        }
        for (const ItemSet& set : ItemManager::Instance()->itemSets)
            for (const Ref<Item>& item : set.items) {
                countGoals(*item);
                things += !item->Unlocked() && !item->As<Item_Booster>();
            }
        return Concat("after ", int(hours), " h: ", worlds, " worlds; in them ", medals[0], " bronze, ", medals[1],
                      " silver, ", medals[2], " gold and ", rivals, " rivals to beat; ", goals, " goals, ", things,
                      " things\n");
    }

    // The goals in the order in which he was asked for them.
    std::string TellGoals() const
    {
        std::string text = m_diary.Text();
        text += "\nfirst asked in ride, rides that it took\n";
        for (const Goal& goal : m_goals) {
            goal.challenge->Load();
            std::string rides = goal.challenge->IsComplete()
                                    ? Concat(goal.rides)
                                    : Concat(int(100 * goal.challenge->BestCompletionRatio()), " %");
            char row[120];
            std::snprintf(row, sizeof row, "%13d%7s  %s\n", goal.firstRide, rides.c_str(),
                          goal.challenge->Name().c_str());
            text += row;
        }
        return text;
    }

private:
    struct Goal {
        Ref<Challenge> challenge;
        int firstRide;
        // Rides in which it was asked for.
        int rides = 0;
    };

    void Ride(const Skill& skill, uint32_t seed)
    {
        RunUntil([] { return Player::Instance(); }, 60);
        Ref<Object> rider = &Object::Create("Rider");
        rider->AddComponent<Rider>().Begin(skill, seed);
        double start = Time::Now();
        int frame = 0;
        RunUntil(
            [&] {
                // The rider's presses would close the result.
                if (rider && !Mission::Instance()->IsRunning())
                    DestroyNow(rider);
                // One of his presses may have opened the camera.
                Input::PressKey(Key::Escape, IsOn<GUIScreen_GamePhoto>() && ++frame % 60 == 0);
                if (Time::Now() - start > LongestRide && Mission::Instance()->IsRunning())
                    Mission::Instance()->Finish();
                return IsOn<GUIScreen_GameOver>();
            },
            // Photos and slow motion take longer than the ride's own time says.
            2 * LongestRide);
        // Enters his name, if the result is one of the best.
        GUIButton& submit = *GUIScreen::Get<GUIScreen_GameOver>()->submitButton;
        submit.OnPress(true);
        submit.OnPress(false);
        m_rides++;
    }

    // An item with goals of its own is worn until they are reached.
    static void DressUp()
    {
        auto asks = [](const Item& item) {
            return std::any_of(item.challenges.begin(), item.challenges.end(), [](const Ref<Challenge>& challenge) {
                return !challenge->IsComplete() && challenge->HasBasicRequirements();
            });
        };
        for (ItemSet& set : ItemManager::Instance()->itemSets)
            if (const Item* worn = set.EquippedItem(); set.canEquipItems && (!worn || !asks(*worn)))
                for (const Ref<Item>& item : set.items)
                    if (item->Unlocked() && asks(*item)) {
                        ItemManager::Instance()->EquipItem(item);
                        break;
                    }
    }

    static bool HasGoals(const Mission& world)
    {
        return std::any_of(world.challenges.begin(), world.challenges.end(), [&](const Ref<Challenge>& challenge) {
            return challenge->mirrorMode == world.Loadout().MirrorMode() && !challenge->IsComplete() &&
                   challenge->HasBasicRequirements();
        });
    }

    // Called before a ride. Goals that can't be played yet only show what will come.
    void AddGoals()
    {
        for (const Ref<Challenge>& challenge : Mission::Instance()->GenerateChallengeList()) {
            if (!challenge->HasBasicRequirements())
                continue;
            auto goal = std::find_if(m_goals.begin(), m_goals.end(),
                                     [&](const Goal& known) { return known.challenge == challenge; });
            if (goal == m_goals.end())
                goal = m_goals.insert(goal, {challenge, m_rides + 1});
            goal->rides++;
        }
    }
    // Called after a ride: what the rank's screen does, without its show.
    void TickOffGoals()
    {
        for (IObjective* objective : ChallengeManager::Instance()->GetAllUnfinalisedObjectives())
            ChallengeManager::FinaliseObjective(*objective);
        RankManager::Instance()->Load();
        for (const PendingReward& seen : RankManager::Instance()->UnopenedRewards())
            ChallengeManager::Instance()->SetOpened(seen.transactionId);
        auto isDone = [](const Goal& goal) { return goal.challenge->IsComplete(); };
        int done = int(std::count_if(m_goals.begin(), m_goals.end(), isDone));
        if (std::exchange(m_done, done) < done)
            m_lastNews = m_rides;
    }

    // Riders can't take photos or pay for a second chance. Players do, once they have been asked for it twice.
    void DoWhatTakesOtherHands()
    {
        for (Goal& goal : m_goals)
            if (goal.rides >= 2 &&
                (goal.challenge->As<Challenge_Photo>() || goal.challenge->As<Challenge_SecondChance>()))
                goal.challenge->Complete();
    }
    // Pays with a star for a goal that he has been asked for all too often.
    void SkipGoal()
    {
        const Item& star = *ItemManager::Instance()->GetItem("ChallengeStar1");
        auto goal = std::find_if(m_goals.begin(), m_goals.end(), [](const Goal& one) {
            return one.rides > MostRidesForOneGoal && !one.challenge->IsComplete();
        });
        if (goal == m_goals.end() || SaveGameManager::Coins() < star.cost)
            return;
        m_spent += star.cost;
        m_news += " " + goal->challenge->Name() + "(skipped)";
        SaveGameManager::BuyItem(star.cost, star.Name(), 1, SaveGameManager::GenerateUniqueTransactionId("shop-"));
        goal->challenge->Complete();
        TickOffGoals();
    }

    // By the title, as players do: a ride begins where the camera stands.
    void GoTo(Mission& world)
    {
        if (!IsOn<GUIScreen_Title>()) {
            RunScreens::GoHome();
            WaitForTitle();
        }
        MissionManager::Instance()->SelectMainMission(world, false);
        WaitForTitle();
        m_lastNews = m_rides;
    }

    static void WaitForTitle()
    {
        // Before the title come presents, which have to be opened.
        int frame = 0;
        RunUntil(
            [&] {
                bool isThere = GUIScreenManager::CurrentScreen() == GUIScreen::Get<GUIScreen_Title>();
                // On the result the same key would begin another ride.
                bool isPresent = !isThere && !IsOn<GUIScreen_GameOver>();
                // So it would on the rank's screen, once all presents are open: there the home button is selected
                // first.
                if (IsOn<GUIScreen_Rank>() && GUIScreen::Get<GUIScreen_Rank>()->homeButtonTransition->IsShown())
                    Interface::Select(&GUIScreen::Get<GUIScreen_Rank>()->homeButton->GetObject());
                Input::PressKey(Key::Return, isPresent && ++frame % 60 == 0);
                return IsOn<GUIScreen_Title>() && !MissionManager::Instance()->IsLoadingMission();
            },
            120);
    }

    static Item* FindCheapest()
    {
        Item* cheapest = nullptr;
        auto look = [&](Item& item) {
            if (item.CurrentCost() > 0 && item.CurrentCost() <= SaveGameManager::Coins() && item.IsAvailable() &&
                !item.Unlocked() && item.requirements.rank <= RankManager::Rank() &&
                (!cheapest || item.CurrentCost() < cheapest->CurrentCost()))
                cheapest = &item;
        };
        for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions)
            look(*mission);
        for (const ItemSet& set : ItemManager::Instance()->itemSets)
            for (const Ref<Item>& item : set.items)
                look(*item);
        return cheapest;
    }

    static constexpr int MostRidesWithoutNews = 5;
    static constexpr int MostRidesForOneGoal = 20;

    std::vector<Goal> m_goals;
    int m_rides = 0;
    int m_done = 0;
    int m_lastNews = 0;
    // Knows his ranks, items, worlds, mounts, events and kinds of goals.
    Diary m_diary;
    int m_spent = 0;
    std::string m_news;
};

} // namespace

static void OpenTitle(uint32_t seed)
{
    Random::Seed(seed);
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunUntil(IsOn<GUIScreen_Title>, 60);
}

std::string ListenToRides(const Skill& skill, uint32_t seed, int rides)
{
    OpenTitle(seed);
    Ear& ear = Object::Create("Ear").AddComponent<Ear>();
    Career career;
    while (rides-- > 0) {
        career.RideOnce(skill, seed++);
        // Leaves time for what is said of the result.
        RunFor(8);
        career.GoShopping();
    }
    return ear.notes;
}

std::string LiveCareer(const Skill& skill, uint32_t seed, double hours, const std::function<void(int hours)>& keep)
{
    OpenTitle(seed);
    Career career;
    std::string table = "hours  rides  rank  stars  earned   spent   MB   bought\n", left = "\nstill to win\n";
    double start = Time::Now();
    for (double next = HalfHour; next <= hours * 3600; next += HalfHour) {
        while (Time::Now() - start < next) {
            career.RideOnce(skill, seed++);
            career.GoShopping();
            career.RideEvents(skill, seed, (Time::Now() - start) / 3600);
            career.LookForNews((Time::Now() - start) / 3600);
            career.ChangeWorld();
        }
        table += career.TakeRow(next / 3600);
        if (int(next / HalfHour) % 8 != 0)
            continue;
        left += Career::TellWhatIsLeft(next / 3600);
        SaveGameManager::Save();
        Preferences::Save();
        if (keep)
            keep(int(next / 3600));
    }
    return table + left + career.TellGoals();
}

} // namespace vantrel
