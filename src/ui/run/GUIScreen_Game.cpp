#include "ui/run/GUIScreen_Game.h"

#include "engine/content/Fields.h"
#include "missions/Mission.h"

namespace vantrel {

FIELDS(GUIScreen_Game)

bool GUIScreen_Game::OnBack()
{
    Mission::Instance()->Pause();
    return true;
}

} // namespace vantrel
