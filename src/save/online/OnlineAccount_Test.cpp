#include "save/online/OnlineAccount_Test.h"

#include "core/UnscaledTimeInvoker.h"
#include "engine/content/Fields.h"
#include "engine/system/Preferences.h"
#include "engine/system/Random.h"
#include "platform/Device.h"

namespace vantrel {

FIELDS(OnlineAccount_Test, authenticateDelay, autoReauthenticate, testAuthorisationFailed, fakeFriendIds,
       shouldAutoLink, canShowAccountHome, webPageUrl)

std::string OnlineAccount_Test::AccountName() const { return Preferences::GetString(PlayerNameKey()); }
std::string OnlineAccount_Test::AccountId() const { return Preferences::GetString(PlayerIdKey()); }

void OnlineAccount_Test::DoInit()
{
    m_extraUserData["dummy"] = "1";
    if (autoReauthenticate && Preferences::HasKey(WasAuthenticatedKey()) && !IsAuthenticated())
        BeginAuthenticate();
}

void OnlineAccount_Test::DoAuthenticate()
{
    if (AccountId().empty()) {
        HandleAuthenticateFailed("No account id");
        return;
    }
    float delay = Random::Range(authenticateDelay.min, authenticateDelay.max);
    UnscaledTimeInvoker::Invoke({this, &OnlineAccount_Test::FinishAuthenticate}, delay, this, true);
}

void OnlineAccount_Test::FinishAuthenticate()
{
    if (testAuthorisationFailed) {
        HandleAuthenticateFailed("Test fail");
        return;
    }
    Preferences::SetInt(WasAuthenticatedKey(), 1);
    HandleAuthenticateSucceeded();
}

void OnlineAccount_Test::DoDeauthenticate()
{
    Preferences::DeleteKey(WasAuthenticatedKey());
    UnscaledTimeInvoker::Cancel(*this);
    HandleDeauthenticate();
}

void OnlineAccount_Test::DoShowWebPage() { platform::Device::OpenWebAddress(webPageUrl); }

} // namespace vantrel
