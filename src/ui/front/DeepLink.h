// An action with an address, as notices and news carry it: "gift://...", "shop://CostumeCook", "https://...".
#pragma once

#include "core/Common.h"

#include <memory>
#include <optional>
#include <string>

namespace vantrel {

class DeepLink {
public:
    explicit DeepLink(std::string url) : m_url(std::move(url)) {}
    virtual ~DeepLink() = default;

    // Null for an address of no known kind. What stands behind "://" is taken as it is.
    static std::unique_ptr<DeepLink> CreateFromUrl(const std::string& url);

    const std::string& Url() const { return m_url; }
    // The name of its class, for analytics.
    virtual const char* TypeName() const = 0;
    // A term for the button that opens it.
    virtual std::string Text() const { return "NEWS_BUTTON_OPEN"; }
    virtual bool IsValid() const { return true; }
    virtual bool CanOpen() { return true; }
    // Not now, but soon.
    virtual bool IsWaiting() const { return false; }
    virtual void Open() = 0;

private:
    std::string m_url;
};

class DeepLink_Gift : public DeepLink {
public:
    static constexpr const char* Protocol = "gift://";

    explicit DeepLink_Gift(const std::string& url);
    static std::string GenerateURL(const std::string& itemName, int itemCount, const std::string& transactionId);

    const std::string& TransactionId() const { return m_transactionId; }
    const std::string& ItemName() const { return m_itemName; }
    int ItemCount() const { return m_itemCount; }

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
    // Unknown until it is asked with a save game.
    std::optional<bool> m_hasBeenClaimed;
};

// Shows the offer of a collection once more.
class DeepLink_Promo : public DeepLink {
public:
    static constexpr const char* Protocol = "promo://";

    explicit DeepLink_Promo(const std::string& url) : DeepLink(url), m_itemName(url.substr(8)) {}
    static std::string GenerateURL(const std::string& itemName) { return Protocol + itemName; }

    const std::string& ItemName() const { return m_itemName; }

    const char* TypeName() const override { return "DeepLink_Promo"; }
    bool IsValid() const override { return !m_itemName.empty(); }
    void Open() override;

private:
    std::string m_itemName;
};

} // namespace vantrel
