// Items that are spent on one run: at its start or as a second chance. Using one makes a copy that acts until its time
// is over or the run stops.
#pragma once

#include "core/AssetManager.h"
#include "missions/Item.h"

namespace vantrel {

class MagnetBackpack;
class Player;
class PlayerReference;

class Item_Booster : public Item {
    COMPONENT(Item_Booster, Item)
public:
    // Late in a frame: the effect ends only after everything else has counted with it.
    static constexpr int FrameOrder = 900;

    std::string buttonTextureName;
    // As many as one may own.
    int maxCount = 5;

    // A booster was used: its template, not the copy that acts.
    static inline StaticEvent<Item_Booster&> Used;
    // The acting copy of the booster that was used last. Null when it has run out.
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

    // Whether the hero hasn't got anywhere in this run yet.
    static bool IsAtStart();
    // The mount that the hero will begin on; he himself isn't there yet when boosters are offered. Null when he begins
    // as he rides by himself.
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
    // Not when the hero begins in a snowball or asleep: such bodies don't burn.
    bool CanUse() const override;

protected:
    void OnCreated() override;
};

class Item_InstantMount : public Item_Booster {
    COMPONENT(Item_InstantMount, Item_Booster)
public:
    AssetReference playerAssetRef;
    // For a hero who is slower when he gets on, see MountPose. 0 leaves his speed alone.
    float minSpeed = 10;
    bool startIgnited = false;
    // Degrees: the hero never gets on steeper.
    float minPitch = -60;
    float maxPitch = 60;

    float CurrentProgress() const override;
    // Not when the hero begins on the same mount anyway: he would pay for what he has.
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
