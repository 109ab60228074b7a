// The gallery's buttons, its photo as large as it gets, and its prints.
#include "core/AnalyticsManager.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Pictures.h"
#include "engine/system/Time.h"
#include "presentation/effects/Hover.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIWidgets.h"
#include "ui/hub/GUIScreen_HubPhotos.h"
#include "ui/photos/ScreenshotManager.h"

namespace vantrel {

FIELDS(GUIElement_HubPhotoThumbnail, thumbnailTexture, button, selectedRotationOffset, loadingObject, newObject)

// Where a dragged photo goes back to by itself.
static void SetDefault(MomentumScalar& scalar, float value)
{
    scalar.defaultValue = value;
    scalar.defaultLimit = {value, value};
}

void GUIScreen_HubPhotos::MaximisePhoto()
{
    GUITouchInteraction& hand = *photoTouchInteraction;
    m_isMaximised = true;
    SetDefault(hand.DragY(), -photoShowNode->Position().y);
    SetDefault(hand.zoom, photoMaximiseZoom);
    hand.zoom.returnToDefault = false;
    photoHover->SetMagnitudeScale(0.25f);
    GUITransitionUtils::HideAll(maximisedPhotoHideTransitions);
    GUITransitionUtils::ShowAll(maximisedPhotoShowTransitions);
    shareButtonTransition->Hide();
    HideDeletePopup();
    GUIPiece::Hide<GUIPiece_HubScreenTitle>();
}

void GUIScreen_HubPhotos::MinimisePhoto()
{
    GUITouchInteraction& hand = *photoTouchInteraction;
    m_isMaximised = false;
    SetDefault(hand.DragY(), 0);
    SetDefault(hand.zoom, photoMinimiseZoom);
    hand.zoom.returnToDefault = true;
    photoHover->SetMagnitudeScale(1);
    if (!IsOpen())
        return;
    GUITransitionUtils::ShowAll(maximisedPhotoHideTransitions);
    GUITransitionUtils::HideAll(maximisedPhotoShowTransitions);
    if (ScreenshotManager::IsSharingAvailable())
        shareButtonTransition->Show();
    GUIPiece::Show<GUIPiece_HubScreenTitle>();
}

// For keys: by touch the player pulls the photo nearer.
void GUIScreen_HubPhotos::OnPhotoClicked(GUIButton&)
{
    if (Controls::Scheme() != ControlScheme::Controller || m_state.State() != State::IdlePhoto)
        return;
    m_isMaximised ? MinimisePhoto() : MaximisePhoto();
    SnapPhoto();
}

// For keys: the photo is in its place at once, as no hand moves it there.
void GUIScreen_HubPhotos::SnapPhoto()
{
    photoTouchInteraction->ResetDrag(0, photoTouchInteraction->DragY().defaultValue);
    photoTouchInteraction->zoom.Reset();
}

// A player who goes on by keys may just have dragged the photo, and it would still be on its way back.
void GUIScreen_HubPhotos::OnSchemeChanged(ControlScheme scheme)
{
    if (scheme == ControlScheme::Controller)
        SnapPhoto();
}

bool GUIScreen_HubPhotos::OnPhotoNavigate(GUIButton&, GUINavigationDir direction, bool)
{
    if (direction == GUINavigationDir::Down)
        return m_isMaximised;
    if (direction == GUINavigationDir::Up)
        return false;
    bool isRight = direction == GUINavigationDir::Right;
    if (!m_isMaximised) {
        Focus(isRight ? *shareButton : *deleteButton);
        return true;
    }
    int next = m_selectedIndex + (isRight ? 1 : -1);
    if (m_selectedIndex >= 0 && next >= 0 && next < PhotoCount())
        SelectPhoto(next, isRight ? *photoRightNode : *photoLeftNode);
    return true;
}

void GUIScreen_HubPhotos::OnShareClicked(GUIButton&)
{
    if (!ScreenshotManager::IsSharingAvailable() || m_state.State() != State::IdlePhoto || m_selectedIndex < 0)
        return;
    HideDeletePopup();
    sharingPopup->Show();
    Interface::Select(&sharingPopup->GetObject());
    m_state.SetState(State::Sharing);
    AnalyticsManager::SendEvent("photo_share_clicked");
}

void GUIScreen_HubPhotos::PerformSharing()
{
    m_state.SetState(State::FinishSharing);
    if (Ref<ScreenshotManager> photos = ScreenshotManager::Instance())
        photos->ShareScreenshot(m_shownId, {this, &GUIScreen_HubPhotos::OnShareFinished});
    else
        OnShareFinished();
}

void GUIScreen_HubPhotos::OnShareFinished()
{
    sharingPopup->Hide();
    if (m_state.State() != State::FinishSharing)
        return;
    m_state.SetState(State::IdlePhoto);
    Focus(*photoButton);
}

void GUIScreen_HubPhotos::OnDeleteClicked(GUIButton& button)
{
    if (IsSharing() || PhotoCount() == 0) {
        button.SetSelected(false);
        return;
    }
    deletePopup->SetVisible(button.IsSelected());
    if (button.IsSelected())
        Focus(*deleteConfirmButton);
}

void GUIScreen_HubPhotos::HideDeletePopup()
{
    deletePopup->Hide();
    deleteButton->SetSelected(false);
}

bool GUIScreen_HubPhotos::OnDeleteConfirmNavigate(GUIButton&, GUINavigationDir direction, bool)
{
    HideDeletePopup();
    Focus(direction == GUINavigationDir::Left ? *deleteButton : *photoButton);
    return true;
}

// The neighbour of the deleted photo moves up: the older one from the right, and past the end the newer one from the
// left.
void GUIScreen_HubPhotos::OnDeleteConfirmClicked(GUIButton&)
{
    // The question may be on its way out already, with another photo behind it.
    if (!deletePopup->IsShowing())
        return;
    int index = m_selectedIndex;
    Ref<ScreenshotManager> photos = ScreenshotManager::Instance();
    if (Thumbnail* thumbnail = ThumbnailAt(index); thumbnail && photos) {
        int id = thumbnail->ScreenshotId();
        HidePhoto(*photoExitNode, true);
        thumbnail->SetSelected(false);
        photos->DeleteImage(id);
        photoList->RemoveElementAt(index);
        photoList->UpdateElementPositions();
        int next = std::min(index, PhotoCount() - 1);
        OnPhotoCountChanged();
        if (next >= 0) {
            SelectPhoto(next, next < index ? *photoLeftNode : *photoRightNode);
            LoadPhoto();
            Focus(*photoButton);
        } else {
            m_state.SetState(State::IdlePhoto);
        }
        UpdateThumbnailVisibility();
        AnalyticsManager::SendEvent("photo_deleted");
    }
    HideDeletePopup();
    scrollView->InvalidateBounds();
    scrollView->RestrictWithinBounds(false);
}

void GUIElement_HubPhotoThumbnail::OnCreated() { m_originalTexture = thumbnailTexture->GetTexture(); }

void GUIElement_HubPhotoThumbnail::OnEnabled()
{
    m_visibleTimer = m_invisibleTimer = 0;
    loadingObject->SetActive(true);
}

void GUIElement_HubPhotoThumbnail::SetScreenshotId(int id)
{
    if (m_screenshotId == id)
        return;
    Unload();
    m_screenshotId = id;
}

bool GUIElement_HubPhotoThumbnail::IsSelected() const { return button->IsSelected(); }

void GUIElement_HubPhotoThumbnail::SetSelected(bool selected)
{
    button->SetSelected(selected);
    GetTransform().SetEulerAngles({0, 0, selected ? selectedRotationOffset : 0});
}

bool GUIElement_HubPhotoThumbnail::IsNew() const { return newObject->IsShowing(); }
void GUIElement_HubPhotoThumbnail::SetNew(bool isNew) { newObject->SetShowing(isNew); }

void GUIElement_HubPhotoThumbnail::OnFrame()
{
    const Camera* camera = Interface::GetCamera();
    float place = camera ? camera->WorldToViewport(GetTransform().WorldPosition()).x : 0;
    bool isNear = place >= -LazyLoadVisibleOffset && place <= 1 + LazyLoadVisibleOffset;
    if (isNear == m_isImageLoaded) {
        m_visibleTimer = m_invisibleTimer = 0;
        return;
    }
    (isNear ? m_visibleTimer : m_invisibleTimer) += Time::UnscaledDelta();
    if (isNear && m_visibleTimer >= LazyLoadVisibleTime)
        Load();
    else if (!isNear && m_invisibleTimer >= LazyLoadInvisibleTime && !IsSelected())
        Unload();
}

void GUIElement_HubPhotoThumbnail::Load()
{
    m_isImageLoaded = true;
    loadingObject->SetActive(false);
    if (Ref<ScreenshotManager> photos = ScreenshotManager::Instance())
        photos->LoadThumbnailImage(*thumbnailTexture, m_screenshotId);
}

void GUIElement_HubPhotoThumbnail::Unload()
{
    if (!std::exchange(m_isImageLoaded, false))
        return;
    if (Ref<ScreenshotManager> photos = ScreenshotManager::Instance())
        photos->UnloadThumbnailImage(*thumbnailTexture, m_screenshotId);
    thumbnailTexture->SetTexture(m_originalTexture);
    loadingObject->SetActive(true);
}

} // namespace vantrel
