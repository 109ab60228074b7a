// A set of things that is cheaper this month. The link of a notice leads here; other sets that the player hasn't been
// shown follow.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/hub/HubPieces.h"

namespace vantrel {

class Item_Collection;

class GUIScreen_Promo : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_Promo, GUIScreen_HubPlace)
public:
    Needed<Sprite> pictureSprite;
    Needed<Label> nameLabel, descriptionLabel, costLabel;
    // To the set in the shop.
    Needed<GUIButton> lookButton;

    void CheckDiscountFlags();
    bool ShouldShow() const;
    // False when nothing new is on sale.
    static bool OpenIfDue();

    // To the next one, if there is any.
    bool OnBack() override;

protected:
    void OnCreated() override;
    void OnOpening() override;

private:
    void ShowNext();

    std::vector<Ref<Item_Collection>> m_queue;
    Ref<Item_Collection> m_collection;
};

} // namespace vantrel
