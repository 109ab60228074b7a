#include "world/StartingMount.h"

#include "engine/content/Fields.h"
#include "engine/tween/Tween.h"
#include "player/Attachment.h"
#include "player/Player.h"
#include "world/SpawnParams.h"

namespace vantrel {

FIELDS(StartingMount, npc, useDefaultPlayerNPC, npcOffset, npcSpawnDelay, playerPrefab, playerSpawnDelay,
       playerAttachments, excludeTitleSpawnParams)

void StartingMount::OnCreated()
{
    s_instance = this;
    Quat end = GetTransform().Rotation();
    Tween::Custom(*this, 0.5f, [this, end](float ratio) {
        GetTransform().SetRotation(end * Quat::Euler(0, 90 * (1 - ratio), 0));
    }).SetEase(Ease::QuintOut);
}

} // namespace vantrel
