// What would spoil a career and shows in no single file.
#include "engine/content/Content.h"
#include "engine/system/Lists.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "missions/Products.h"
#include "missions/Rewards.h"
#include "player/Player.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "world/Location.h"
#include "world/StartingMount.h"

#include <map>
#include <set>

namespace vantrel {

static std::set<const Item*> FindPresents(const RankManager& ranks)
{
    std::set<const Item*> given;
    for (const auto& rank : ranks.rankDescriptors)
        for (const Ref<Reward>& reward : rank.rewards)
            if (auto* gift = reward ? reward->As<Reward_Item>() : nullptr; gift && !gift->isPast)
                given.insert(gift->item.Get());
    return given;
}

// Whether the player can ever own it: it is given, sold, or comes with something else.
static bool CanBeReached(const Item& item, const std::set<const Item*>& given)
{
    return !item.mustBeOwned || item.cost > 0 || !item.collections.empty() || item.requirements.item ||
           given.count(&item) > 0;
}

static void CheckItems(const std::vector<const Item*>& items, const std::set<const Item*>& given)
{
    std::map<std::string, const Item*> byName;
    for (const Item* item : items) {
        if (byName.emplace(item->Name(), item).first->second != item)
            Content::Complain("Two items share the record of " + item->Name());
        if (!CanBeReached(*item, given))
            Content::Complain(item->Name() + " has to be owned, but is neither sold nor given");
    }
}

// Buying a set unlocks those items that list it, not those that it lists.
static void CheckSet(const Item_Collection& set)
{
    for (const Ref<Item>& item : set.items)
        if (item && item->mustBeOwned && !item->As<Item_Booster>() && !Contains(item->collections, &set))
            Content::Complain(item->Name() + " doesn't list the set " + set.Name() + " and so wouldn't come with it");
}

// A mount that the player wins by stars must have a body to ride on.
static void CheckStartingMounts(const Mission& mission)
{
    for (const Ref<MissionStartingMount>& mount : mission.startingMounts) {
        auto* start = mount ? Content::Load<StartingMount>(mount->startingMountAssetRef.AssetGUID) : nullptr;
        if (start && mount->requiredStars > 0 && !start->playerPrefab)
            Content::Complain(mission.Name() + ": " + mount->Name() + " has no playerPrefab to start on");
    }
}

// The last rank leads no further.
static void CheckStars(const RankManager& ranks, int stars)
{
    for (size_t i = 0; i + 1 < ranks.rankDescriptors.size(); i++)
        if ((stars -= ranks.rankDescriptors[i].starsToComplete) < 0)
            return Content::Complain(Concat("There aren't enough stars to reach rank ", i + 2));
}

static void CheckWorld(const Mission& mission)
{
    auto* world = Content::Load<Location>(mission.location.AssetGUID);
    if (world && !world->deadPlayerPrefab)
        Content::Complain(mission.Name() + " has a world without a deadPlayerPrefab");
}

static void CheckCareer()
{
    auto* items = Content::Load<ItemManager>("items/ItemManager");
    auto* missions = Content::Load<MissionManager>("missions/MissionManager");
    auto* ranks = Content::Load<RankManager>("core/RankManager");
    if (!items || !missions || !ranks)
        return;
    int stars = 0;
    std::vector<const Item*> all;
    for (const ItemSet& set : items->itemSets)
        for (const Ref<Item>& item : set.items)
            if (item) {
                all.push_back(item);
                stars += item->MaxStars();
                if (auto* collection = item->As<Item_Collection>())
                    CheckSet(*collection);
            }
    for (const Ref<Mission>& mission : missions->mainMissions)
        if (mission) {
            stars += mission->MaxStars();
            CheckStartingMounts(*mission);
            CheckWorld(*mission);
        }
    missions->ForAllMissions([&](Mission& mission) { all.push_back(&mission); });
    CheckItems(all, FindPresents(*ranks));
    CheckStars(*ranks, stars);
    for (const Ref<Mission>& event : missions->eventMissions)
        if (event && event->MaxStars() > 0)
            Content::Complain(event->Name() + " is an event: its stars would never be counted");
}

static const ContentCheck s_check{CheckCareer};

} // namespace vantrel
