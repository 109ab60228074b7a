#include "missions/MissionManager.h"

#include "core/AnalyticsManager.h"
#include "core/DataUtils.h"
#include "core/TimeUtils.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Time.h"
#include "missions/Boosters.h"
#include "missions/EventCalendar.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "missions/RunView.h"
#include "save/SaveGameManager.h"
#include "ui/core/ScreenTransitionManager.h"
#include "world/Location.h"
#include "world/scenery/Title.h"

#include <nlohmann/json.hpp>

namespace vantrel {

FIELDS(MissionManager, mainMissions, eventMissions, multiplayerMissions, creditsMission, offlineEventExpiryHours,
       eventCalendar)

static Option<std::string> s_mission{"--mission", "ADDRESS", "the mission to ride, like missions/WorldGorge"};

static Option<std::string> s_buy{"--buy", "NAME",
                                 "buy this item or world, like CostumeCook, if there are enough coins"};
static Option<std::string> s_equip{"--equip", "NAME", "wear or ride this item, like BoardTray, if it is owned"};
static Option<std::string> s_booster{"--booster", "NAME",
                                     "begin each ride with this booster, like BoosterMagnet, as long as any are left"};

MissionManager::MissionManager() = default;
MissionManager::~MissionManager() = default;

void MissionManager::OnCreated()
{
    Super::OnCreated();
    ListenForLife(SaveGameManager::ProgressReset, &MissionManager::ResetProgress);
    ListenForLife(SaveGameManager::ProgressReplaced, &MissionManager::OnProgressReplaced);
    ListenForLife(Location::LoadFailed, &MissionManager::OnLocationLoadFailed);
}

void MissionManager::ForAllMissions(const std::function<void(Mission&)>& callback) const
{
    for (auto* list : {&mainMissions, &eventMissions, &multiplayerMissions})
        for (const Ref<Mission>& mission : *list)
            callback(*mission);
    if (creditsMission)
        callback(*creditsMission);
}

void MissionManager::InitialiseData(Mission& mission)
{
    if (!SaveGameManager::IsLoaded())
        return;
    SaveGameManager::CreateMission(mission.MissionId(), mission.Units(), mission.Sorting());
    for (const Ref<MissionMedal>& medal : mission.medals)
        SaveGameManager::CreateMedal(mission.MissionId(), medal->Name());
    if (mission.HasLeaderboard() && LeaderboardManager::Instance())
        LeaderboardManager::Instance()->AddLeaderboardGroup(mission);
}

void MissionManager::RefreshCurrentCosts()
{
    for (const Ref<Mission>& mission : mainMissions)
        mission->RefreshCurrentCost();
}

void MissionManager::ResetProgress()
{
    ForAllMissions(InitialiseData);
    ForAllMissions([](Mission& mission) {
        mission.Loadout().SelectStartingMount(0);
        // The mirrored slope has goals of its own. The player begins with those of the other direction.
        mission.Loadout().SetMirrorMode(false);
    });
}

// In the new progress the player may not own the mission that lives.
void MissionManager::OnProgressReplaced()
{
    ForAllMissions(InitialiseData);
    RefreshCurrentCosts();
    if (m_currentMainMission && !m_currentMainMission->Unlocked())
        Load();
    else if (Ref<Mission> mission = Mission::Instance(); mission && !mission->IsRunningOrStopped())
        mission->Loadout().SelectStartingMount(mission->Loadout().GetSelectedStartingMountIndex());
}

// Does for --buy, --equip and --booster what the player would do in menus.
void MissionManager::ApplyOptions() const
{
    Ref<ItemManager> items = ItemManager::Instance();
    if (!items || !SaveGameManager::IsLoaded())
        return;
    auto find = [&](const Option<std::string>& option) {
        Ref<Item> item = option.IsGiven() ? items->GetItem(option.Get()) : nullptr;
        if (!item && option.IsGiven())
            item = ListUtils::FindByName(mainMissions, option.Get());
        if (!item && option.IsGiven())
            Log::Error("There is no item ", option.Get());
        return item;
    };
    if (Ref<Item> item = find(s_buy); item && item->Purchasable()) {
        if (item->CurrentCost() > SaveGameManager::Coins())
            Log::Error(item->Name(), " costs ", item->CurrentCost(), " coins, there are ", SaveGameManager::Coins());
        else
            SaveGameManager::BuyItem(item->CurrentCost(), item->Name(), 1,
                                     SaveGameManager::GenerateUniqueTransactionId("shop-"));
    }
    if (Ref<Item> item = find(s_equip)) {
        if (!item->Unlocked())
            Log::Error(item->Name(), " isn't owned");
        else if (!items->IsItemEquipped(item))
            items->EquipItem(item);
    }
    if (Ref<Item> item = find(s_booster))
        Mission::MissionStarted.Add([booster = Ref<Item_Booster>(item->As<Item_Booster>())](Mission& mission) {
            if (booster && booster->Count() > 0)
                mission.SelectStartingBooster(booster);
        });
}

void MissionManager::ChooseCurrentMainMission()
{
    if (s_mission.IsGiven() && (m_currentMainMission = Content::Load<Mission>(s_mission.Get())))
        return;
    m_currentMainMission =
        ListUtils::FindByName(mainMissions, SaveGameManager::GetProfileString(CurrentMainMissionKey));
    if (m_currentMainMission && m_currentMainMission->Unlocked())
        return;
    m_currentMainMission = mainMissions[0];
    SaveGameManager::SetProfileString(CurrentMainMissionKey, m_currentMainMission->Name());
}

void MissionManager::Load(bool opensTitle)
{
    Ref<MissionManager> manager = Instance();
    if (!manager || manager->mainMissions.empty()) {
        Log::Error("There is no mission to load");
        return;
    }
    manager->StartRoutine(manager->DoLoad(opensTitle));
}

Routine MissionManager::DoLoad(bool opensTitle)
{
    ForAllMissions(InitialiseData);
    RefreshCurrentCosts();
    LoadEvents();
    if (!m_currentMainMission)
        ApplyOptions();
    ChooseCurrentMainMission();
    // The title's loading screen waits for the world by itself.
    if (opensTitle)
        RunView::Get().OpenTitle();
    co_await CreateMissionOrFirst(m_currentMainMission);
    if (SaveGameManager::IsLoaded())
        m_currentMainMission->SetIsNew(false);
}

Routine MissionManager::CreateMissionInstance(Ref<Mission> mission)
{
    Ref<Mission> present = Mission::Instance();
    if (present && present->Name() == mission->Name())
        co_return;
    if (present)
        Destroy(&present->GetObject());
    m_hasLoadFailed = false;
    Ref<Mission> instance = Instantiate(mission.Get(), &GetObject());
    instance->OnInstantiated();
    while (!m_hasLoadFailed && instance && instance == Mission::Instance() && !instance->IsLoaded())
        co_await NextFrame();
}

Routine MissionManager::CreateMissionOrFirst(Ref<Mission> mission)
{
    co_await CreateMissionInstance(mission);
    if (!std::exchange(m_hasLoadFailed, false))
        co_return;
    Log::Error("Could not load mission: ", mission->Name());
    if (mission == mainMissions[0])
        co_return;
    m_currentMainMission = mainMissions[0];
    co_await CreateMissionInstance(m_currentMainMission);
}

void MissionManager::LoadMission(Mission& mission, bool startAutomatically, bool isTemporary)
{
    if (!IsLoadingMission())
        StartRoutine(DoLoadMission(&mission, startAutomatically, isTemporary));
    else if (mission.Name() != m_loadingMissionName)
        Log::Error("Already loading a mission: ", m_loadingMissionName, ", cannot load: ", mission.Name());
}

Routine MissionManager::DoLoadMission(Ref<Mission> mission, bool startAutomatically, bool isTemporary)
{
    m_loadingMissionName = mission->Name();
    auto isCovered = std::make_shared<bool>(false);
    ScreenTransitionManager::FadeOut([isCovered] { *isCovered = true; }, mission->transitionName);
    while (!*isCovered)
        co_await NextFrame();
    co_await CreateMissionOrFirst(mission);
    m_loadingMissionName.clear();
    Ref<Mission> instance = Mission::Instance();
    // If another mission came, as this one couldn't be loaded, it waits for the player on the title.
    bool beginsNow = startAutomatically && instance && instance->Name() == mission->Name();
    RunView::Get().OnMissionLoaded(beginsNow);
    if (beginsNow) {
        instance->SetIsTemporary(isTemporary);
        instance->Purse().SetFare(instance->tokensToPlay);
        instance->Begin();
    }
}

void MissionManager::SelectMainMission(Mission& mission, bool startAutomatically)
{
    if (!Contains(mainMissions, &mission)) {
        Log::Error("Mission is not a valid main mission: ", mission.Name());
        return;
    }
    AnalyticsManager::SendEvent("select_location", "name", mission.MissionId());
    m_currentMainMission = &mission;
    SaveGameManager::SetProfileString(CurrentMainMissionKey, mission.Name());
    LoadMission(mission, startAutomatically, false);
}

bool MissionManager::StartMultiplayerMission(const std::string& missionName)
{
    Ref<Mission> mission = ListUtils::FindByName(multiplayerMissions, missionName);
    if (!mission) {
        Log::Error("Failed to find mission: ", missionName);
        return false;
    }
    Title::Hide();
    StartTemporaryMission(*mission);
    return true;
}

Mission* MissionManager::CurrentMainMission() const { return m_currentMainMission; }

Mission* MissionManager::NextDiscountedOrNewMission() const
{
    for (const Ref<Mission>& mission : mainMissions)
        if (!mission->Unlocked() && mission->IsDiscounted())
            return mission;
    return ListUtils::Find(mainMissions, [](const Ref<Mission>& mission) { return mission->IsNew(); });
}

int MissionManager::GetMedalCount(const std::string& medalName) const
{
    int count = 0;
    for (const OnlineEvent& event : m_events)
        count += SaveGameManager::GetMedalIsFinalised(event.Id(), medalName);
    for (const Ref<Mission>& mission : mainMissions)
        count += SaveGameManager::GetMedalIsFinalised(mission->Name(), medalName);
    return count;
}

std::string MissionManager::EventsFilePath() { return Files::InData("events.dat"); }

void MissionManager::LoadEvents()
{
    if (eventCalendar)
        OnLoadEventsTaskFinished(CalendarTask(*eventCalendar, Time::WallClock()));
}

void MissionManager::OnLoadEventsTaskFinished(const OnlineTask& task)
{
    try {
        ReadEvents(task);
    } catch (const std::exception& error) {
        Log::Warning("[MissionManager] Error loading events: ", error.what());
    }
    EventsLoaded.Raise(task);
}

void MissionManager::ReadEvents(const OnlineTask& task)
{
    auto rebuild = [this](const Hashtable& tables) {
        m_events.clear();
        for (const Hashtable& table : tables) {
            OnlineEvent event;
            event.FromHashtable(table, eventMissions);
            if (event.GetMission())
                m_events.push_back(event);
            else
                Log::Warning("[MissionManager] Event not found: ", HashtableUtils::GetString(table, "id"));
        }
    };
    OnlineClient::Result result = task.LastResult();
    if (result == OnlineClient::Result::OK && task.ResultObj()) {
        m_eventsDate = Time::WallClock();
        SaveEvents(task);
        rebuild(*task.ResultObj());
    } else if (result == OnlineClient::Result::DNSError || result == OnlineClient::Result::CouldNotConnect) {
        auto text = Files::Read(EventsFilePath());
        auto cache = text ? HashtableUtils::Decode(*text) : std::nullopt;
        if (!cache)
            return;
        double date = HashtableUtils::GetDate(*cache, "date");
        double age = Time::WallClock() - date;
        double longest = offlineEventExpiryHours * 3600.0;
        // A date further ahead than that was written by a wrong clock.
        if (age <= longest && age >= -longest) {
            rebuild(HashtableUtils::GetArrayList(*cache, "events"));
            m_eventsDate = date;
        } else {
            m_events.clear();
        }
    }
}

void MissionManager::SaveEvents(const OnlineTask& task) const
{
    Hashtable cache = Hashtable::object();
    HashtableUtils::SetDate(cache, "date", m_eventsDate);
    cache["events"] = *task.ResultObj();
    if (!Files::Write(EventsFilePath(), "\xEF\xBB\xBF" + HashtableUtils::Encode(cache)))
        Log::Warning("[MissionManager] Error saving events: ", EventsFilePath());
}

} // namespace vantrel
