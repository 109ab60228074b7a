// How the player rides in the world that the map shows: on what, which way round, and to which music.
#include "core/PrefabReference.h"
#include "engine/content/Fields.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "presentation/audio/MusicLayer.h"
#include "scoring/challenges/Challenge.h"
#include "ui/hub/GUIElement_CommonStar.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/MapRows.h"

namespace vantrel {

FIELDS(GUIScreen_HubMainMissions::SettingsTab, transition, button)
FIELDS(GUIScreen_HubMainMissions::StartingMountTab, transition, button, list, selectedScale, background,
       backgroundPadding)
FIELDS(GUIScreen_HubMainMissions::Direction, button, starRef)
FIELDS(GUIScreen_HubMainMissions::DirectionTab, transition, button, buttonSprite, buttonLabel, forward, reverse)
FIELDS(GUIScreen_HubMainMissions::MusicTrackTab, transition, button, list, background, backgroundPadding)

void GUIScreen_HubMainMissions::WireSettings()
{
    auto wire = [this](const SettingsTab& tab, void (GUIScreen_HubMainMissions::*setUp)()) {
        ListenForLife(tab.button->Clicked, [this, &tab, setUp](GUIButton&) { OnSettingsTabClicked(tab, setUp); });
        tab.button->CustomNavigate = {this, &GUIScreen_HubMainMissions::OnSettingsNavigate};
    };
    wire(startingMountTab, &GUIScreen_HubMainMissions::SetUpStartingMounts);
    wire(directionTab, &GUIScreen_HubMainMissions::SetUpDirections);
    wire(musicTrackTab, &GUIScreen_HubMainMissions::SetUpMusicTracks);
    ListenForLife(directionTab.forward.button->Clicked, [this](GUIButton&) { ChooseDirection(false); });
    ListenForLife(directionTab.reverse.button->Clicked, [this](GUIButton&) { ChooseDirection(true); });
}

void GUIScreen_HubMainMissions::OnSettingsTabClicked(const SettingsTab& tab, void (GUIScreen_HubMainMissions::*setUp)())
{
    if (!settingsButtonTransition->IsShowing())
        return;
    if (tab.button->IsSelected())
        (this->*setUp)();
    SelectSettingsTab(tab.button->IsSelected() ? &tab : nullptr);
}

void GUIScreen_HubMainMissions::SelectSettingsTab(const SettingsTab* tab)
{
    if (tab == m_currentSettingsTab)
        return;
    if (m_currentSettingsTab) {
        m_currentSettingsTab->transition->SnapHide();
        m_currentSettingsTab->button->SetSelected(false);
    }
    m_currentSettingsTab = tab;
    if (tab) {
        tab->transition->Show();
        tab->button->SetSelected(true);
    }
}

// Up leads into the list that has unfolded above the buttons, or else to the heading.
bool GUIScreen_HubMainMissions::OnSettingsNavigate(GUIButton&, GUINavigationDir direction, bool)
{
    if (direction != GUINavigationDir::Up)
        return false;
    const GUIButton* target = missionHeader.missionButton;
    if (m_currentSettingsTab == &startingMountTab) {
        auto* row = startingMountTab.list->GetElementAt<GUIElement_HubMissionStartingMount>(
            m_currentMission->Loadout().GetSelectedStartingMountIndex());
        target = row ? row->button.Get() : target;
    } else if (m_currentSettingsTab == &directionTab) {
        target = directionTab.reverse.button;
    } else if (m_currentSettingsTab == &musicTrackTab) {
        auto* row =
            musicTrackTab.list->GetElementAt<GUIElement_HubMissionMusicTrack>(musicTrackTab.list->ElementCount() - 1);
        target = row ? row->button.Get() : target;
    }
    Interface::Select(&target->GetObject());
    return true;
}

void GUIScreen_HubMainMissions::SetUpStartingMounts()
{
    using Row = GUIElement_HubMissionStartingMount;
    const Mission& mission = *m_currentMission;
    GUIElementList& list = *startingMountTab.list;
    list.Resize(int(mission.startingMounts.size()));
    for (int i = 0; i < list.ElementCount(); i++) {
        Row& row = *list.GetElementAt<Row>(i);
        row.SetMissionStartingMount(*mission.startingMounts[size_t(i)]);
        row.button->Clicked.Set({this, &GUIScreen_HubMainMissions::OnStartingMountClicked});
        row.SetIsSelected(i == mission.Loadout().GetSelectedStartingMountIndex(), startingMountTab.selectedScale);
    }
    list.UpdateElementPositions();
    startingMountTab.background->SetWidth(int(std::fabs(list.AccumulatedSizeOffset().x)) +
                                          startingMountTab.backgroundPadding);
}

void GUIScreen_HubMainMissions::OnStartingMountClicked(GUIButton& button)
{
    using Row = GUIElement_HubMissionStartingMount;
    const GUIElementList& list = *startingMountTab.list;
    for (int i = 0; i < list.ElementCount(); i++) {
        Row& row = *list.GetElementAt<Row>(i);
        if (row.button.Get() == &button) {
            m_currentMission->Loadout().SelectStartingMount(i);
            m_currentMission->startingMounts[size_t(i)]->SendVOEvent2D(VOEvent::Select);
        }
        row.SetIsSelected(row.button.Get() == &button, startingMountTab.selectedScale);
    }
}

void GUIScreen_HubMainMissions::SetUpDirections()
{
    const Mission& mission = *m_currentMission;
    auto setUp = [&](const Direction& direction, bool isMirrored) {
        int current = 0, most = 0;
        for (const Ref<Challenge>& challenge : mission.challenges) {
            if (challenge->mirrorMode != isMirrored)
                continue;
            most += challenge->rewardStars;
            current += challenge->IsFinalised() ? challenge->rewardStars : 0;
        }
        direction.starRef->GetInstance<GUIElement_CommonStar>()->Setup(current, most);
        direction.button->SetSelected(mission.Loadout().MirrorMode() == isMirrored);
    };
    setUp(directionTab.forward, false);
    setUp(directionTab.reverse, true);
    ShowDirection();
}

void GUIScreen_HubMainMissions::ShowDirection() const
{
    bool isMirrored = m_currentMission->Loadout().MirrorMode();
    directionTab.buttonSprite->SetMirrored(isMirrored);
    directionTab.buttonLabel->SetTerm(isMirrored ? "DIRECTION_MIRROR" : "DIRECTION_NORMAL");
}

void GUIScreen_HubMainMissions::ChooseDirection(bool isMirrored)
{
    m_currentMission->Loadout().SetMirrorMode(isMirrored);
    SetUpDirections();
}

void GUIScreen_HubMainMissions::SetUpMusicTracks()
{
    using Row = GUIElement_HubMissionMusicTrack;
    const Mission& mission = *m_currentMission;
    GUIElementList& list = *musicTrackTab.list;
    list.Resize(int(mission.musicTracks.size()));
    for (int i = 0; i < list.ElementCount(); i++) {
        Row& row = *list.GetElementAt<Row>(i);
        row.SetMusicTrack(*mission.musicTracks[size_t(i)]);
        row.button->Clicked.Set({this, &GUIScreen_HubMainMissions::OnMusicTrackClicked});
        row.button->SetSelected(i == mission.Loadout().GetSelectedMusicTrackIndex());
    }
    list.UpdateElementPositions();
    musicTrackTab.background->SetHeight(int(std::fabs(list.AccumulatedSizeOffset().y)) +
                                        musicTrackTab.backgroundPadding);
}

void GUIScreen_HubMainMissions::OnMusicTrackClicked(GUIButton& button)
{
    using Row = GUIElement_HubMissionMusicTrack;
    const GUIElementList& list = *musicTrackTab.list;
    for (int i = 0; i < list.ElementCount(); i++) {
        GUIButton& one = *list.GetElementAt<Row>(i)->button;
        if (&one == &button && i != m_currentMission->Loadout().GetSelectedMusicTrackIndex()) {
            m_currentMission->Loadout().SelectMusicTrack(i);
            LoadMusicTrack();
        }
        one.SetSelected(&one == &button);
    }
}

// A tune is heard as soon as it is chosen, also in worlds where the player isn't.
void GUIScreen_HubMainMissions::LoadMusicTrack()
{
    BundleManager* bundleManager = BundleManager::Instance();
    const MusicTrack* track = m_currentMission->Loadout().GetSelectedMusicTrack();
    if (!bundleManager || !track)
        return;
    bundleManager->BeginReferenceScope(Name());
    UnloadMusicTrack();
    m_musicTrackBundles = track->bundles;
    bundleManager->AddReference(m_musicTrackBundles, Name());
    bundleManager->EndReferenceScope(Name());
}

void GUIScreen_HubMainMissions::UnloadMusicTrack()
{
    if (BundleManager::Instance())
        BundleManager::Instance()->RemoveReference(m_musicTrackBundles, Name());
    m_musicTrackBundles.clear();
}

} // namespace vantrel
