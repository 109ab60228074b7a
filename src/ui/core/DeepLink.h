// An action with an address, as notices and news carry it: "gift://...", "shop://CostumeCook", "https://...".
#pragma once

#include "core/Common.h"
#include "engine/system/Text.h"

#include <memory>
#include <string>

namespace vantrel {

class DeepLink {
public:
    explicit DeepLink(std::string url) : m_url(std::move(url)) {}
    virtual ~DeepLink() = default;

    // Makes the link that an address stands for; null for an address of no known kind. What stands behind "://" isn't
    // decoded. The room that knows the kinds sets this.
    static inline std::unique_ptr<DeepLink> (*CreateFromUrl)(const std::string& url) = [](const std::string&) {
        return std::unique_ptr<DeepLink>();
    };

    const std::string& Url() const { return m_url; }
    // The name of its class, for analytics.
    virtual const char* TypeName() const = 0;
    // A term for the button that opens it.
    virtual std::string Text() const { return "NEWS_BUTTON_OPEN"; }
    virtual bool IsValid() const { return true; }
    virtual bool CanOpen() { return true; }
    // It can't be judged before the saved game is loaded. Until then it keeps its place in the row.
    virtual bool IsWaiting() const { return false; }
    virtual void Open() = 0;

private:
    std::string m_url;
};

// A link that gives something: gift://TRANSACTION/ITEM/COUNT
struct GiftAddress {
    static constexpr const char* Protocol = "gift://";
    static std::string GenerateURL(const std::string& itemName, int itemCount, const std::string& transactionId)
    {
        return Concat(Protocol, transactionId, "/", itemName, "/", itemCount);
    }
};

} // namespace vantrel
