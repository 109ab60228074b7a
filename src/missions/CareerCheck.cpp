// What would spoil a career and shows in no single file.
#include "engine/content/Content.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/Products.h"
#include "missions/Rewards.h"
#include "player/Player.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "world/Location.h"

#include <map>
#include <set>

namespace vantrel {

// What is given, sold, or comes with something else.
static bool CanBeReached(const Item& item, const std::set<const Item*>& given)
{
    return !item.mustBeOwned || item.cost > 0 || !item.collections.empty() || item.requirements.item ||
           given.count(&item) > 0;
}

static void CheckCareer()
{
    auto* items = Content::Load<ItemManager>("items/ItemManager");
    auto* missions = Content::Load<MissionManager>("missions/MissionManager");
    auto* ranks = Content::Load<RankManager>("core/RankManager");
    if (!items || !missions || !ranks)
        return;
    std::set<const Item*> given;
    for (const auto& rank : ranks->rankDescriptors)
        for (const Ref<Reward>& reward : rank.rewards)
            if (auto* gift = reward ? reward->As<Reward_Item>() : nullptr)
                given.insert(gift->item.Get());

    std::map<std::string, const Item*> byName;
    auto check = [&](const Item& item) {
        const Item* first = byName.emplace(item.Name(), &item).first->second;
        if (first != &item)
            Content::Complain("Two items share the record of " + item.Name());
        if (!CanBeReached(item, given))
            Content::Complain(item.Name() + " has to be owned, but is neither sold nor given");
    };
    for (const ItemSet& set : items->itemSets)
        for (const Ref<Item>& item : set.items)
            if (item)
                check(*item);
    missions->ForAllMissions([&](Mission& mission) { check(mission); });

    for (const Ref<Mission>& event : missions->eventMissions)
        if (event && event->MaxStars() > 0)
            Content::Complain(event->Name() + " is an event: its stars would never be counted");
    for (const Ref<Mission>& mission : missions->mainMissions)
        if (auto* world = mission ? Content::Load<Location>(mission->location.AssetGUID) : nullptr;
            world && !world->deadPlayerPrefab)
            Content::Complain(mission->Name() + " has a world without a deadPlayerPrefab");
}

static const ContentCheck s_check{CheckCareer};

} // namespace vantrel
