#include "ui/run/GUIElement_GameBooster.h"

#include "engine/content/Fields.h"
#include "missions/Boosters.h"

namespace vantrel {

FIELDS(GUIElement_GameBooster, iconSprite, countLabel, emptyObject, button)

void GUIElement_GameBooster::SetBoosterItem(Item_Booster& booster)
{
    m_boosterItem = &booster;
    iconSprite->SetSpriteName(booster.buttonTextureName);
    int count = booster.CurrentCount();
    countLabel->SetText(Language::Number(count));
    countLabel->GetObject().SetActive(count > 0);
    emptyObject->SetActive(count <= 0);
}

void GUIElement_GameBooster::Setup(Item_Booster& booster, const Delegate<void(GUIButton&)>& clicked)
{
    SetBoosterItem(booster);
    button->Clicked.Set(clicked);
}

} // namespace vantrel
