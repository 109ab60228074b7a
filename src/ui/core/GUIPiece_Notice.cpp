#include "ui/core/GUIPiece_Notice.h"

#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Pictures.h"
#include "engine/system/Time.h"
#include "platform/AccountService.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"

namespace vantrel {

FIELDS(GUIPiece_Notice, transition, iconSprite, titleLabel, textLabel, showDuration)

void GUIPiece_Notice::Notify(const std::string& iconName, const std::string& term, const std::string& value)
{
    if (auto* piece = Get<GUIPiece_Notice>())
        piece->m_waiting.push_back({iconName, term, value});
}

void GUIPiece_Notice::OnCreated()
{
    Super::OnCreated();
    ListenForLife(platform::AccountService::AchievementUnlocked, &GUIPiece_Notice::OnAchievementUnlocked);
    ListenForLife(OnlineAccount::Authenticated, &GUIPiece_Notice::OnAuthenticated);
    ListenForLife(OnlineAccount::Deauthenticated, &GUIPiece_Notice::OnDeauthenticated);
    ListenForLife(SaveGameManager::Synchronised, &GUIPiece_Notice::OnSynchronised);
}

// At the start it happens by itself.
void GUIPiece_Notice::OnAuthenticated(OnlineAccount& account)
{
    if (SaveGameManager::IsLoaded())
        Notify("Cloud", "ONLINE_SIGNED_IN", account.AccountName());
}

void GUIPiece_Notice::OnFrame()
{
    Super::OnFrame();
    if (transition->IsShowing() && Time::UnscaledNow() >= m_hideTime)
        transition->Hide();
    if (m_waiting.empty() || !transition->IsHidden())
        return;
    Notice notice = std::move(m_waiting.front());
    m_waiting.pop_front();
    iconSprite->SetSpriteName(notice.iconName);
    GUIUtils::SetTerm(*titleLabel, notice.term, notice.value);
    GUIUtils::SetTerm(*textLabel, notice.term + "_TEXT");
    m_hideTime = Time::UnscaledNow() + transition->Show() + showDuration;
}

} // namespace vantrel
