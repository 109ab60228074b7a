// What powerups do to the player who gets them, on his own device. Each acts as soon as its copy is there.
#pragma once

#include "core/AssetManager.h"
#include "core/Pool.h"
#include "net/powerups/Powerup.h"

#include <map>

namespace vantrel {

class MagnetBackpack;
class PlayerReference;
class SpawnParams;

// Lasts for a while. Copies of one kind act together, until the last of them is over.
class Powerup_Timed : public Powerup {
    COMPONENT(Powerup_Timed, Powerup)
public:
    // Game seconds.
    float duration = 5;

    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    virtual void OnBegin(bool isFirst) = 0;
    virtual void OnEnd() = 0;

private:
    void Expire() { Pool::Despawn(this); }

    // Living copies of each kind.
    static inline PerGame<std::map<const Type*, int>> s_refCount;
};

// What confuses a player is heard when it comes and when it goes.
class Powerup_Confusion : public Powerup_Timed {
    COMPONENT(Powerup_Confusion, Powerup_Timed)
public:
    Ref<Sound> soundOnEnable;
    Ref<Sound> soundOnDisable;

protected:
    virtual void SetConfused(bool isConfused) = 0;
    void OnBegin(bool isFirst) override;
    void OnEnd() override;

private:
    void PlayEnableSound();
};

// The picture stands on its head.
class Powerup_Flip : public Powerup_Confusion {
    COMPONENT(Powerup_Flip, Powerup_Confusion)
protected:
    void SetConfused(bool isConfused) override;
};

class Powerup_ReverseControls : public Powerup_Confusion {
    COMPONENT(Powerup_ReverseControls, Powerup_Confusion)
protected:
    void SetConfused(bool isConfused) override;
};

class Powerup_SuperBlueBoost : public Powerup_Timed {
    COMPONENT(Powerup_SuperBlueBoost, Powerup_Timed)
public:
    Powerup_SuperBlueBoost() { duration = 6; }

protected:
    void OnBegin(bool isFirst) override;
    void OnEnd() override;
};

class Powerup_Magnet : public Powerup_Timed {
    COMPONENT(Powerup_Magnet, Powerup_Timed)
public:
    Needed<MagnetBackpack> magnetBackpackPrefab;

protected:
    void OnBegin(bool isFirst) override;
    void OnEnd() override;

private:
    void PutOnBackpack();

    // One backpack, however many copies act.
    static inline PerGame<PooledRef> s_magnetBackpackInstance;
};

class Powerup_Slap : public Powerup {
    COMPONENT(Powerup_Slap, Powerup)
public:
    Ref<Object> effect;

protected:
    void OnEnabled() override;
};

// Sits the hero on a mount, which decides by itself how long it lasts.
class Powerup_PocketMount : public Powerup {
    COMPONENT(Powerup_PocketMount, Powerup)
public:
    AssetReference playerAssetRef;
    // As the log calls it.
    std::string playerReferenceName;
    float minSpeed = 10;
    bool startIgnited = false;
    float minPitch = -60;
    float maxPitch = 60;

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    using Asset = GameObjectAsset<PlayerReference>;
    void OnPlayerReferenceLoaded(Asset* asset);

    Asset* m_playerReferenceAsset = nullptr;
    Quat m_rotation;
    Vec2 m_velocityOverride;
};

// Sends off something that goes its own way, and knows who sent it.
class Powerup_Missile : public Powerup {
    COMPONENT(Powerup_Missile, Powerup)
public:
    Needed<Object> prefab;

    void OnPowerupApplied(int ownerPlayer) override;
};

class Powerup_Obelisk : public Powerup {
    COMPONENT(Powerup_Obelisk, Powerup)
public:
    Needed<SpawnParams> spawnParams;

    void OnPowerupApplied(int ownerPlayer) override;

private:
    void OnObeliskSpawned(Object& obelisk);
};

} // namespace vantrel
