#include "ui/net/GUINotice.h"

#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Pictures.h"
#include "engine/picture/Screen.h"
#include "engine/system/Time.h"
#include "platform/AccountService.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/GUIWidgets.h"
#include "ui/front/GUIPlayerName.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GamePhoto.h"

namespace vantrel {

FIELDS(GUINotice, transition, iconSprite, titleLabel, textLabel, showDuration, place, uprightShiftInRides,
       wideShiftInRides, wideShiftBelowPanels)

void GUINotice::Notify(const std::string& iconName, const std::string& term, const std::string& value)
{
    if (Ref<GUINotice> shown = Instance())
        shown->m_waiting.push_back({iconName, term, value});
}

void GUINotice::OnCreated()
{
    Super::OnCreated();
    m_uprightShift = place->shift;
    ListenForLife(platform::AccountService::AchievementUnlocked, &GUINotice::OnAchievementUnlocked);
    ListenForLife(OnlineAccount::Authenticated, &GUINotice::OnAuthenticated);
    ListenForLife(OnlineAccount::Deauthenticated, &GUINotice::OnDeauthenticated);
    ListenForLife(SaveGameManager::Synchronised, &GUINotice::OnSynchronised);
}

// The player isn't told at the start, when the account signs in by itself.
void GUINotice::OnAuthenticated(OnlineAccount& account)
{
    if (SaveGameManager::IsLoaded())
        Notify("Cloud", "ONLINE_SIGNED_IN", GUIPlayerName::Shown(account.AccountName()));
}

// Another computer saves one ride several times, at its end, with the result, with the rank, and each time some of it
// comes in here. The player is told once.
void GUINotice::OnSynchronised()
{
    constexpr double longestResult = 60;
    double now = Time::UnscaledNow();
    if (now >= std::exchange(m_mergedUntil, now + longestResult))
        Notify("Cloud", "ONLINE_MERGED");
}

// Photos that the game takes by itself pass too quickly to hide anything for them.
static bool IsInRide()
{
    const GUIScreen* screen = GUIScreenManager::CurrentScreen();
    return GUIScreen_GamePhoto::IsPassing() || (screen && screen->As<GUIScreen_Game>());
}

static bool IsInMenu()
{
    const GUIScreen* screen = GUIScreenManager::CurrentScreen();
    const auto* title = screen ? screen->As<GUIScreen_Title>() : nullptr;
    return title ? !title->IsMainMenuShowing() || title->ExpandedMenu() : screen && !IsInRide();
}

// What the commentator says is beside the notice. Where he has changed sides the notice does, too.
void GUINotice::ChoosePlace()
{
    const GUIScreen* screen = GUIScreenManager::CurrentScreen();
    const MainCamera* camera = MainCamera::Instance().Get();
    bool isMirrored = camera && camera->FlipHorizontal() && screen && screen->AllowFlipCommentatorHorizontal();
    // Before it is turned: as it wakes up a GUIMirrorFlip turns with the world, and on some screens the notice doesn't.
    transition->GetObject().SetActive(true);
    for (Component* part : {static_cast<Component*>(this), static_cast<Component*>(transition.Get())})
        if (auto* flip = part->GetComponent<GUIMirrorFlip>())
            flip->UpdateFlip(isMirrored);
    bool isRiding = IsInRide();
    place->shift = isRiding ? uprightShiftInRides : m_uprightShift;
    if (!m_ownPosition)
        m_ownPosition = transition->showPos;
    const auto* title = screen ? screen->As<GUIScreen_Title>() : nullptr;
    Vec3 shift;
    if (Screen::Width() >= Screen::Height())
        shift = isRiding ? wideShiftInRides : title && !title->IsMainMenuShowing() ? wideShiftBelowPanels : Vec3();
    transition->showPos = *m_ownPosition + shift;
    transition->hidePos->x = transition->showPos->x;
}

void GUINotice::OnFrame()
{
    bool isInMenu = IsInMenu();
    if (transition->IsShowing() && (Time::UnscaledNow() >= m_hideTime || (m_shown.isForRides && isInMenu))) {
        transition->Hide();
        // A menu has taken it away before the player could read it.
        if (m_hideTime - Time::UnscaledNow() > showDuration / 2)
            m_waiting.push_front(m_shown);
    }
    if (m_waiting.empty() || !transition->IsHidden())
        return;
    auto next = std::find_if(m_waiting.begin(), m_waiting.end(),
                             [&](const Notice& one) { return !one.isForRides || !isInMenu; });
    if (next == m_waiting.end())
        return;
    m_shown = std::move(*next);
    m_waiting.erase(next);
    iconSprite->SetSpriteName(m_shown.iconName);
    GUIUtils::SetTerm(*titleLabel, m_shown.term, m_shown.value);
    GUIUtils::SetTerm(*textLabel, m_shown.term + "_TEXT");
    ChoosePlace();
    m_hideTime = Time::UnscaledNow() + transition->Show() + showDuration;
}

} // namespace vantrel
