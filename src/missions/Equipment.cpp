#include "missions/Equipment.h"

#include "engine/content/Fields.h"
#include "player/PlayerManager.h"
#include "scoring/challenges/Challenge.h"

namespace vantrel {

FIELDS(Item_ChallengeStar)
FIELDS(Item_Costume, imageName)
FIELDS(Item_Equipment, modelBooleanName, playerAssetRef)
FIELDS(Item_ReplacePrefab, oldPrefab, newPrefab, materialName, oldTextureName, newTextureName)

std::string Item_ChallengeStar::Description() const { return m_challenge ? m_challenge->Description() : std::string(); }

bool Item_ChallengeStar::IsAvailable() const
{
    return Super::IsAvailable() && m_challenge && !m_challenge->IsComplete();
}

// When the player takes another board, its copy is there before the old one has gone, and stays the one that counts.
void Item_Equipment::OnDisabled()
{
    if (Instance() == this)
        s_instance = nullptr;
}

} // namespace vantrel
