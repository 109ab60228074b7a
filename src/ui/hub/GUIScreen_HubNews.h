// The notice board of the hut: one notice at a time, the newest first, and each with a way to what it tells of.
#pragma once

#include "core/SimpleStateMachine.h"
#include "engine/content/Unused.h"
#include "engine/gui/ScrollView.h"
#include "save/online/OnlineNewsItem.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/hub/HubPieces.h"

namespace vantrel {

class DeepLink;
class TextureResourceLoader;

// The notice itself, as long as what stands on it.
class GUIElement_HubNewsItem : public GUIElement_Base {
    COMPONENT(GUIElement_HubNewsItem, GUIElement_Base)
public:
    int outerSpacing = 100;
    int innerSpacing = 50;
    Needed<Label> titleLabel, dateLabel, personalLabel, messageLabel;
    Needed<TextureResourceLoader> imageLoader;
    Needed<TextureWidget> imageTexture;
    int imageStartOffset = 174;
    int imageEndOffset = 0;
    // Takes the keys when the notice has no link.
    Needed<GUIButton> hiddenButton;
    Needed<GUIButton> linkButton;
    Needed<Label> linkButtonLabel;
    int linkButtonHeight = 264;
    Needed<Widget> background;

    Event<> NavigatedLeft, NavigatedRight;
    // Up is 1.
    Event<float> Scrolled;
    Event<bool> Focused;

    GUIElement_HubNewsItem();
    ~GUIElement_HubNewsItem() override;
    void Setup(const OnlineNewsItem& newsItem);
    Vec2 SizeOffset() const override { return m_sizeOffset; }

protected:
    void OnCreated() override;

private:
    void UpdateLinkButton();
    void OnLinkButtonClicked(GUIButton&);
    bool OnLinkButtonNavigate(GUIButton&, GUINavigationDir direction, bool isRepeat);

    std::unique_ptr<DeepLink> m_link;
    Vec2 m_sizeOffset;
};

// One of the dots below the notices: says which one is shown, and leads to the others.
class GUIElement_HubTutorialsPageDot : public GUIElement_Base {
    COMPONENT(GUIElement_HubTutorialsPageDot, GUIElement_Base)
public:
    Needed<Object> selectedObject;
    Unused<Ref<Object>> unselectedObject;
    Needed<GUIButton> button;

    void SetIsSelected(bool isSelected) { selectedObject->SetActive(isSelected); }
};

class GUIScreen_HubNews : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_HubNews, GUIScreen_HubPlace)
public:
    enum class State { LoadingNews, ShowingNewsItem, NewsItemVisible, HidingNewsItem, NoNews };

    // A term.
    std::string titleText;
    // What hangs there, the newest first.
    std::vector<OnlineNewsItem> newsItems;
    Needed<Transform> newsItemContainer;
    Needed<GUITransition> newsItemTransition;
    Needed<GUIElement_HubNewsItem> newsItem;
    Needed<ScrollView> scrollView;
    int newsItemCentreOffset = 100;
    float newsItemShowDuration = 0.5f;
    Ease newsItemShowEaseType = Ease::QuintOut;
    float newsItemHideDuration = 0.3f;
    Ease newsItemHideEaseType = Ease::QuintOut;
    // Where a notice comes from when the board opens, and both sides.
    Needed<Transform> entryNode, nextNode, previousNode;
    Needed<GUITransition> nextButtonTransition, previousButtonTransition;
    Needed<GUIButton> nextButton, previousButton;
    Needed<GUITransition> loadingTransition, noNewsTransition;
    // A dot for each notice.
    Needed<GUIElementList> pageDots;

    // Notices that the player hasn't read.
    static int NewNewsCount();
    static bool HasNewNews() { return NewNewsCount() > 0; }

    State CurrentState() const { return m_stateMachine.State(); }
    // -1 for none.
    int CurrentIndex() const { return m_current; }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnUpdate() override;
    void OnClosing() override;

private:
    void OnStateEntered(State state);
    void OnStateExited(State state, State next);
    void OnStateUpdated(State state, float realTime, float gameTime);
    void ShowNewsItem();
    void MoveContainer(const Transform& to, float duration, Ease ease) const;
    void GoTo(int index);
    void FillPageDots();
    void OnScrolled(float amount);
    void OnFocused(bool isFocused);

    SimpleStateMachine<State> m_stateMachine;
    int m_current = -1;
    // The notice that follows once the present one has gone.
    int m_next = -1;
    // -1 when it comes from the previous side, 1 from the next one.
    int m_transitionDir = 0;
};

} // namespace vantrel
