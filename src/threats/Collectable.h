// What lies along the way to be picked up: by touching it, or by drawing it to the hero.
#pragma once

#include "core/Pool.h"
#include "engine/physics/Contact2D.h"

namespace vantrel {

class CollectableChain;
class Player;

class Collectable : public Component, public TriggerReceiver, public DespawnReceiver {
    COMPONENT(Collectable, Component)
public:
    // "token", "trickshot": by which challenges and comments know it.
    std::string category;
    // Lies about only while this flag of the ItemManager is active.
    std::string requiredOnlineFlag;
    // Units a second by which it is faster than a hero who flees from it.
    float attractSpeed = 20;
    bool affectedByMagnet = true;
    Ref<Object> collectEffect;

    static inline StaticEvent<Player&, Collectable&> OnPlayerCollect;

    // Templates answer too.
    virtual bool CanSpawn() const;
    // Whether a season or an offer has switched it on. Answered by the item manager.
    static inline PerGame<Delegate<bool(const std::string&)>> IsFlagActive;
    void Collect(Player& player);
    // It flies to the hero from now on. Touching it does nothing any more.
    void AttractToPlayer();

    CollectableChain* Chain() const;
    void SetChain(CollectableChain* chain);
    bool DisallowCollect() const { return m_disallowCollect; }
    void SetDisallowCollect(bool disallow) { m_disallowCollect = disallow; }
    bool IsAttractedToPlayer() const { return m_isAttractedToPlayer; }

    void OnTriggerEnter(Collider2D& other) override;
    void OnDespawn() override;

protected:
    virtual void OnCollect(Player& player) = 0;

    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    Ref<Collider2D> m_collider;
    Ref<CollectableChain> m_chain;
    bool m_disallowCollect = false;
    bool m_isAttractedToPlayer = false;
};

class Collectable_Coin : public Collectable {
    COMPONENT(Collectable_Coin, Collectable)
public:
    int coinCount = 1;

    static inline StaticEvent<Collectable_Coin&> Collected;

protected:
    void OnCollect(Player&) override { Collected.Raise(*this); }
};

// Seasonal; worth coins as well.
class Collectable_EasterEgg : public Collectable_Coin {
    COMPONENT(Collectable_EasterEgg, Collectable_Coin)
public:
    static inline StaticEvent<> EasterEggCollected;

protected:
    void OnCollect(Player& player) override;
};

class Collectable_Token : public Collectable {
    COMPONENT(Collectable_Token, Collectable)
public:
    int tokenCount = 1;

    static inline StaticEvent<Collectable_Token&> Collected;

protected:
    void OnCollect(Player&) override { Collected.Raise(*this); }
};

// Counts in matches that are won by gathering points.
class Collectable_Point : public Collectable {
    COMPONENT(Collectable_Point, Collectable)
public:
    static inline StaticEvent<Collectable_Point&> OnCollectPoint;

protected:
    void OnCollect(Player&) override { OnCollectPoint.Raise(*this); }
};

class Collectable_RandomPowerup : public Collectable {
    COMPONENT(Collectable_RandomPowerup, Collectable)
public:
    static inline StaticEvent<Collectable_RandomPowerup&> Collected;

protected:
    void OnCollect(Player&) override;
};

class Collectable_Time : public Collectable {
    COMPONENT(Collectable_Time, Collectable)
public:
    // Seconds.
    int time = 1;

protected:
    void OnCollect(Player&) override {}
};

// A place where a photo is taken.
class Collectable_TrickShot : public Collectable {
    COMPONENT(Collectable_TrickShot, Collectable)
public:
    // The player may switch these photos off. That is kept on this device.
    static bool AreDisabled();
    static void SetAreDisabled(bool disabled);
    bool CanSpawn() const override;

protected:
    void OnCollect(Player&) override {}
};

} // namespace vantrel
