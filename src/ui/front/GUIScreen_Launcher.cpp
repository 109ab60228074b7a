#include "ui/front/GUIScreen_Launcher.h"

#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "missions/MissionManager.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"

namespace vantrel {

FIELDS(GUIScreen_Launcher)

void GUIScreen_Launcher::OnOpened()
{
    Super::OnOpened();
    SaveGameManager::Load();
    RankManager::Instance()->Load();
    ItemManager::Instance()->Load(false);
    ItemManager::Instance()->RefreshCurrentCosts();
    MissionManager::Load();
}

} // namespace vantrel
