#include "ui/hub/GUIScreen_HubPhotos.h"

#include "core/AnalyticsManager.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/gui/Pictures.h"
#include "engine/tween/Tween.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/effects/Hover.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/photos/ScreenshotManager.h"

namespace vantrel {

FIELDS(GUIScreen_HubPhotos, titleText, transitions, shareButtonTransition, noPhotos, indexLabel, photoList, scrollView,
       photoThumbnailVisibleHalfWidth, photoThumbnailVisibilityPadding, photo, photoPivot, photoTouchInteraction,
       photoButton, photoHover, photoEnterNode, photoShowNode, photoExitNode, photoLeftNode, photoRightNode,
       photoBookendLeft, photoBookendRight, photoBookendAlphaMax, photoShowTransitionDuration,
       photoHideTransitionDuration, photoMaximiseZoom, photoMinimiseZoom, maximisedPhotoHideTransitions,
       maximisedPhotoShowTransitions, photoChangeDistance, photoChangeSpeed, photoMaximiseZoomThreshold,
       photoMinimiseZoomThreshold, shareButton, deleteButton, deleteConfirmButton, sharingPopup, deletePopup,
       audioSourceSettings, hidePhotoSounds, showPhotoSounds, zoomStretchSounds, zoomStretchThreshold)

void GUIScreen_HubPhotos::Focus(GUIButton& button) { Interface::Select(&button.GetObject()); }

void GUIScreen_HubPhotos::OnCreated()
{
    Super::OnCreated();
    m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings);
    ListenForLife(m_state.StateUpdated, &GUIScreen_HubPhotos::OnStateUpdated);
    ListenForLife(photoButton->Clicked, &GUIScreen_HubPhotos::OnPhotoClicked);
    photoButton->CustomNavigate = {this, &GUIScreen_HubPhotos::OnPhotoNavigate};
    ListenForLife(shareButton->Clicked, &GUIScreen_HubPhotos::OnShareClicked);
    ListenForLife(deleteButton->Clicked, &GUIScreen_HubPhotos::OnDeleteClicked);
    ListenForLife(deleteConfirmButton->Clicked, &GUIScreen_HubPhotos::OnDeleteConfirmClicked);
    deleteConfirmButton->CustomNavigate = {this, &GUIScreen_HubPhotos::OnDeleteConfirmNavigate};
    ListenForLife(Controls::SchemeChanged, &GUIScreen_HubPhotos::OnSchemeChanged);
}

void GUIScreen_HubPhotos::OnOpening()
{
    Super::OnOpening();
    GUIPiece_HubScreenTitle::SetTitleText(titleText);
    m_timeStop.Hold();
    scrollView->clipSize.x = float(GUIUtils::UIWidth());
    photoPivot->SetPosition(photoEnterNode->Position());
    // The photo comes with the strip. Before that, keys would select it, and then their frame would fly across the bare
    // wall to the strip.
    photoPivot->GetObject().SetActive(false);
    m_state.SetState(State::None);
    photoList->ClearElements();
}

void GUIScreen_HubPhotos::OnOpened()
{
    Super::OnOpened();
    AnalyticsManager::SendEvent("open_photos");
    FillStrip();
    m_prevScrollPanelX = scrollView->ClipOffset().x;
    OnPhotoCountChanged();
    UpdateThumbnailVisibility();
    m_selectedIndex = -1;
    m_previousZoom = photoTouchInteraction->zoom;
    m_state.SetState(State::Initialising);
}

void GUIScreen_HubPhotos::OnClosing()
{
    Super::OnClosing();
    m_timeStop.Release();
    m_audio->Stop();
    if (m_isMaximised)
        MinimisePhoto();
    if (Ref<ScreenshotManager> photos = ScreenshotManager::Instance())
        photos->MarkAllScreenshotsViewed();
}

void GUIScreen_HubPhotos::OnClosed()
{
    UnloadPhoto();
    // The list uses its prints again: the next time they would still have their stickers, and lose them before the
    // player's eyes.
    photoList->ForEachElement<Thumbnail>([](Thumbnail& one) { one.SetNew(false); });
    photoList->ClearElements();
    m_state.SetState(State::None);
    Super::OnClosed();
}

bool GUIScreen_HubPhotos::OnBack()
{
    if (m_isMaximised) {
        MinimisePhoto();
        SnapPhoto();
        Focus(*photoButton);
    } else if (deletePopup->IsShowing()) {
        HideDeletePopup();
        // Not back on the button that deletes, or the next press would ask the same again.
        Focus(*photoButton);
    } else if (!IsSharing() && !GUIScreenManager::IsBlocked()) {
        HidePhoto(*photoExitNode, false);
        noPhotos->Hide();
        GUIScreenManager::PopScreen();
    }
    return true;
}

// The strip.

GUIElement_HubPhotoThumbnail* GUIScreen_HubPhotos::ThumbnailAt(int index) const
{
    return photoList->GetElementAt<Thumbnail>(index);
}

void GUIScreen_HubPhotos::FillStrip()
{
    if (Ref<ScreenshotManager> photos = ScreenshotManager::Instance())
        for (const auto& one : photos->Screenshots()) {
            auto* thumbnail = photoList->AddElement<Thumbnail>();
            thumbnail->SetScreenshotId(one.screenshotId);
            thumbnail->SetSelected(false);
            thumbnail->SetNew(one.viewCount == 0);
            thumbnail->button->Clicked.Set({this, &GUIScreen_HubPhotos::OnScreenshotThumbnailClicked});
            thumbnail->button->navigation.up = &photoButton->GetObject();
        }
    photoList->ReverseElements();
    photoList->UpdateElementPositions();
    scrollView->ResetPosition();
    scrollView->RestrictWithinBounds(true);
}

void GUIScreen_HubPhotos::UpdateThumbnailVisibility()
{
    float left = scrollView->ClipRect().x, right = scrollView->ClipRect().Right();
    for (int i = 0; i < PhotoCount(); i++) {
        Thumbnail& thumbnail = *ThumbnailAt(i);
        float x = scrollView->GetTransform().FromWorld(thumbnail.GetTransform().WorldPosition()).x;
        float beyond = photoThumbnailVisibleHalfWidth + photoThumbnailVisibilityPadding;
        // The first print stays on however far the strip has been pulled, or the view would take another one for its
        // beginning.
        thumbnail.GetObject().SetActive(i == 0 || (x >= left - beyond && x <= right + beyond));
    }
}

void GUIScreen_HubPhotos::OnPhotoCountChanged()
{
    bool hasPhotos = PhotoCount() > 0;
    photoPivot->GetObject().SetActive(hasPhotos);
    noPhotos->SetVisible(!hasPhotos);
    if (hasPhotos)
        return;
    GUITransitionUtils::HideAll(transitions);
    shareButtonTransition->Hide();
}

void GUIScreen_HubPhotos::OnScreenshotThumbnailClicked(GUIButton& button)
{
    int index = photoList->FindElementIndex<Thumbnail>([&](Thumbnail& one) { return one.button.Get() == &button; });
    Transform& enterNode = m_selectedIndex < 0       ? *photoEnterNode
                           : m_selectedIndex < index ? *photoRightNode
                                                     : *photoLeftNode;
    SelectPhoto(index, enterNode);
}

bool GUIScreen_HubPhotos::IsSharing() const
{
    return m_state.State() == State::Sharing || m_state.State() == State::FinishSharing;
}

void GUIScreen_HubPhotos::SelectPhoto(int index, Transform& enterNode)
{
    if (index == m_selectedIndex)
        return;
    Thumbnail* thumbnail = ThumbnailAt(index);
    if (IsSharing()) {
        if (thumbnail)
            thumbnail->SetSelected(false);
        return;
    }
    if (Thumbnail* previous = ThumbnailAt(m_selectedIndex))
        previous->SetSelected(false);
    if (!thumbnail) {
        HidePhoto(*photoExitNode, false);
        return;
    }
    // This far along the strip it may have been switched off.
    thumbnail->GetObject().SetActive(true);
    thumbnail->SetSelected(true);
    thumbnail->SetNew(false);
    if (Ref<ScreenshotManager> photos = ScreenshotManager::Instance())
        photos->AddScreenshotViewCount(thumbnail->ScreenshotId());
    m_nextEnterNode = &enterNode;

    State state = m_state.State();
    if (state == State::ShowingPhoto || state == State::IdlePhoto)
        HidePhoto(m_selectedIndex < index ? *photoLeftNode : *photoRightNode, false);
    m_selectedIndex = index;
    if (state == State::None || state == State::Initialising || state == State::LoadingPhoto)
        LoadPhoto();
}

// The large photo.

void GUIScreen_HubPhotos::OnUpdate()
{
    Super::OnUpdate();
    // The strip still begins at the window's left edge once the player has changed the window's width.
    auto width = float(GUIUtils::UIWidth());
    if (float before = std::exchange(scrollView->clipSize.x, width); before != width) {
        scrollView->MoveRelative({(before - width) / 2, 0});
        scrollView->RestrictWithinBounds(true);
    }
    m_state.UpdateState();
    float x = scrollView->ClipOffset().x;
    if (std::exchange(m_prevScrollPanelX, x) != x || scrollView->IsDragging())
        UpdateThumbnailVisibility();
}

// Without photos nothing is selected. A player with a single key has none that goes back, and would stay here for ever.
static void SelectWayBack()
{
    auto* title = GUIPiece::Get<GUIPiece_HubScreenTitle>();
    Ref<Object> close = title ? title->closeButtonObject : nullptr;
    bool isByKeys = Controls::Scheme() == ControlScheme::Controller;
    if (isByKeys && !Interface::Selected() && close && close->IsActiveInHierarchy())
        Interface::Select(close.Get());
}

void GUIScreen_HubPhotos::OnStateUpdated(State state, float realTime, float)
{
    switch (state) {
    case State::Initialising:
        if (realTime > 0)
            Begin();
        break;
    case State::LoadingPhoto:
        if (photo->GetTexture())
            ShowPhoto();
        break;
    case State::IdlePhoto:
        if (m_selectedIndex >= 0)
            UpdateIdlePhoto();
        else if (PhotoCount() == 0)
            SelectWayBack();
        break;
    case State::Sharing:
        FollowHand();
        if (realTime > sharingPopup->showDelay + sharingPopup->showDuration)
            PerformSharing();
        break;
    default: break;
    }
}

void GUIScreen_HubPhotos::Begin()
{
    GUIPiece::Show<GUIPiece_HubScreenTitle>();
    if (PhotoCount() == 0) {
        m_state.SetState(State::IdlePhoto);
        return;
    }
    GUITransitionUtils::ShowAll(transitions);
    if (ScreenshotManager::IsSharingAvailable())
        shareButtonTransition->Show();
    SelectPhoto(0, *photoEnterNode);
    Focus(*ThumbnailAt(0)->button);
    scrollView->ResetPosition();
    scrollView->RestrictWithinBounds(true);
}

void GUIScreen_HubPhotos::FollowHand()
{
    GUITouchInteraction& hand = *photoTouchInteraction;
    photoPivot->SetPosition(photoShowNode->Position() + Vec3{hand.DragX(), hand.DragY()});
    photoPivot->SetScale(photoShowNode->Scale() * float(hand.zoom));
}

void GUIScreen_HubPhotos::UpdateIdlePhoto()
{
    FollowHand();
    GUITouchInteraction& hand = *photoTouchInteraction;
    float zoom = hand.zoom;
    photoBookendLeft->GetObject().SetActive(false);
    photoBookendRight->GetObject().SetActive(false);
    if (!Swipe(1) && !Swipe(-1)) {
        if (!m_isMaximised && zoom >= photoMaximiseZoomThreshold)
            MaximisePhoto();
        else if (m_isMaximised && zoom <= photoMinimiseZoomThreshold)
            MinimisePhoto();
        else
            photoHover->SetEnabled(!hand.IsPressed());
    }
    StretchPhoto(zoom);
}

// Onwards is 1: the photo goes to the left, and the older one comes from the right.
bool GUIScreen_HubPhotos::Swipe(int direction)
{
    GUITouchInteraction& hand = *photoTouchInteraction;
    float pulled = hand.DragX() * float(-direction), speed = hand.DragX().Speed() * float(-direction);
    if (pulled <= photoChangeDistance && (hand.IsPressed() || speed <= photoChangeSpeed))
        return false;
    int next = m_selectedIndex + direction;
    if (next >= 0 && next < PhotoCount()) {
        SelectPhoto(next, direction > 0 ? *photoRightNode : *photoLeftNode);
        return true;
    }
    float most = direction > 0 ? -hand.DragX().limit.min : hand.DragX().limit.max;
    Sprite& bookend = direction > 0 ? *photoBookendRight : *photoBookendLeft;
    bookend.SetAlpha(photoBookendAlphaMax * InverseLerp(photoChangeDistance, most, pulled));
    bookend.GetObject().SetActive(true);
    return true;
}

void GUIScreen_HubPhotos::StretchPhoto(float zoom)
{
    bool hasGrown = zoom > std::exchange(m_previousZoom, zoom);
    if (!hasGrown || zoom < zoomStretchThreshold || zoomStretchSounds.empty() || m_audio->IsPlaying())
        return;
    m_audio->clip = Random::Pick(zoomStretchSounds)->clip;
    m_audio->loops = false;
    m_audio->Play();
}

void GUIScreen_HubPhotos::LoadPhoto()
{
    UnloadPhoto();
    m_state.SetState(State::LoadingPhoto, true);
    const Thumbnail& thumbnail = *ThumbnailAt(m_selectedIndex);
    m_shownId = thumbnail.ScreenshotId();
    if (Ref<ScreenshotManager> photos = ScreenshotManager::Instance())
        photos->LoadImage(*photo, m_shownId);
    indexLabel->SetText(Language::Number(PhotoCount() - m_selectedIndex));
    photoHover->SetEnabled(false);
    photoHover->GetTransform().SetPosition({});
    photoHover->GetTransform().SetRotation({});
    Tween::KillAll(*photoPivot);
    photoPivot->SetPosition(photoEnterNode->Position());
    photoTouchInteraction->Reset();
    photoTouchInteraction->SetPressed(false);
}

void GUIScreen_HubPhotos::UnloadPhoto()
{
    Ref<ScreenshotManager> photos = ScreenshotManager::Instance();
    if (int id = std::exchange(m_shownId, 0); id != 0 && photos)
        photos->UnloadImage(*photo, id);
}

void GUIScreen_HubPhotos::ShowPhoto()
{
    m_state.SetState(State::ShowingPhoto);
    photoTouchInteraction->Reset();
    const Transform& from = m_nextEnterNode ? *m_nextEnterNode : *photoEnterNode;
    photoPivot->SetPosition(from.Position());
    photoPivot->SetScale(from.Scale());
    Vec3 scale = photoShowNode->Scale() * float(photoTouchInteraction->zoom);
    Vec3 place = photoShowNode->Position() + Vec3{photoTouchInteraction->DragX(), photoTouchInteraction->DragY()};
    Tween::Scale(*photoPivot, scale, photoShowTransitionDuration).SetEase(Ease::QuadOut);
    Tween::Position(*photoPivot, place, photoShowTransitionDuration)
        .SetEase(Ease::QuadOut)
        .OnDone({this, &GUIScreen_HubPhotos::OnPhotoShown});
    SoundManager::PlayRandomSound(showPhotoSounds, SoundGroup::UI);
}

void GUIScreen_HubPhotos::OnPhotoShown()
{
    m_state.SetState(State::IdlePhoto);
    photoHover->SetEnabled(true);
}

void GUIScreen_HubPhotos::HidePhoto(Transform& exitNode, bool instant)
{
    m_state.SetState(State::HidingPhoto);
    HideDeletePopup();
    m_selectedIndex = -1;
    Tween::KillAll(*photoPivot);
    if (instant) {
        photoPivot->SetPosition(exitNode.Position());
        OnPhotoHidden();
        return;
    }
    Tween::Scale(*photoPivot, exitNode.Scale(), photoHideTransitionDuration).SetEase(Ease::QuadOut);
    Tween::Position(*photoPivot, exitNode.Position(), photoHideTransitionDuration)
        .SetEase(Ease::QuadOut)
        .OnDone({this, &GUIScreen_HubPhotos::OnPhotoHidden});
    SoundManager::PlayRandomSound(hidePhotoSounds, SoundGroup::UI);
}

void GUIScreen_HubPhotos::OnPhotoHidden()
{
    UnloadPhoto();
    if (ThumbnailAt(m_selectedIndex))
        LoadPhoto();
}

} // namespace vantrel
