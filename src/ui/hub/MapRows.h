// What the map lists: worlds at the first visit, then how the player rides there and to which music.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace vantrel {

class Mission;
class MissionStartingMount;
class MusicTrack;
class OnlineEvent;
class PrefabReference;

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

// A world, an event or a match in small, each with what counts there: stars, the best medal, the kind of match.
class GUIElement_HubMissionThumbnail : public GUIElement_Base {
    COMPONENT(GUIElement_HubMissionThumbnail, GUIElement_Base)
public:
    Needed<GUIButton> button;
    Color lockedButtonSpriteColour, lockedIconSpriteColour;
    Needed<Sprite> iconSprite;
    Needed<Object> newObject;
    Needed<Object> selectedObject;
    Vec3 selectedScale{1.1f, 1.1f, 1.1f};
    std::string mainMissionButtonSpriteName = "gui_button_mission_main";
    Needed<PrefabReference> starRef;
    std::string eventMissionButtonSpriteName = "gui_button_mission_event";
    Needed<Sprite> medalSprite;
    Color unachievedMedalColour;
    std::string multiplayerMissionButtonSpriteName = "gui_button_mission_multiplayer";
    Needed<Sprite> categorySprite;

    // Where it stands among its like.
    int SortIndex = 0;

    void SetupLocation(Mission& mission);
    void SetupEvent(const OnlineEvent& event);
    void SetupMultiplayer(Mission& mission);
    Mission* GetMission() const { return m_mission; }
    // Empty for what isn't an event.
    const std::string& EventId() const { return m_eventId; }

    bool IsUnlocked() const { return m_isUnlocked; }
    void SetIsUnlocked(bool isUnlocked);
    bool IsSelected() const { return button->IsSelected(); }
    void SetIsSelected(bool isSelected);
    void MarkViewed();

private:
    void Show(Mission& mission, const std::string& buttonSpriteName, bool isNew);

    Ref<Mission> m_mission;
    std::string m_eventId;
    bool m_isUnlocked = true;
};

} // namespace vantrel
