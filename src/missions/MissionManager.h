// All missions, and which of them lives: the one that the player has chosen for this device, or another for a single
// run.
#pragma once

#include "core/Singleton.h"

#include <functional>
#include <string>

namespace vantrel {

class EventCalendar;
class Mission;
class OnlineEvent;
class OnlineTask;

class MissionManager : public Singleton<MissionManager> {
    COMPONENT(MissionManager, Singleton<MissionManager>)
public:
    static constexpr const char* CurrentMainMissionKey = "current_mission";

    // In the order of the map. The first is the one that everybody has.
    std::vector<Ref<Mission>> mainMissions;
    // Open now and then, under the names of events.
    std::vector<Ref<Mission>> eventMissions;
    std::vector<Ref<Mission>> multiplayerMissions;
    Ref<Mission> creditsMission;
    // For this many hours known events are believed without a connection.
    int offlineEventExpiryHours = 24;
    // Where events come from.
    Ref<EventCalendar> eventCalendar;

    MissionManager();
    ~MissionManager() override;

    // Raised after each answer, whatever it was. What is known stands in Events.
    Event<const OnlineTask&> EventsLoaded;

    // Brings the current main mission to life and goes on to the title. Where there is no manager it only complains.
    static void Load() { Load(true); }
    // Without the title, for those who return to a match's lobby.
    static void LoadBehindLobby() { Load(false); }
    // Fades to the mission's cover, and loads the mission behind it. Until that is done others are refused.
    void SelectMainMission(Mission& mission, bool startAutomatically);
    void StartTemporaryMission(Mission& mission) { LoadMission(mission, true, true); }
    // False when there is none of that name.
    bool StartMultiplayerMission(const std::string& missionName);
    bool IsLoadingMission() const { return !m_loadingMissionName.empty(); }

    Mission* CurrentMainMission() const;
    // A world on sale, else one that the player hasn't seen yet, else null. Menus point at it.
    Mission* NextDiscountedOrNewMission() const;
    // Missions whose medal of that name the player has.
    int GetMedalCount(const std::string& medalName) const;
    void RefreshCurrentCosts();
    void ResetProgress();
    // Main missions, then events, matches and the credits.
    void ForAllMissions(const std::function<void(Mission&)>& callback) const;

    const std::vector<OnlineEvent>& Events() const { return m_events; }
    static std::string EventsFilePath();
    void LoadEvents();
    void OnLoadEventsTaskFinished(const OnlineTask& task);

protected:
    void OnCreated() override;

private:
    static void InitialiseData(Mission& mission);
    void ApplyOptions() const;
    void ChooseCurrentMainMission();
    static void Load(bool opensTitle);
    Routine DoLoad(bool opensTitle);
    void LoadMission(Mission& mission, bool startAutomatically, bool isTemporary);
    Routine DoLoadMission(Ref<Mission> mission, bool startAutomatically, bool isTemporary);
    // Ends when it has its world, when that can't be loaded, and when another one has taken its place.
    Routine CreateMissionInstance(Ref<Mission> mission);
    // Does the same, but a mission that can't be loaded gives way to the first one.
    Routine CreateMissionOrFirst(Ref<Mission> mission);
    void OnLocationLoadFailed() { m_hasLoadFailed = true; }
    void OnProgressReplaced();

    void ReadEvents(const OnlineTask& task);
    void SaveEvents(const OnlineTask& task) const;

    std::string m_loadingMissionName;
    bool m_hasLoadFailed = false;
    Ref<Mission> m_currentMainMission;
    // Universal time.
    double m_eventsDate = 0;
    std::vector<OnlineEvent> m_events;
};

} // namespace vantrel
