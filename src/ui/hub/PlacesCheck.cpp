// What the hut's places couldn't show, though each file is right by itself.
#include "engine/content/Content.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubShop.h"

namespace vantrel {

static void CheckPlaces()
{
    auto* missions = Content::Load<MissionManager>("missions/MissionManager");
    auto* map = Content::Load<GUIScreen_HubMainMissions>("interface/screens/HubMainMissions");
    if (missions && map && map->mapModel)
        for (const Ref<Mission>& mission : missions->mainMissions)
            if (mission && !map->mapModel->FindLocation(mission->mapCameraNode))
                Content::Complain(mission->Name() + " has no place on the map");

    auto* items = Content::Load<ItemManager>("items/ItemManager");
    auto* shop = Content::Load<GUIScreen_HubShop>("interface/screens/HubShop");
    if (!items || !shop)
        return;
    for (const auto& tab : shop->tabs)
        for (const std::string& name : tab.itemSetNames)
            if (!items->GetItemSet(name))
                Content::Complain("The shop has a tab for " + name + ", which isn't a set of items");
}

static const ContentCheck s_check{CheckPlaces};

} // namespace vantrel
