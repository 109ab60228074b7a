// Small kinds of items: what the hero wears and rides on, and stars that skip a challenge.
#pragma once

#include "core/AssetManager.h"
#include "engine/content/Unused.h"
#include "missions/Item.h"

namespace vantrel {

// A star in the shop stands for a goal of the next run: buying it completes that goal.
class Item_ChallengeStar : public Item {
    COMPONENT(Item_ChallengeStar, Item)
public:
    const Ref<Challenge>& GetChallenge() const { return m_challenge; }
    void SetChallenge(Challenge* challenge) { m_challenge = challenge; }

    std::string Description() const override;
    bool IsAvailable() const override;
    bool Unlocked() const override { return true; }

private:
    Ref<Challenge> m_challenge;
};

class Item_Costume : public Item {
    COMPONENT(Item_Costume, Item)
public:
    // The hero's portrait on the wall of the hut.
    std::string imageName;
};

// Boards and skis. Each names the body that the hero has on it.
class Item_Equipment : public Item {
    COMPONENT(Item_Equipment, Item)
public:
    // Switched on in the hero's figure on the profile screen, so that it stands on skis or on a board.
    std::string modelBooleanName = "ski";
    AssetReference playerAssetRef;

    // The living copy of what is equipped.
    static Ref<Item_Equipment> Instance() { return *s_instance; }

protected:
    void OnEnabled() override { s_instance = this; }
    void OnDisabled() override;

private:
    static inline PerGame<Ref<Item_Equipment>> s_instance;
};

// Names what would look different while it is equipped. Nothing here reads that.
class Item_ReplacePrefab : public Item {
    COMPONENT(Item_ReplacePrefab, Item)
public:
    Unused<Ref<Object>> oldPrefab;
    Unused<Ref<Object>> newPrefab;
    Unused<std::string> materialName;
    Unused<std::string> oldTextureName;
    Unused<std::string> newTextureName;
};

} // namespace vantrel
