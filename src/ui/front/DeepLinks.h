// The kinds of links that other sources name. The rest stand in DeepLinks.cpp.
#pragma once

#include "ui/core/DeepLink.h"

#include <optional>

namespace vantrel {

class DeepLink_Gift : public DeepLink, public GiftAddress {
public:
    explicit DeepLink_Gift(const std::string& url);

    const char* TypeName() const override { return "DeepLink_Gift"; }
    std::string Text() const override;
    bool IsValid() const override { return !m_itemName.empty(); }
    bool CanOpen() override;
    bool IsWaiting() const override;
    void Open() override;

private:
    std::string m_transactionId;
    std::string m_itemName;
    int m_itemCount = 0;
    // Whether the player has this gift already. Unknown until a saved game can be asked.
    std::optional<bool> m_hasBeenClaimed;
};

// Shows the offer of a collection once more.
class DeepLink_Promo : public DeepLink {
public:
    static constexpr const char* Protocol = "promo://";

    explicit DeepLink_Promo(const std::string& url) : DeepLink(url), m_itemName(url.substr(8)) {}
    static std::string GenerateURL(const std::string& itemName) { return Protocol + itemName; }

    const char* TypeName() const override { return "DeepLink_Promo"; }
    bool IsValid() const override { return !m_itemName.empty(); }
    void Open() override;

private:
    std::string m_itemName;
};

} // namespace vantrel
