// An account for trying things out: signs in after a while, with a name and an id from the preferences.
#pragma once

#include "engine/system/Range.h"
#include "save/online/OnlineAccount.h"

namespace vantrel {

class OnlineAccount_Test : public OnlineAccount {
    COMPONENT(OnlineAccount_Test, OnlineAccount)
public:
    FloatRange authenticateDelay{0.5f, 2};
    bool autoReauthenticate = true;
    bool testAuthorisationFailed = false;
    std::vector<std::string> fakeFriendIds;
    bool shouldAutoLink = true;
    bool canShowAccountHome = true;
    std::string webPageUrl;

    std::string WasAuthenticatedKey() const { return "account_test_authtenticated_" + accountType; }
    std::string PlayerIdKey() const { return "account_test_id_" + accountType; }
    std::string PlayerNameKey() const { return "account_test_name_" + accountType; }

    bool IsSupported() const override { return true; }
    std::string VerifyIdentityToken() const override { return "test-token"; }
    std::string AccountName() const override;
    std::string AccountId() const override;
    std::vector<std::string> FriendAccountIds() const override { return fakeFriendIds; }
    std::map<std::string, std::string> ExtraUserData() const override { return m_extraUserData; }
    bool ShouldAutoAuthenticate() const override { return shouldAutoLink; }
    bool CanShowAccountHome() const override { return canShowAccountHome; }
    bool CanShowWebPage() const override { return !webPageUrl.empty(); }

protected:
    void DoInit() override;
    void DoAuthenticate() override;
    void DoDeauthenticate() override;
    void DoShowWebPage() override;

private:
    void FinishAuthenticate();

    std::map<std::string, std::string> m_extraUserData;
};

} // namespace vantrel
