#include "ui/front/GUIScreen_Title.h"

#include "core/AdManager.h"
#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/input/Controls.h"
#include "engine/object/App.h"
#include "engine/system/Time.h"
#include "missions/GiftManager.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "platform/AccountService.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"
#include "scoring/comments/Comment.h"
#include "scoring/comments/CommentManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/GUIWidgets.h"
#include "ui/core/NotificationManager.h"
#include "ui/front/GUIPlayerName.h"
#include "ui/front/GUIScreen_SaveGameConflict.h"
#include "ui/front/GUIScreen_TitleLoad.h"
#include "ui/front/GUITitleNotification.h"
#include "ui/hub/DifficultyWidgets.h"
#include "ui/hub/GUIScreen_HubGift.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubNews.h"
#include "ui/hub/GUIScreen_HubPhotos.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/GUIWorldHub.h"
#include "ui/net/GUINotice.h"
#include "ui/net/GUIPiece_GameNetChallenge.h"
#include "ui/net/GUIPiece_GameNetPoints.h"
#include "ui/net/GUIPiece_GamePowerup.h"
#include "ui/run/GUIScreen_GameLoad.h"
#include "ui/run/HUDPieces.h"
#include "world/StartingMount.h"
#include "world/scenery/Title.h"

namespace vantrel {

FIELDS(GUIScreen_Title, mainTransitions, backButtonTransition, touchInteraction, settingsButton, profileButton,
       settingsNotificationIndicator, newsNotification, settingsExpandedTransitions, profileExpandedTransitions,
       profileSprite, locationButton, shopButton, photosButton, locationItemCycler, shopItemCycler,
       shopItemBoosterChance, adGiftTransition, adGiftButton, adZoneId, info, account, languages, generalSettings,
       progress, leaderboard, challenges, versus, quitButton, quitConfirmTransition, quitConfirmOkayButton,
       quitConfirmCancelButton, quitConfirmComments, resetProgressConfirmTransition, resetProgressConfirmOkayButton,
       resetProgressConfirmCancelButton, commentMessageBag, noInteractionCommentDelay, cameraTargetSettings,
       cameraEaseType, cameraEaseDuration, cameraOffsetFromMaxZoom, cameraIdlePeriod, cameraIdleOffset,
       cameraIdleRotation, cameraIdleTouchDelay, rideDuration, enableWorldHub, hubHintShowDelay)

void GUIScreen_Title::OnClick(GUIButton& button, Action action)
{
    ListenForLife(button.Clicked, [this, action](GUIButton&) {
        ResetIdleTime();
        (this->*action)();
    });
}

void GUIScreen_Title::OnCreated()
{
    Super::OnCreated();
    for (GUIButton* button : {settingsButton.Get(), profileButton.Get()}) {
        ListenForLife(button->Clicked, &GUIScreen_Title::OnMenuClicked);
        button->CustomNavigate = {this, &GUIScreen_Title::OnNavigate};
    }
    WirePlaces();
    for (GUIButton* button : {photosButton.Get(), newsNotification->button.Get(), quitButton.Get()})
        button->CustomNavigate = {this, &GUIScreen_Title::OnNavigate};
    WirePanels();
    ListenForLife(quitConfirmOkayButton->Clicked, [this](GUIButton&) { Quit(); });
    ListenForLife(quitConfirmCancelButton->Clicked, [this](GUIButton&) { CloseSheet(*quitConfirmTransition); });
    // The world's own music begins together with the menu's. A world may also be loaded for a ride at once or behind a
    // lobby, and there it would interrupt what is heard.
    ListenForLife(MissionLoadout::MusicTrackLoaded, [this] {
        bool leadsHere = IsOpen<GUIScreen_TitleLoad>() && !Mission::Instance()->StartAutomatically();
        if (leadsHere || IsOpen())
            SoundManager::PlayMusic(music, true);
    });
}

// Buttons that lead to places. Keys and pads come back to the one that was pressed.
void GUIScreen_Title::WirePlaces()
{
    auto leadTo = [this](GUIButton& button, auto open) {
        ListenForLife(button.Clicked, [this, open](GUIButton& clicked) {
            ResetIdleTime();
            if (IsMainMenuShowing() && open())
                m_autoSelectButton = &clicked;
        });
    };
    using Way = GUIScreen_HubScreenTransition;
    leadTo(*locationButton, [] { return GUIScreen_HubMainMissions::OpenAt(nullptr); });
    leadTo(*shopButton, [] { return Way::TransitionTo<GUIScreen_HubShop>("shop"); });
    leadTo(*photosButton, [] { return Way::TransitionTo<GUIScreen_HubPhotos>("photos"); });
    leadTo(*adGiftButton, [this] {
        auto* gift = GUIScreen::Get<GUIScreen_HubGift>();
        if (gift)
            gift->SetZoneId(adZoneId);
        return Way::TransitionTo(gift, "gift", HubReturn::ToHere);
    });
}

void GUIScreen_Title::OnOpening()
{
    Super::OnOpening();
    App::SetTargetFrameRate(App::CalmFrameRate);
    ScreenEvents::IsTitleOpen = true;
    // Pieces of a match that has just ended.
    for (GUIPiece* piece : std::initializer_list<GUIPiece*>{GUIPiece::Get<GUIPiece_GameNetPoints>(),
                                                            GUIPiece::Get<GUIPiece_GameNetChallenge>(),
                                                            GUIPiece::Get<GUIPiece_GamePowerup>()})
        if (piece)
            piece->Hide();
    ResetIdleTime();
    m_hands.Begin(0);
    if (auto* go = GUIPiece::Get<GUIPiece_CommonGoButton>()) {
        Listen(go->button->Clicked, &GUIScreen_Title::OnGoClicked);
        // By distance arrow keys would find the hut's door beside "Ride!", where the next buttons are further away, and
        // never above it.
        go->button->navigation.left = &profileButton->GetObject();
        go->button->navigation.right = &versus.button->GetObject();
        // In very wide windows the door is nearer from there, too.
        profileButton->navigation.right = &go->button->GetObject();
        if (GUIWorldHub* hub = GUIWorldHub::Instance()) {
            go->button->navigation.up = hub->hubButton.Get();
            hub->hubButton->GetComponent<GUIButton>()->navigation.down = &go->button->GetObject();
        }
    }
    if (ItemManager* items = ItemManager::Instance())
        if (const Item* costume = items->GetItemSet("costume") ? items->GetItemSet("costume")->EquippedItem() : nullptr)
            profileSprite->SetSpriteName(costume->iconName);
    SetUpAccount();
    m_items.Fill();
    StartRoutine(locationItemCycler.Run([this](const Item* current) { return m_items.NextMission(current); }));
    StartRoutine(shopItemCycler.Run(
        [this](const Item* current) { return m_items.NextShopItem(current, shopItemBoosterChance); }));
    // Listens until the screen has closed.
    Listen(AdManager::AdLoaded, [this] { UpdateNotifications(); });
    Listen(OnlineAccount::Authenticated, [this](OnlineAccount&) { UpdateNotifications(); });
    Listen(SaveGameManager::Synchronised, [this] { UpdateNotifications(); });
    if (MissionManager* missions = MissionManager::Instance())
        Listen(missions->EventsLoaded, [this](const OnlineTask&) { UpdateNotifications(); });
    if (Action origin = std::exchange(m_accountOrigin, nullptr))
        (this->*origin)();
    else
        ShowMainMenu();
    touchInteraction->Reset();
}

void GUIScreen_Title::OnClosing()
{
    Super::OnClosing();
    App::SetTargetFrameRate(0);
    ScreenEvents::IsTitleOpen = false;
    StopRoutines();
    m_accountOrigin = account.transition->IsShowing()       ? &GUIScreen_Title::OpenAccount
                      : leaderboard.transition->IsShowing() ? &GUIScreen_Title::OpenLeaderboard
                                                            : nullptr;
    HideMainMenu();
    // A present may take the player away while he chooses the difficulty.
    GUIPiece::Hide<GUIPiece_HubChooseDifficulty>();
    if (auto* go = GUIPiece::Get<GUIPiece_CommonGoButton>()) {
        Unlisten(go->button->Clicked, &GUIScreen_Title::OnGoClicked);
        GUIButton::Navigation& ways = go->button->navigation;
        ways.up = ways.left = ways.right = nullptr;
    }
}

void GUIScreen_Title::ResetIdleTime() { m_nextCommentTime = Time::RealSinceStart() + noInteractionCommentDelay; }

void GUIScreen_Title::ShowMainMenu()
{
    GUITransitionUtils::ShowAll(mainTransitions);
    Title::Show(false);
    backButtonTransition->Hide();
    GUIPiece::Show<GUIPiece_CommonGoButton>();
    AutoSelect();
    // One press rides, also the first one of all.
    if (!Interface::Selected())
        GUIButton::SelectDefault();
    ResetIdleTime();
    UpdateNotifications();
    ShowingMainTransitions.Raise();
}

void GUIScreen_Title::HideMainMenu()
{
    GUITransitionUtils::HideAll(mainTransitions);
    Title::Hide();
    adGiftTransition->Hide();
    ExpandMenu(nullptr);
    GUIPiece::Hide<GUIPiece_CommonGoButton>();
    HidingMainTransitions.Raise();
}

// Keys and pads go on where they were before.
void GUIScreen_Title::AutoSelect()
{
    Ref<GUIButton> button = std::exchange(m_autoSelectButton, nullptr);
    if (!button)
        return;
    auto isIn = [&](const GUITransitions& menu) {
        return std::any_of(menu.begin(), menu.end(),
                           [&](const auto& entry) { return &entry->GetObject() == &button->GetObject(); });
    };
    if (isIn(settingsExpandedTransitions))
        ExpandMenu(settingsButton);
    else if (isIn(profileExpandedTransitions))
        ExpandMenu(profileButton);
    // After the mouse nothing is framed, and the next key is meant to ride.
    if (Controls::Scheme() == ControlScheme::Controller)
        Interface::Select(&button->GetObject());
}

void GUIScreen_Title::ExpandMenu(const GUIButton* button)
{
    settingsButton->SetSelected(button == settingsButton);
    GUITransitionUtils::SetVisibleAll(settingsExpandedTransitions, button == settingsButton);
    profileButton->SetSelected(button == profileButton);
    GUITransitionUtils::SetVisibleAll(profileExpandedTransitions, button == profileButton);
    // Menus unfold before the hut. Arrow keys go from one entry to the next, and not to the door behind them.
    if (GUIWorldHub* hub = GUIWorldHub::Instance())
        hub->hubButton->GetComponent<GUIButton>()->navigation.priority = button ? -2 : 0;
    UpdateNotifications();
}

const GUIButton* GUIScreen_Title::ExpandedMenu() const
{
    for (const GUIButton* menu : {settingsButton.Get(), profileButton.Get()})
        if (menu->IsSelected())
            return menu;
    return nullptr;
}

void GUIScreen_Title::OnMenuClicked(GUIButton& button)
{
    if (!IsMainMenuShowing())
        return;
    ResetIdleTime();
    ExpandMenu(button.IsSelected() ? &button : nullptr);
    m_autoSelectButton = button.IsSelected() ? &button : nullptr;
}

// Leaving a menu to the side folds it up.
bool GUIScreen_Title::OnNavigate(GUIButton& button, GUINavigationDir navigationDir, bool)
{
    if (!IsMainMenuShowing())
        return true;
    ResetIdleTime();
    if (navigationDir != GUINavigationDir::Left && navigationDir != GUINavigationDir::Right)
        return false;
    const GUIButton* menu = &button;
    if (&button != settingsButton && &button != profileButton)
        menu = settingsButton->IsSelected() ? settingsButton : profileButton;
    Object* target = menu->GetNavigationTarget(navigationDir);
    if (!target)
        return true;
    ExpandMenu(nullptr);
    Interface::Select(target);
    return true;
}

void GUIScreen_Title::UpdateNotifications()
{
    GiftManager* gifts = GiftManager::Instance();
    adGiftTransition->SetVisible(IsMainMenuShowing() && gifts && gifts->IsGiftAdAvailable(adZoneId));
    bool isExpanded = settingsButton->IsSelected();
    settingsNotificationIndicator->SetCount(isExpanded ? 0 : GUIScreen_HubNews::NewNewsCount());
    if (isExpanded && newsNotification->ShouldShow())
        newsNotification->Show(newsNotification->GetTransform().Position());
    else
        newsNotification->Hide();
}

void GUIScreen_Title::OnGoClicked(GUIButton&)
{
    // A player who has hammered the intro away doesn't mean this button yet.
    if (!m_hands.IsAnswer())
        return;
    ExpandMenu(nullptr);
    if (Mission::Instance())
        Mission::Instance()->Begin();
}

void GUIScreen_Title::OnPress(bool isPressed)
{
    if (isPressed && IsMainMenuShowing())
        ExpandMenu(nullptr);
    touchInteraction->OnPress(isPressed);
}

// The second half of a double press isn't meant for what comes up.
bool GUIScreen_Title::HeedsKeys() const
{
    const GUITransition* sheet = OpenedSheet();
    return !sheet || sheet->IsShown();
}

void GUIScreen_Title::Ask(GUITransition& question)
{
    question.Show();
    HideMainMenu();
    GUIButton::SelectDefault();
}

GUITransition* GUIScreen_Title::OpenedSheet() const
{
    if (const SubScreen* panel = OpenedPanel())
        return panel->transition;
    for (GUITransition* question : {quitConfirmTransition.Get(), resetProgressConfirmTransition.Get()})
        if (question->IsShowing())
            return question;
    return nullptr;
}

void GUIScreen_Title::CloseSheet(GUITransition& sheet)
{
    if (!sheet.IsShowing() || m_isResettingProgress)
        return;
    sheet.Hide();
    ShowMainMenu();
}

void GUIScreen_Title::AskToQuit()
{
    if (OpenedSheet())
        return;
    if (quitConfirmComments && !CommentManager::IsShowingCommentator())
        quitConfirmComments->Speak();
    Ask(*quitConfirmTransition);
}

void GUIScreen_Title::Quit()
{
    if (quitConfirmTransition->IsShowing())
        App::Quit(0);
}

bool GUIScreen_Title::OnBack()
{
    auto* difficulty = GUIPiece::Get<GUIPiece_HubChooseDifficulty>();
    if (difficulty && difficulty->IsShowing()) {
        difficulty->Hide();
        (this->*m_difficultyOrigin)();
    } else if (versus.playerName->IsEditing()) {
        versus.playerName->StopEditing();
    } else if (GUITransition* sheet = OpenedSheet()) {
        CloseSheet(*sheet);
    } else if (const GUIButton* menu = ExpandedMenu()) {
        // Folds the menu up, as a second press on its button would.
        Interface::Select(&menu->GetObject());
        ExpandMenu(nullptr);
    } else if (!m_isResettingProgress) {
        AskToQuit();
    }
    return true;
}

// Signing in has failed, at the start or from here. A player who declined it needn't be told.
static void TellAccountError()
{
    Ref<OnlineAccount> account = OnlineAccount::Instance();
    if (!account || !account->HasError())
        return;
    if (account->LastError() != platform::AccountService::Cancelled)
        GUINotice::Notify("Failed", "ONLINE_SIGN_IN_FAILED");
    account->ClearError();
}

void GUIScreen_Title::OnUpdate()
{
    TellAccountError();
    if (commentMessageBag && Time::RealSinceStart() >= m_nextCommentTime && IsMainMenuShowing()) {
        commentMessageBag->Speak();
        ResetIdleTime();
    }
    if (versus.transition->IsShowing())
        EnableVersusButtons();
    if (GUIScreenManager::IsBlocked())
        return;
    GUICustomInput::PressSelected(Actions::JumpKey);
    OpenWhatWaits();
}

void GUIScreen_Title::OpenWhatWaits()
{
    if (GUIScreen_SaveGameConflict::ShouldShow())
        GUIScreenManager::PushScreen<GUIScreen_SaveGameConflict>();
    else if (NotificationManager::CanOpenDeepLink())
        NotificationManager::OpenNextDeepLink();
    else if (GUIScreen_HubGift::HasPendingRewards())
        GUIScreen_HubGift::ShowPendingRewards();
}

bool GUIScreen_Title::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                         CameraTarget& currentTarget)
{
    if (!Mission::Instance())
        return false;
    CameraTarget wanted;
    wanted.pos = Mission::Instance()->StartPos();
    wanted.ApplySettings(cameraTargetSettings);
    currentTarget = initialTarget;
    currentTarget.EaseTo(wanted, cameraEaseType, elapsedTime, cameraEaseDuration);

    // The sway begins from rest when the camera has arrived, or the view would jump.
    if (elapsedTime < cameraEaseDuration) {
        m_sway = {};
        m_aside = {};
    } else {
        UpdateSway(deltaTime);
        LookAside(deltaTime);
    }
    Vec3 offset = m_sway.Offset(), rotation = m_sway.Rotation();
    const MomentumScalar& zoom = touchInteraction->zoom;
    offset += Vec3::Forward * float(zoom) + cameraOffsetFromMaxZoom * zoom.limit.GetNormalisedValue(zoom);
    rotation += {touchInteraction->DragY(), touchInteraction->DragX(), 0};
    if (MainCamera::Instance() && MainCamera::Instance()->FlipHorizontal()) {
        offset.x = -offset.x;
        rotation.y = -rotation.y;
    }
    offset += m_aside;
    // The hero stays where he is in the picture, and the world turns about him.
    currentTarget.offset = Quat::Euler(rotation) * (currentTarget.offset + offset);
    currentTarget.rotation += rotation;
    return true;
}

// Behind an open panel the hero would be hidden but for his legs. The camera puts him on its left, as others speak on
// its right, and in upright windows below it.
void GUIScreen_Title::LookAside(float deltaTime)
{
    auto* difficulty = GUIPiece::Get<GUIPiece_HubChooseDifficulty>();
    bool hasPanel = OpenedSheet() || (difficulty && difficulty->IsShowing());
    const MainCamera* camera = MainCamera::Instance();
    float aspect = camera ? camera->GetCamera().Aspect() : 1;
    Vec3 aside;
    if (hasPanel && aspect < 1) {
        aside.y = 3.7f / aspect;
    } else if (hasPanel) {
        aside.x = std::min(7.6f, 2.4f + 2.8f * aspect);
        // In a mirrored world the hero stands on the other side, and the camera has further to go.
        if (camera && camera->FlipHorizontal())
            aside.x = -aside.x - 2;
        // A hero who begins on a mount waits in front of it, and nearer to the camera.
        const StartingMount* mount = Mission::Instance()->GetCurrentStartingMount();
        if (mount && mount->npc)
            aside.x = 0.9f * aside.x + 3.6f;
    }
    m_aside = Lerp(m_aside, aside, Clamp01(6 * deltaTime));
}

float GUIScreen_Title::ClosingDuration(const GUIScreen* next) const
{
    return next && next == GUIScreen::Get<GUIScreen_GameLoad>() ? rideDuration : Super::ClosingDuration(next);
}

void GUIScreen_Title::UpdateSway(float deltaTime)
{
    if (touchInteraction->IsPressed())
        m_lastTouchTime = Time::RealSinceStart();
    bool rests = Time::RealSinceStart() - m_lastTouchTime <= cameraIdleTouchDelay;
    m_sway.Update(rests ? 0 : deltaTime, cameraIdlePeriod, cameraIdleOffset, cameraIdleRotation);
}

} // namespace vantrel
