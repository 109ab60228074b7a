#include "missions/Mission.h"

#include "core/RandomUtils.h"
#include "engine/content/Fields.h"
#include "player/PlayerManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Mission, location, playerReference)

void Mission::OnCreated() { s_instance = this; }

void Mission::OnStarted()
{
    if (location)
        Location::Load(location);
}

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
    m_currentDistance = 0;
    Player* player = PlayerManager::SpawnPlayer(GetDefaultPlayerPrefab(), PlayerManager::PlayerType::Human_Local,
                                                StartPos(), Quat());
    GUIScreenManager::ForceSetScreen<GUIScreen_Game>();
    MissionStarted.Raise(*this);
    if (player)
        PlayerSpawned.Raise(*player);
}

void Mission::OnFixedStep()
{
    if (m_isRunning && Player::Instance() && Location::Instance())
        m_currentDistance = int(Player::Instance()->GetTransform().WorldPosition().x -
                                Location::Instance()->AccumulatedOriginOffset().x);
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

void Mission::Stop()
{
    m_isRunning = false;
    Stopped.Raise();
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    if (Location::Instance())
        Location::Instance()->Reload();
}

void Mission::Abort()
{
    Stop();
    GUIScreenManager::ForceSetScreen<GUIScreen_Title>();
}

void Mission::Restart()
{
    Stop();
    Begin();
}

} // namespace vantrel
