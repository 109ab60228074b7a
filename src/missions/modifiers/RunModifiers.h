// What a run brings, and on what it begins: coins for hits and tricks, points for tricks, and a mount.
#pragma once

#include "core/AssetManager.h"
#include "player/Modifier.h"
#include "player/Player.h"

namespace vantrel {

class PlayerReference;

class Modifier_PlayerHitHazardCoins : public Modifier_PlayerBase {
    COMPONENT(Modifier_PlayerHitHazardCoins, Modifier_PlayerBase)
public:
    int coinsPerHazardHit = 5;
    std::vector<std::string> hazardCategories;
    Ref<Object> effect;

    static bool CheckCategory(const std::string& category, const std::vector<std::string>& inCategories);

protected:
    void OnEnabled() override;

private:
    void OnHitHazard(Player& player, Hazard& hazard, const Player::HitHazardInfo& info);
};

class Modifier_PlayerTrickCoins : public Modifier_PlayerBase {
    COMPONENT(Modifier_PlayerTrickCoins, Modifier_PlayerBase)
public:
    int coinsPerTrick = 1;
    Needed<Object> effect;

protected:
    void OnEnabled() override;

private:
    void OnTrickFinished(Player& player, const Player::Trick& trick, bool success);
};

class Modifier_PlayerTrickMultiplier : public Modifier_PlayerBase {
    COMPONENT(Modifier_PlayerTrickMultiplier, Modifier_PlayerBase)
public:
    float trickScoreMultiplier = 2;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ModifyTrickScore(float& value) { value *= trickScoreMultiplier; }
};

// Puts the hero onto another body, whatever he does just then. Does nothing before he rides.
class Modifier_Mount : public Modifier {
    COMPONENT(Modifier_Mount, Modifier)
public:
    AssetReference playerAssetRef;
    bool startIgnited = true;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    using Asset = GameObjectAsset<PlayerReference>;
    void OnPlayerReferenceAssetLoaded(Asset* asset);

    Asset* m_playerReferenceAsset = nullptr;
};

} // namespace vantrel
