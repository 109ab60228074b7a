#include "ui/hub/GUIScreen_HubNews.h"

#include "core/AnalyticsManager.h"
#include "core/AssetManager.h"
#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "ui/core/DeepLink.h"

namespace vantrel {

FIELDS(OnlineNewsItem, id, postedDate, isPersonal, title, message, imageResourceName, link)
FIELDS(GUIElement_HubNewsItem, outerSpacing, innerSpacing, titleLabel, dateLabel, personalLabel, messageLabel,
       imageLoader, imageTexture, imageStartOffset, imageEndOffset, hiddenButton, linkButton, linkButtonLabel,
       linkButtonHeight, background)
FIELDS(GUIScreen_HubNews, titleText, newsItems, newsItemContainer, newsItemTransition, newsItem, scrollView,
       newsItemCentreOffset, newsItemShowDuration, newsItemShowEaseType, newsItemHideDuration, newsItemHideEaseType,
       entryNode, nextNode, previousNode, nextButtonTransition, previousButtonTransition, nextButton, previousButton,
       loadingTransition, noNewsTransition, pageDots)
FIELDS(GUIElement_HubTutorialsPageDot, selectedObject, unselectedObject, button)

GUIElement_HubNewsItem::GUIElement_HubNewsItem() = default;
GUIElement_HubNewsItem::~GUIElement_HubNewsItem() = default;

void GUIElement_HubNewsItem::OnCreated()
{
    for (GUIButton* button : {linkButton.Get(), hiddenButton.Get()}) {
        ListenForLife(button->Clicked, &GUIElement_HubNewsItem::OnLinkButtonClicked);
        ListenForLife(button->Focused, [this](GUIButton&, bool isFocused) { Focused.Raise(isFocused); });
        button->CustomNavigate = {this, &GUIElement_HubNewsItem::OnLinkButtonNavigate};
    }
}

// From the top down, each where the one above it ends.
void GUIElement_HubNewsItem::Setup(const OnlineNewsItem& item)
{
    titleLabel->SetTerm(item.title);
    dateLabel->SetText(item.postedDate);
    personalLabel->GetObject().SetActive(item.isPersonal);
    float y = titleLabel->GetTransform().Position().y;
    auto place = [&y](const Component& part, float top) {
        Vec3 position = part.GetTransform().Position();
        part.GetTransform().SetPosition({position.x, y + top, position.z});
    };
    y -= titleLabel->PrintedSize().y + float(innerSpacing);

    bool hasImage = !item.imageResourceName.empty();
    imageTexture->GetObject().SetActive(hasImage);
    imageLoader->SetTextureName(item.imageResourceName);
    if (hasImage) {
        imageTexture->SetSize(1024, 512);
        imageTexture->SetTextureRect({0, 0.5f, 1, 0.5f});
        place(*imageTexture, float(imageStartOffset));
        y += float(imageStartOffset - imageTexture->Height() + imageEndOffset - innerSpacing);
    }

    messageLabel->GetObject().SetActive(!item.message.empty());
    if (!item.message.empty()) {
        place(*messageLabel, 0);
        messageLabel->SetTerm(item.message);
        y -= messageLabel->PrintedSize().y + float(innerSpacing);
    }

    m_link = DeepLink::CreateFromUrl(item.link);
    if (m_link && !m_link->IsValid())
        m_link.reset();
    linkButton->GetObject().SetActive(m_link != nullptr);
    if (m_link) {
        // A button is placed by its middle.
        place(*linkButton, -float(linkButtonHeight) / 2);
        UpdateLinkButton();
        y -= float(linkButtonHeight + innerSpacing);
    }
    Interface::Select(&(m_link ? linkButton : hiddenButton)->GetObject());
    m_sizeOffset.y = y - float(outerSpacing);
    background->SetHeight(int(std::lround(-m_sizeOffset.y)));
}

// The link's button stays pressed once there is nothing more to open.
void GUIElement_HubNewsItem::UpdateLinkButton()
{
    linkButton->toggleMode = GUIButton::ToggleMode::StickyToggle;
    linkButton->SetSelected(!m_link->CanOpen());
    linkButtonLabel->SetTerm(m_link->Text());
}

void GUIElement_HubNewsItem::OnLinkButtonClicked(GUIButton&)
{
    if (!m_link)
        return;
    if (m_link->CanOpen())
        m_link->Open();
    UpdateLinkButton();
}

// Left and right turn to other notices, up and down move this one.
bool GUIElement_HubNewsItem::OnLinkButtonNavigate(GUIButton&, GUINavigationDir direction, bool isRepeat)
{
    if (isRepeat)
        return true;
    switch (direction) {
    case GUINavigationDir::Up: Scrolled.Raise(1); break;
    case GUINavigationDir::Down: Scrolled.Raise(-1); break;
    case GUINavigationDir::Left: NavigatedLeft.Raise(); break;
    case GUINavigationDir::Right: NavigatedRight.Raise(); break;
    case GUINavigationDir::None: break;
    }
    return true;
}

int GUIScreen_HubNews::NewNewsCount()
{
    auto* board = GUIScreen::Get<GUIScreen_HubNews>();
    if (!board || !SaveGameManager::IsLoaded())
        return 0;
    return int(std::ranges::count_if(board->newsItems, [](const OnlineNewsItem& item) { return !item.IsViewed(); }));
}

void GUIScreen_HubNews::OnCreated()
{
    Super::OnCreated();
    ListenForLife(newsItem->Scrolled, &GUIScreen_HubNews::OnScrolled);
    ListenForLife(newsItem->Focused, &GUIScreen_HubNews::OnFocused);
    ListenForLife(newsItem->NavigatedLeft, [this] { GoTo(m_current - 1); });
    ListenForLife(newsItem->NavigatedRight, [this] { GoTo(m_current + 1); });
    ListenForLife(previousButton->Clicked, [this](GUIButton&) { GoTo(m_current - 1); });
    ListenForLife(nextButton->Clicked, [this](GUIButton&) { GoTo(m_current + 1); });
    ListenForLife(m_stateMachine.StateEntered, &GUIScreen_HubNews::OnStateEntered);
    ListenForLife(m_stateMachine.StateExited, &GUIScreen_HubNews::OnStateExited);
    ListenForLife(m_stateMachine.StateUpdated, &GUIScreen_HubNews::OnStateUpdated);
}

void GUIScreen_HubNews::OnOpening()
{
    Super::OnOpening();
    GUIPiece_HubScreenTitle::SetTitleText(titleText);
    AnalyticsManager::SendEvent("open_news");
    m_stateMachine.SetState(State::LoadingNews, true);
}

void GUIScreen_HubNews::OnUpdate()
{
    Super::OnUpdate();
    m_stateMachine.UpdateState();
}

void GUIScreen_HubNews::OnClosing()
{
    Super::OnClosing();
    MoveContainer(*entryNode, newsItemHideDuration, newsItemHideEaseType);
}

void GUIScreen_HubNews::OnStateEntered(State state)
{
    switch (state) {
    case State::LoadingNews:
        Tween::KillAll(*newsItemContainer);
        newsItemContainer->SetPosition(entryNode->Position());
        newsItemContainer->GetObject().SetActive(false);
        m_current = -1;
        m_transitionDir = 0;
        loadingTransition->Show();
        break;
    case State::ShowingNewsItem: ShowNewsItem(); break;
    case State::NewsItemVisible:
        // The notice counts as read since it began to come in. Now that is kept.
        SaveGameManager::Save();
        // Pressed while the notice still came in, the view has measured it there.
        scrollView->InvalidateBounds();
        scrollView->RestrictWithinBounds(false);
        break;
    case State::HidingNewsItem:
        MoveContainer(m_transitionDir < 0 ? *nextNode : *previousNode, newsItemHideDuration, newsItemHideEaseType);
        nextButtonTransition->Hide();
        previousButtonTransition->Hide();
        break;
    case State::NoNews: noNewsTransition->Show(); break;
    }
}

void GUIScreen_HubNews::OnStateExited(State state, State)
{
    if (state == State::LoadingNews)
        loadingTransition->Hide();
    else if (state == State::NoNews)
        noNewsTransition->Hide();
}

void GUIScreen_HubNews::OnStateUpdated(State state, float realTime, float)
{
    if (state == State::LoadingNews && SaveGameManager::IsLoaded()) {
        // Begins at the newest notice that the player hasn't read.
        auto first = std::ranges::find_if(newsItems, [](const OnlineNewsItem& item) { return !item.IsViewed(); });
        m_current = first == newsItems.end() ? 0 : int(first - newsItems.begin());
        m_stateMachine.SetState(newsItems.empty() ? State::NoNews : State::ShowingNewsItem);
    } else if (state == State::ShowingNewsItem && realTime >= newsItemShowDuration) {
        m_stateMachine.SetState(State::NewsItemVisible);
    } else if (state == State::HidingNewsItem && realTime >= newsItemHideDuration) {
        m_current = m_next;
        m_stateMachine.SetState(State::ShowingNewsItem);
    }
}

void GUIScreen_HubNews::ShowNewsItem()
{
    const OnlineNewsItem& item = newsItems[size_t(m_current)];
    FillPageDots();
    newsItemContainer->GetObject().SetActive(true);
    newsItemTransition->Show();
    newsItem->Setup(item);
    newsItem->GetTransform().SetPosition({0, float(newsItemCentreOffset + newsItem->background->Height() / 2), 0});
    item.MarkViewed();
    // The view measures the notice where it will rest, before it comes in from its side.
    Tween::KillAll(*newsItemContainer);
    Vec3 start = (m_transitionDir == 0 ? entryNode : m_transitionDir < 0 ? previousNode : nextNode)->Position();
    newsItemContainer->SetPosition({});
    scrollView->InvalidateBounds();
    scrollView->ResetPosition();
    newsItemContainer->SetPosition(start);
    Tween::Position(*newsItemContainer, {}, newsItemShowDuration).SetEase(newsItemShowEaseType);
    previousButtonTransition->SetVisible(m_current > 0);
    nextButtonTransition->SetVisible(m_current + 1 < std::ssize(newsItems));
}

void GUIScreen_HubNews::MoveContainer(const Transform& to, float duration, Ease ease) const
{
    Tween::KillAll(*newsItemContainer);
    Tween::Position(*newsItemContainer, to.Position(), duration).SetEase(ease);
}

void GUIScreen_HubNews::GoTo(int index)
{
    bool isShowing = CurrentState() == State::ShowingNewsItem || CurrentState() == State::NewsItemVisible;
    if (!isShowing || index == m_current || index < 0 || index >= std::ssize(newsItems))
        return;
    m_next = index;
    m_transitionDir = index < m_current ? -1 : 1;
    m_stateMachine.SetState(State::HidingNewsItem);
}

void GUIScreen_HubNews::FillPageDots()
{
    pageDots->ClearElements();
    for (int i = 0; i < std::ssize(newsItems); i++) {
        auto* dot = pageDots->AddElement<GUIElement_HubTutorialsPageDot>();
        dot->SetIsSelected(i == m_current);
        dot->button->Clicked.Set({this, [this, i](GUIButton&) { GoTo(i); }});
    }
    pageDots->UpdateElementPositions();
}

void GUIScreen_HubNews::OnScrolled(float amount)
{
    if (!scrollView->ShouldMoveVertically())
        return;
    scrollView->MoveRelative({0, -300 * amount});
    scrollView->RestrictWithinBounds(false);
}

// Keys turn the pages on the notice itself: the arrows light up with it.
void GUIScreen_HubNews::OnFocused(bool isFocused)
{
    if (Controls::Scheme() != ControlScheme::Controller)
        return;
    previousButton->SetFocused(isFocused);
    nextButton->SetFocused(isFocused);
}

} // namespace vantrel
