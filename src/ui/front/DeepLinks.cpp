#include "ui/front/DeepLinks.h"

#include "core/AnalyticsManager.h"
#include "core/DataUtils.h"
#include "engine/system/Text.h"
#include "missions/EventCalendar.h"
#include "missions/GiftManager.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/Products.h"
#include "platform/Device.h"
#include "save/SaveGameManager.h"
#include "ui/front/GUIScreen_Promo.h"
#include "ui/front/GUIScreen_Rating.h"
#include "ui/hub/GUIScreen_HubEventMissions.h"
#include "ui/hub/GUIScreen_HubGift.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"

namespace vantrel {

namespace {

// Above whatever is open.
void OpenScreen(const char* name, const char* backgroundName)
{
    GUIScreen_HubScreenTransition::TransitionTo(GUIScreen::Find(name), backgroundName, HubReturn::ToHere);
}

class DeepLink_Event : public DeepLink {
public:
    static constexpr const char* Protocol = "event://";
    explicit DeepLink_Event(const std::string& url)
        : DeepLink(url), m_eventId(url.substr(std::string_view(Protocol).size()))
    {}
    const char* TypeName() const override { return "DeepLink_Event"; }
    std::string Text() const override { return "NEWS_BUTTON_OPEN_EVENT"; }
    // Events come and go. A link without a name leads to whichever is open.
    bool IsValid() const override
    {
        Ref<MissionManager> missions = MissionManager::Instance();
        return missions &&
               std::any_of(missions->Events().begin(), missions->Events().end(),
                           [&](const OnlineEvent& one) { return m_eventId.empty() || one.Id() == m_eventId; });
    }
    // They are looked up once there is a saved game.
    bool IsWaiting() const override { return !SaveGameManager::IsLoaded(); }
    void Open() override
    {
        if (auto* arcade = GUIScreen::Get<GUIScreen_HubEventMissions>())
            arcade->SelectEvent(m_eventId);
        OpenScreen("HubEventMissions", "overlay");
    }

private:
    std::string m_eventId;
};

class DeepLink_News : public DeepLink {
public:
    static constexpr const char* Protocol = "news://";
    using DeepLink::DeepLink;
    const char* TypeName() const override { return "DeepLink_News"; }
    std::string Text() const override { return "TITLE_NEWS"; }
    void Open() override { OpenScreen("HubNews", "news"); }
};

class DeepLink_Support : public DeepLink {
public:
    static constexpr const char* Protocol = "support://";
    using DeepLink::DeepLink;
    const char* TypeName() const override { return "DeepLink_Support"; }
    std::string Text() const override { return "NEWS_BUTTON_REPLY"; }
    void Open() override { OpenScreen("HubSupport", "news"); }
};

// To an item in the shop, or to a mission on the map.
class DeepLink_Shop : public DeepLink {
public:
    static constexpr const char* Protocol = "shop://";
    explicit DeepLink_Shop(const std::string& url) : DeepLink(url)
    {
        std::string name = url.substr(std::string_view(Protocol).size());
        if (ItemManager::Instance())
            m_item = ItemManager::Instance()->GetItem(name);
        if (MissionManager::Instance())
            m_mission = ListUtils::FindByName(MissionManager::Instance()->mainMissions, name);
    }
    const char* TypeName() const override { return "DeepLink_Shop"; }
    std::string Text() const override { return "TITLE_SHOP"; }
    bool IsValid() const override { return m_item || m_mission; }
    void Open() override
    {
        if (m_mission)
            GUIScreen_HubMainMissions::OpenAt(m_mission);
        else
            GUIScreen_HubShop::OpenAt(*m_item);
    }

private:
    Ref<Item> m_item;
    Ref<Mission> m_mission;
};

// To the store's page of the game, if content names one.
class DeepLink_Store : public DeepLink {
public:
    static constexpr const char* Protocol = "store://";
    using DeepLink::DeepLink;
    const char* TypeName() const override { return "DeepLink_Store"; }
    std::string Text() const override
    {
        std::string what = Url().substr(std::string_view(Protocol).size());
        return what == "update" ? "STORE_BUTTON_UPDATE" : what == "rate" ? "STORE_BUTTON_RATE" : "STORE_BUTTON_OPEN";
    }
    bool IsValid() const override { return !PageAddress().empty(); }
    void Open() override { platform::Device::OpenWebAddress(PageAddress()); }

private:
    static std::string PageAddress()
    {
        const auto* rating = GUIScreen::Get<GUIScreen_Rating>();
        return rating ? rating->storePageAddress : "";
    }
};

class DeepLink_URL : public DeepLink {
public:
    using DeepLink::DeepLink;
    const char* TypeName() const override { return "DeepLink_URL"; }
    std::string Text() const override { return "SUPPORT_WEBSITE"; }
    void Open() override { platform::Device::OpenWebAddress(Url()); }
};

template <class Link>
std::unique_ptr<DeepLink> Make(const std::string& url)
{
    return std::make_unique<Link>(url);
}

constexpr struct {
    const char* protocol;
    std::unique_ptr<DeepLink> (*make)(const std::string& url);
} Kinds[] = {
    {DeepLink_Event::Protocol, Make<DeepLink_Event>},
    {DeepLink_Gift::Protocol, Make<DeepLink_Gift>},
    {DeepLink_News::Protocol, Make<DeepLink_News>},
    {DeepLink_Shop::Protocol, Make<DeepLink_Shop>},
    {DeepLink_Store::Protocol, Make<DeepLink_Store>},
    {DeepLink_Support::Protocol, Make<DeepLink_Support>},
    {DeepLink_Promo::Protocol, Make<DeepLink_Promo>},
    {"http://", Make<DeepLink_URL>},
    {"https://", Make<DeepLink_URL>},
};

const bool s_areKindsKnown = [] {
    DeepLink::CreateFromUrl = [](const std::string& url) {
        for (const auto& kind : Kinds)
            if (url.starts_with(kind.protocol))
                return kind.make(url);
        return std::unique_ptr<DeepLink>();
    };
    return true;
}();

} // namespace

void DeepLink_Promo::Open()
{
    AnalyticsManager::SendEvent("promo_link", "item", m_itemName);
    Item* item = ItemManager::Instance() ? ItemManager::Instance()->GetItem("collection", m_itemName) : nullptr;
    auto* collection = item ? item->As<Item_Collection>() : nullptr;
    if (!collection)
        return;
    collection->SetPromoSeen(false);
    SaveGameManager::Save();
    GUIScreen_Promo::OpenIfDue();
}

DeepLink_Gift::DeepLink_Gift(const std::string& url) : DeepLink(url)
{
    auto parts = Split(std::string_view(Url()).substr(std::string_view(Protocol).size()), '/');
    auto count = parts.size() >= 3 ? ParseInteger(parts[2]) : std::nullopt;
    if (!count || *count <= 0 || *count > INT_MAX)
        return;
    m_transactionId = parts[0];
    m_itemName = parts[1];
    m_itemCount = int(*count);
}

std::string DeepLink_Gift::Text() const
{
    return m_hasBeenClaimed.value_or(false) ? "NEWS_BUTTON_GIFT_CLAIMED" : "NEWS_BUTTON_GIFT_CLAIM";
}

bool DeepLink_Gift::IsWaiting() const { return !SaveGameManager::IsLoaded(); }

bool DeepLink_Gift::CanOpen()
{
    if (IsWaiting())
        return false;
    if (!m_hasBeenClaimed)
        m_hasBeenClaimed =
            SaveGameManager::HasTransaction(m_transactionId) || SaveGameManager::HasPendingReward(m_transactionId);
    return !*m_hasBeenClaimed;
}

void DeepLink_Gift::Open()
{
    AnalyticsManager::SendEvent("claim_gift", "item", m_itemName, "count", m_itemCount);
    m_hasBeenClaimed = true;
    Ref<GiftManager> gifts = GiftManager::Instance();
    auto* screen = GUIScreen::Get<GUIScreen_HubGift>();
    if (Reward* reward = gifts && screen ? gifts->FindReward(m_itemName, m_itemCount) : nullptr) {
        screen->SetFreeReward(*reward, m_transactionId);
        GUIScreen_HubScreenTransition::TransitionTo(screen, "gift", HubReturn::ToHere);
        return;
    }
    // What no screen can hand over is booked at once. The ledger takes each transaction only once.
    SaveGameManager::BuyItem(0, m_itemName, m_itemCount, m_transactionId);
    SaveGameManager::Save();
}

} // namespace vantrel
