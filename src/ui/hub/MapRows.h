// What the map lists: worlds at the first visit, then how he rides there and to which music.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace vantrel {

class Mission;
class MissionStartingMount;
class MusicTrack;

// Stands over its world, wherever the camera goes.
class GUIElement_HubMainMissionOverlay : public GUIElement_Base {
    COMPONENT(GUIElement_HubMainMissionOverlay, GUIElement_Base)
public:
    Needed<GUITransition> transition;
    Needed<Sprite> iconSprite;
    Needed<Label> nameLabel;
    Needed<GUIButton> button;

    void Setup(Mission& mission, Transform& target, const Camera& camera);
    Mission* GetMission() const { return m_mission; }

protected:
    void OnLateFrame() override;

private:
    Ref<Mission> m_mission;
    Ref<Transform> m_target;
    Ref<Camera> m_camera;
};

class GUIElement_HubMissionStartingMount : public GUIElement_Base {
    COMPONENT(GUIElement_HubMissionStartingMount, GUIElement_Base)
public:
    Needed<Sprite> iconSprite;
    Needed<GUIButton> button;
    Color disabledSpriteColour{0.5f, 0.5f, 0.5f};
    Needed<Label> starCountLabel;
    // With the star beside the number.
    Needed<Object> starCountObject;

    void SetMissionStartingMount(const MissionStartingMount& mount);
    void SetIsSelected(bool isSelected, float selectedScale);
};

class GUIElement_HubMissionMusicTrack : public GUIElement_Base {
    COMPONENT(GUIElement_HubMissionMusicTrack, GUIElement_Base)
public:
    Needed<GUIButton> button;
    Needed<Label> title;

    void SetMusicTrack(const MusicTrack& track);
};

} // namespace vantrel
