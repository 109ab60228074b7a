// What stands in the hut, and what it tells of the player: his last photos, his rank, his coins, what he wears, and
// what the map and the shop hold ready. The hut itself belongs to the scenery of the start; it stands where the anchor
// is.
#pragma once

#include "core/Singleton.h"
#include "engine/system/Range.h"
#include "presentation/camera/MainCamera.h"
#include "ui/front/TitleItems.h"

namespace engine {
class ClipPlayer;
class Panel;
class Renderer;
class WorldText;
} // namespace engine

namespace vantrel {

class Mission;

// Where the hut stands, and what of it changes when the player goes in.
class GUIWorldHubAnchor : public Component {
    COMPONENT(GUIWorldHubAnchor, Component)
public:
    // Away while the camera is inside, and what lies before the window is there instead.
    Needed<Object> outside;
    Needed<Object> yard;
    // Has the clips "Open" and "Shut".
    Needed<ClipPlayer> door;

    static Ref<GUIWorldHubAnchor> Instance() { return *s_instance; }

protected:
    void OnEnabled() override { s_instance = this; }
    void OnDisabled() override;

private:
    static inline PerGame<Ref<GUIWorldHubAnchor>> s_instance;
};

// Where a thing of the hut stands in upright windows, and how large it is there: they show less of the room's width
// and more of its height.
class GUIWorldHubUprightPlace : public Component {
    COMPONENT(GUIWorldHubUprightPlace, Component)
public:
    Vec3 position;
    Vec3 scale{1, 1, 1};

    void SetUpright(bool isUpright);

private:
    // Whether the thing stands there. Then the fields above keep the place that it has left.
    bool m_isThere = false;
};

class GUIWorldHub : public Singleton<GUIWorldHub> {
    COMPONENT(GUIWorldHub, Singleton<GUIWorldHub>)
public:
    // After the camera, whose place decides what is seen of the hut.
    static constexpr int FrameOrder = MainCamera::FrameOrder + 1;

    struct PhotoThumbnail {
        RECORD(PhotoThumbnail)
        // Covers what hangs there otherwise.
        Needed<Renderer> picture;
    };

    // The button on the door, there while the title's menu shows.
    Needed<Object> hubButton;
    Needed<Transform> root;
    // From the anchor.
    Vec3 rootPositonOffset;
    // Only there while somebody can see into the hut.
    Needed<Object> room;
    // The space between the walls, within the root.
    Vector3Range inside;

    Needed<Panel> labelPanel;
    float labelFadeInDuration = 0.5f;
    // Seconds that the labels stay when the hut closes.
    float labelFadeOutDelay = 1;
    float labelFadeOutDuration = 0.5f;
    // Where the label of a small world that is new, or cheaper today, stands from that world: low before it, so that
    // what is behind can be read.
    Vec3 labelOffset{0, 0.5f, -0.45f};

    // Lies round the small world of the next ride. Those beside it are named as Mission::mapCameraNode calls them.
    Needed<Transform> mapMarker;
    Needed<GUITransition> worldMapNewTransition, worldMapDiscountedTransition;
    Needed<WorldText> rankLabel, coinCountLabel;
    Needed<Sprite> profileSprite;
    Needed<Object> easyDifficultyObject, hardDifficultyObject;
    float shopItemBoosterChance = 0.2f;
    ItemCycler shopItemCycler;
    // The newest first.
    std::vector<PhotoThumbnail> photos;
    // Turned around in a mirrored picture, so that they can be read.
    std::vector<Ref<Transform>> flipNodes;

    // The camera is between the hut's walls.
    bool IsInside() const { return m_isInside; }
    // Holds for one frame, so it is called in each.
    void KeepLabelsVisible() { m_shouldKeepLabelsVisible = true; }

protected:
    void OnStarted() override;
    void OnLateFrame() override;
    void OnDisabled() override { Hide(); }

private:
    void Show(const GUIWorldHubAnchor& anchor);
    void Hide();
    void Refresh();
    void RefreshPhotos();
    void FollowCamera(const GUIWorldHubAnchor& anchor);
    const Transform* WorldOnTable(const Mission* mission) const;
    void UpdateMarker() const;
    void UpdateLabels();

    bool m_isShowing = false;
    bool m_isDoorOpen = false;
    bool m_isInside = false;
    bool m_isFlipped = false;
    bool m_isUpright = false;
    bool m_shouldKeepLabelsVisible = false;
    float m_labelFadeTimer = 0;
    TitleItems m_items;
    // The photo in each picture frame; 0 for none.
    std::vector<int> m_photoIds;
};

} // namespace vantrel
