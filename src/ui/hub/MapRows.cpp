#include "ui/hub/MapRows.h"

#include "core/GUIUtils.h"
#include "core/PrefabReference.h"
#include "engine/content/Fields.h"
#include "missions/EventCalendar.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "presentation/audio/MusicLayer.h"
#include "ui/hub/GUIElement_CommonStar.h"

namespace vantrel {

FIELDS(GUIElement_HubMainMissionOverlay, transition, iconSprite, nameLabel, button)
FIELDS(GUIElement_HubMissionStartingMount, iconSprite, button, disabledSpriteColour, starCountLabel, starCountObject)
FIELDS(GUIElement_HubMissionMusicTrack, button, title)
FIELDS(GUIElement_HubMissionThumbnail, button, lockedButtonSpriteColour, lockedIconSpriteColour, iconSprite, newObject,
       selectedObject, selectedScale, mainMissionButtonSpriteName, starRef, eventMissionButtonSpriteName, medalSprite,
       unachievedMedalColour, multiplayerMissionButtonSpriteName, categorySprite)

void GUIElement_HubMainMissionOverlay::Setup(Mission& mission, Transform& target, const Camera& camera)
{
    m_mission = &mission;
    m_target = &target;
    m_camera = const_cast<Camera*>(&camera);
    iconSprite->SetSpriteName(mission.iconName);
    nameLabel->SetTerm(mission.locationName);
    transition->Show();
}

void GUIElement_HubMainMissionOverlay::OnLateFrame()
{
    if (m_target && m_camera)
        GetTransform().SetPosition(
            GUIUtils::WorldToLocalPosition(*m_camera, m_target->WorldPosition(), *GetTransform().Parent()));
}

void GUIElement_HubMissionStartingMount::SetMissionStartingMount(const MissionStartingMount& mount)
{
    bool isOwned = mount.IsFinalised();
    iconSprite->SetSpriteName(mount.SelectionIconName());
    iconSprite->SetColor(isOwned ? Color() : disabledSpriteColour);
    button->toggleMode = isOwned ? GUIButton::ToggleMode::StickyToggle : GUIButton::ToggleMode::None;
    button->SetDisabled(!isOwned);
    starCountLabel->SetText(Concat(mount.requiredStars));
    starCountObject->SetActive(!isOwned);
}

void GUIElement_HubMissionStartingMount::SetIsSelected(bool isSelected, float selectedScale)
{
    button->SetSelected(isSelected);
    button->GetTransform().SetScale(isSelected ? selectedScale : 1);
}

void GUIElement_HubMissionMusicTrack::SetMusicTrack(const MusicTrack& track) { title->SetText(track.displayName); }

void GUIElement_HubMissionThumbnail::Show(Mission& mission, const std::string& buttonSpriteName, bool isNew)
{
    m_mission = &mission;
    m_eventId.clear();
    button->sprite->SetSpriteName(buttonSpriteName);
    iconSprite->SetSpriteName(mission.iconName);
    newObject->SetActive(isNew);
    for (Component* part : std::initializer_list<Component*>{starRef, medalSprite, categorySprite})
        part->GetObject().SetActive(false);
}

void GUIElement_HubMissionThumbnail::SetupLocation(Mission& mission)
{
    Show(mission, mainMissionButtonSpriteName, mission.IsNew());
    starRef->GetObject().SetActive(true);
    starRef->GetInstance<GUIElement_CommonStar>()->Setup(mission.CurrentStars(), mission.MaxStars());
}

void GUIElement_HubMissionThumbnail::SetupEvent(const OnlineEvent& event)
{
    Mission& mission = *event.GetMission();
    Show(mission, eventMissionButtonSpriteName, event.IsOpen() && mission.IsNew());
    m_eventId = event.Id();
    const MissionMedal* best = nullptr;
    for (const Ref<MissionMedal>& medal : mission.medals)
        if (medal->IsWon())
            best = medal;
    if (best)
        medalSprite->SetSpriteName(best->IconName());
    medalSprite->SetColor(best ? Color() : unachievedMedalColour);
    medalSprite->GetObject().SetActive(true);
}

void GUIElement_HubMissionThumbnail::SetupMultiplayer(Mission& mission)
{
    Show(mission, multiplayerMissionButtonSpriteName, mission.IsNew());
    categorySprite->GetObject().SetActive(true);
}

void GUIElement_HubMissionThumbnail::SetIsUnlocked(bool isUnlocked)
{
    m_isUnlocked = isUnlocked;
    button->sprite->SetColor(isUnlocked ? Color() : lockedButtonSpriteColour);
    iconSprite->SetColor(isUnlocked ? Color() : lockedIconSpriteColour);
}

void GUIElement_HubMissionThumbnail::SetIsSelected(bool isSelected)
{
    button->SetSelected(isSelected);
    selectedObject->SetActive(isSelected);
    GetTransform().SetScale(isSelected ? selectedScale : Vec3::One);
}

void GUIElement_HubMissionThumbnail::MarkViewed()
{
    newObject->SetActive(false);
    m_mission->SetIsNew(false);
}

} // namespace vantrel
