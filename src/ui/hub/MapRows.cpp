#include "ui/hub/MapRows.h"

#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "presentation/audio/MusicLayer.h"

namespace vantrel {

FIELDS(GUIElement_HubMainMissionOverlay, transition, iconSprite, nameLabel, button)
FIELDS(GUIElement_HubMissionStartingMount, iconSprite, button, disabledSpriteColour, starCountLabel, starCountObject)
FIELDS(GUIElement_HubMissionMusicTrack, button, title)

void GUIElement_HubMainMissionOverlay::Setup(Mission& mission, Transform& target, const Camera& camera)
{
    m_mission = &mission;
    m_target = &target;
    m_camera = const_cast<Camera*>(&camera);
    iconSprite->SetSpriteName(mission.iconName);
    nameLabel->SetTerm(mission.displayName);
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
    bool isHis = mount.IsFinalised();
    iconSprite->SetSpriteName(mount.IconName());
    iconSprite->SetColor(isHis ? Color() : disabledSpriteColour);
    button->toggleMode = isHis ? GUIButton::ToggleMode::StickyToggle : GUIButton::ToggleMode::None;
    button->SetDisabled(!isHis);
    starCountLabel->SetText(Concat(mount.requiredStars));
    starCountObject->SetActive(!isHis);
}

void GUIElement_HubMissionStartingMount::SetIsSelected(bool isSelected, float selectedScale)
{
    button->SetSelected(isSelected);
    button->GetTransform().SetScale(isSelected ? selectedScale : 1);
}

void GUIElement_HubMissionMusicTrack::SetMusicTrack(const MusicTrack& track) { title->SetText(track.displayName); }

} // namespace vantrel
