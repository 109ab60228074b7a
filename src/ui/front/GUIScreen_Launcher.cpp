#include "ui/front/GUIScreen_Launcher.h"

#include "engine/content/Fields.h"
#include "missions/MissionManager.h"
#include "save/SaveGameManager.h"

namespace vantrel {

FIELDS(GUIScreen_Launcher)

void GUIScreen_Launcher::OnOpened()
{
    Super::OnOpened();
    SaveGameManager::Load();
    MissionManager::Load();
}

} // namespace vantrel
