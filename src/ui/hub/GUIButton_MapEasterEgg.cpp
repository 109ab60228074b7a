#include "ui/hub/GUIButton_MapEasterEgg.h"

#include "core/GUIUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "save/SaveGameManager.h"
#include "ui/hub/GUIMap.h"

namespace vantrel {

FIELDS(GUIButton_MapEasterEgg, onlineFlag, transactionId, coins, collectEffect)

void GUIButton_MapEasterEgg::Follow(GUIMap& map)
{
    m_map = &map;
    Show(ItemManager::IsFlagActive(onlineFlag) && !SaveGameManager::HasTransaction(transactionId));
}

void GUIButton_MapEasterEgg::Show(bool isThere)
{
    GetObject().SetActive(isThere);
    m_map->Node("egg").GetObject().SetActive(isThere);
}

void GUIButton_MapEasterEgg::OnLateFrame()
{
    if (m_map)
        GetTransform().SetPosition(GUIUtils::WorldToLocalPosition(*m_map->camera, m_map->Node("egg").WorldPosition(),
                                                                  *GetTransform().Parent()));
}

void GUIButton_MapEasterEgg::DoClick()
{
    SaveGameManager::AddCoins(coins, transactionId);
    SaveGameManager::Save();
    // Beside the egg, not below it: the egg is switched off at once.
    if (Object* effect = TransformUtils::Spawn(collectEffect.Get(), GetTransform().Parent())) {
        effect->GetTransform().SetPosition(GetTransform().Position());
        effect->GetTransform().SetRotation(GetTransform().Rotation());
        effect->GetTransform().SetScale(GetTransform().Scale());
    }
    Collected.Raise();
    Show(false);
}

} // namespace vantrel
