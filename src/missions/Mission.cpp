#include "missions/Mission.h"

#include "engine/content/Fields.h"
#include "player/PlayerManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Mission, playerReference)

Vec3 Mission::StartPos() const { return Location::Instance() ? Location::Instance()->StartPos() : Vec3(); }

Player* Mission::GetDefaultPlayerPrefab() const
{
    return playerReference ? playerReference->playerPrefab.Get() : nullptr;
}

Attachment* Mission::GetPlayerAttachment() const
{
    return GetDefaultPlayerPrefab() ? playerReference->playerAttachment.Get() : nullptr;
}

void Mission::Begin()
{
    if (m_isRunning)
        return;
    m_isRunning = true;
    GUIScreenManager::SetScreen<GUIScreen_Game>();
    MissionStarted.Raise(this);
}

void Mission::Pause()
{
    auto* game = GUIScreen::Get<GUIScreen_Game>();
    if (game && game->IsOpen())
        GUIScreenManager::PushScreen<GUIScreen_GamePause>();
}

void Mission::Resume()
{
    auto* pause = GUIScreen::Get<GUIScreen_GamePause>();
    if (pause && pause->IsOpen())
        GUIScreenManager::PopScreen();
}

void Mission::Abort()
{
    m_isRunning = false;
    Stopped.Raise();
    GUIScreenManager::SetScreen<GUIScreen_Title>();
}

void Mission::Restart()
{
    m_isRunning = false;
    Stopped.Raise();
    Begin();
}

} // namespace vantrel
