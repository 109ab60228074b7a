// The photos, on a cord in the hut. The chosen one hangs large before them: it can be swiped, pulled nearer, sent and
// thrown away. The world stands still meanwhile.
#pragma once

#include "core/SimpleStateMachine.h"
#include "core/TimeScaleManager.h"
#include "engine/gui/ScrollView.h"
#include "engine/input/Controls.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUITransition.h"
#include "ui/hub/HubPieces.h"

namespace engine {
class AudioSource;
}

namespace vantrel {

class GUIElement_HubPhotoThumbnail;
class GUIButton;
class GUINewSticker;
class HoverRotate;

class GUIScreen_HubPhotos : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_HubPhotos, GUIScreen_HubPlace)
public:
    enum class State { None, Initialising, LoadingPhoto, ShowingPhoto, IdlePhoto, Sharing, FinishSharing, HidingPhoto };

    // A term.
    std::string titleText;
    // Only where there are photos.
    GUITransitions transitions;
    Needed<GUITransition> shareButtonTransition;
    // Only where there are none.
    Needed<GUITransition> noPhotos;
    // The oldest is 1.
    Needed<Label> indexLabel;

    Needed<GUIElementList> photoList;
    // As wide as the canvas.
    Needed<ScrollView> scrollView;
    float photoThumbnailVisibleHalfWidth = 120;
    // This far beyond the window's edges prints are switched off.
    float photoThumbnailVisibilityPadding = 200;

    Needed<TextureWidget> photo;
    Needed<Transform> photoPivot;
    Needed<GUITouchInteraction> photoTouchInteraction;
    Needed<GUIButton> photoButton;
    Needed<HoverRotate> photoHover;
    // Where it comes from, rests and leaves to, and both sides.
    Needed<Transform> photoEnterNode, photoShowNode, photoExitNode, photoLeftNode, photoRightNode;
    // Light up when the player pulls past the first or the last photo.
    Needed<Sprite> photoBookendLeft, photoBookendRight;
    float photoBookendAlphaMax = 0.75f;
    float photoShowTransitionDuration = 0.5f;
    float photoHideTransitionDuration = 0.5f;
    float photoMaximiseZoom = 1.5f;
    float photoMinimiseZoom = 1;
    GUITransitions maximisedPhotoHideTransitions, maximisedPhotoShowTransitions;
    // Canvas units, and the same a second for one that is thrown.
    float photoChangeDistance = 600;
    float photoChangeSpeed = 2000;
    float photoMaximiseZoomThreshold = 1.25f;
    float photoMinimiseZoomThreshold = 1.1f;

    Needed<GUIButton> shareButton, deleteButton, deleteConfirmButton;
    Needed<GUITransition> sharingPopup, deletePopup;

    Ref<AudioSourceSettings> audioSourceSettings;
    std::vector<Ref<Sound>> hidePhotoSounds, showPhotoSounds, zoomStretchSounds;
    // From this zoom on the photo squeaks when it is pulled nearer.
    float zoomStretchThreshold = 3.5f;

    State CurrentState() const { return m_state.State(); }
    bool IsMaximised() const { return m_isMaximised; }

    // An index past either end hides the photo.
    void SelectPhoto(int index, Transform& enterNode);
    void MaximisePhoto();
    void MinimisePhoto();
    bool OnBack() override;
    // Not while the question whether to delete still comes up: the second half of a double press would answer it.
    bool HeedsKeys() const override { return !deletePopup->IsShowing() || deletePopup->IsShown(); }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;
    void OnClosing() override;
    void OnClosed() override;

private:
    using Thumbnail = GUIElement_HubPhotoThumbnail;

    int PhotoCount() const { return photoList->ElementCount(); }
    Thumbnail* ThumbnailAt(int index) const;
    void FillStrip();
    void UpdateThumbnailVisibility();
    void OnPhotoCountChanged();
    void OnScreenshotThumbnailClicked(GUIButton& button);

    void OnStateUpdated(State state, float realTime, float gameTime);
    void Begin();
    void FollowHand();
    void UpdateIdlePhoto();
    bool Swipe(int direction);
    void StretchPhoto(float zoom);
    void SnapPhoto();
    void LoadPhoto();
    void ShowPhoto();
    void HidePhoto(Transform& exitNode, bool instant);
    void OnPhotoShown();
    void OnPhotoHidden();
    void UnloadPhoto();
    bool IsSharing() const;

    void OnSchemeChanged(ControlScheme scheme);
    void OnPhotoClicked(GUIButton& button);
    bool OnPhotoNavigate(GUIButton& button, GUINavigationDir direction, bool isRepeat);
    void OnShareClicked(GUIButton& button);
    void PerformSharing();
    void OnShareFinished();
    void OnDeleteClicked(GUIButton& button);
    void OnDeleteConfirmClicked(GUIButton& button);
    bool OnDeleteConfirmNavigate(GUIButton& button, GUINavigationDir direction, bool isRepeat);
    void HideDeletePopup();
    static void Focus(GUIButton& button);

    SimpleStateMachine<State> m_state;
    // In the strip: 0 is the newest, -1 none.
    int m_selectedIndex = -1;
    // The photo that is shown large or about to be; 0 for none.
    int m_shownId = 0;
    float m_prevScrollPanelX = 0;
    Ref<Transform> m_nextEnterNode;
    bool m_isMaximised = false;
    float m_previousZoom = 1;
    Ref<AudioSource> m_audio;
    TimeStop m_timeStop{"gui_photos"};
};

// A print on the cord. Its picture comes when it has been near for a moment, and goes when it has been far for a while.
class GUIElement_HubPhotoThumbnail : public GUIElement_Base {
    COMPONENT(GUIElement_HubPhotoThumbnail, GUIElement_Base)
public:
    // Screens beyond either edge, and seconds.
    static constexpr float LazyLoadVisibleOffset = 0.6f;
    static constexpr float LazyLoadVisibleTime = 0.6f;
    static constexpr float LazyLoadInvisibleTime = 5;

    Needed<TextureWidget> thumbnailTexture;
    Needed<GUIButton> button;
    // Degrees.
    float selectedRotationOffset = 5;
    Needed<Object> loadingObject;
    Needed<GUINewSticker> newObject;

    int ScreenshotId() const { return m_screenshotId; }
    void SetScreenshotId(int id);
    bool IsSelected() const;
    void SetSelected(bool selected);
    bool IsNew() const;
    void SetNew(bool isNew);
    bool IsImageLoaded() const { return m_isImageLoaded; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { Unload(); }

private:
    void Load();
    void Unload();

    int m_screenshotId = 0;
    bool m_isImageLoaded = false;
    float m_visibleTimer = 0;
    float m_invisibleTimer = 0;
    Ref<Texture> m_originalTexture;
};

} // namespace vantrel
