// Items that are spent on one run: at its start or as a second chance. Using one makes a copy that acts until its time
// is over or the run stops.
#pragma once

#include "core/AssetManager.h"
#include "missions/Item.h"

namespace vantrel {

class MagnetBackpack;
class Mission;
class Player;
class PlayerReference;

class Item_Booster : public Item {
    COMPONENT(Item_Booster, Item)
public:
    // The effect is over when everything else has happened in the frame.
    static constexpr int FrameOrder = 900;

    std::string buttonTextureName;
    // As many as one may own.
    int maxCount = 5;

    // The template whose copy acts now.
    static inline StaticEvent<Item_Booster&> Used;
    // The copy of the one that was used last.
    static Ref<Item_Booster> Instance() { return *s_instance; }

    bool Unlocked() const override { return true; }
    bool Purchasable() const override { return CurrentCount() < maxCount; }
    bool IsGiftable() const override { return false; }
    int CurrentCount() const { return Count(); }
    void Use();

    // What is left of its effect, from 1 down. At exactly 0 the copy goes.
    virtual float CurrentProgress() const { return 0; }
    virtual bool CanUse() const { return true; }

protected:
    void OnCreated() override;
    void OnLateFrame() override;

    // Only before the run has come anywhere.
    static bool IsAtStart();
    // What he begins on, who isn't there yet when boosters are offered. Null for his own feet.
    static const Player* StartingBody();

private:
    void OnMissionStopped();

    static inline PerGame<Ref<Item_Booster>> s_instance;
};

class Item_CoinMagnet : public Item_Booster {
    COMPONENT(Item_CoinMagnet, Item_Booster)
public:
    // Seconds.
    float duration = 30;
    Ref<MagnetBackpack> magnetBackpackPrefab;

    float CurrentProgress() const override { return m_timer / duration; }
    bool CanUse() const override { return IsAtStart(); }
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    float m_timer = 0;
    Ref<MagnetBackpack> m_magnetBackpackInstance;
};

class Item_SuperBlueBoost : public Item_Booster {
    COMPONENT(Item_SuperBlueBoost, Item_Booster)
public:
    float CurrentProgress() const override;
    // It would be wasted on who begins in a snowball, or asleep.
    bool CanUse() const override;

protected:
    void OnCreated() override;
};

class Item_InstantMount : public Item_Booster {
    COMPONENT(Item_InstantMount, Item_Booster)
public:
    AssetReference playerAssetRef;
    // Along the way that he faces. 0 to leave his speed alone.
    float minSpeed = 10;
    bool startIgnited = false;
    // Degrees: he never gets on steeper.
    float minPitch = -60;
    float maxPitch = 60;

    float CurrentProgress() const override;
    // Whoever begins on a goat would pay for the one that he has.
    bool CanUse() const override;

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    using Asset = GameObjectAsset<PlayerReference>;
    void OnPlayerReferenceLoaded(Asset* asset);

    Asset* m_playerReferenceAsset = nullptr;
    bool m_isLoading = true;
    Ref<Player> m_player;
};

} // namespace vantrel
