#include "ui/front/GUIScreen_Promo.h"

#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "missions/ItemManager.h"
#include "missions/Products.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"

namespace vantrel {

FIELDS(GUIScreen_Promo, pictureSprite, nameLabel, descriptionLabel, costLabel, lookButton)

void GUIScreen_Promo::OnCreated()
{
    Super::OnCreated();
    ListenForLife(ItemManager::FlagsChanged, &GUIScreen_Promo::CheckDiscountFlags);
    ListenForLife(lookButton->Clicked, [this](GUIButton&) {
        if (m_collection)
            GUIScreen_HubShop::OpenAt(*m_collection);
    });
}

void GUIScreen_Promo::CheckDiscountFlags()
{
    m_queue.clear();
    const ItemSet* set = ItemManager::Instance() ? ItemManager::Instance()->GetItemSet("collection") : nullptr;
    if (!set || !SaveGameManager::IsLoaded())
        return;
    for (const Ref<Item>& item : set->items) {
        auto* collection = item->As<Item_Collection>();
        if (!collection || collection->Unlocked() || !collection->CanBePurchased || collection->promoImageName.empty())
            continue;
        // When the discount comes back next year it is news again.
        if (!ItemManager::IsFlagActive(collection->discount.onlineFlag))
            collection->SetPromoSeen(false);
        else if (!collection->PromoSeen())
            m_queue.push_back(collection);
    }
}

bool GUIScreen_Promo::ShouldShow() const { return RankManager::AllowItemPromos() && !m_queue.empty(); }

bool GUIScreen_Promo::OpenIfDue()
{
    auto* screen = GUIScreen::Get<GUIScreen_Promo>();
    if (!screen)
        return false;
    screen->CheckDiscountFlags();
    return screen->ShouldShow() && GUIScreen_HubScreenTransition::TransitionTo(screen, "shop");
}

void GUIScreen_Promo::OnOpening()
{
    Super::OnOpening();
    // With none left the player has come back from the shop, and sees the last one again.
    if (!m_queue.empty())
        ShowNext();
}

void GUIScreen_Promo::ShowNext()
{
    m_collection = m_queue.front();
    m_queue.erase(m_queue.begin());
    pictureSprite->SetSpriteName(m_collection->promoImageName);
    pictureSprite->GetTransform().SetPosition({m_collection->promoImageIndex, 0, 0});
    nameLabel->SetTerm(m_collection->displayName);
    descriptionLabel->SetTerm(m_collection->promoDescription);
    costLabel->SetText(Language::Number(m_collection->CurrentCost()));
    m_collection->SetPromoSeen(true);
    SaveGameManager::Save();
}

bool GUIScreen_Promo::OnBack()
{
    if (m_queue.empty())
        return Super::OnBack();
    ShowNext();
    return true;
}

} // namespace vantrel
