// What the commentator says when something went wrong.
#pragma once

#include "player/Player.h"
#include "scoring/comments/Comment.h"

namespace vantrel {

class Comment_Die : public Comment {
    COMPONENT(Comment_Die, Comment)
public:
    float chance = 1;

protected:
    void OnEnabled() override;

private:
    void OnPlayerAdded(Player& player, Player* oldPlayer);
};

class Comment_HitHazard : public Comment {
    COMPONENT(Comment_HitHazard, Comment)
public:
    // Exactly this one, even when it is empty.
    std::string category = "rock";
    float chance = 0.25f;
    // Not while the hero tumbles, sleeps or sits on something.
    bool skierOnly = true;
    // This many hits are passed over in silence first.
    int minCount = 1;

protected:
    void OnEnabled() override;

private:
    void OnHitHazard(Player& player, Hazard& hazard, const Player::HitHazardInfo& info);

    int m_count = 0;
};

class Comment_TakeDamage : public Comment {
    COMPONENT(Comment_TakeDamage, Comment)
public:
    // The body before and after.
    Categories previousPlayerCategories;
    Categories playerCategories;
    // Only head first in the snow.
    bool piledrive = false;
    float chance = 0.25f;

protected:
    void OnEnabled() override;

private:
    void OnDamageTaken(Player& before, Player& now);
};

class Comment_HardLanding : public Comment {
    COMPONENT(Comment_HardLanding, Comment)
public:
    Categories categories;
    FlamePowerup::Level minIgnitionLevel = FlamePowerup::Level::None;
    float chance = 0.25f;

protected:
    void OnEnabled() override;

private:
    void OnLandedHard(Player& player);
};

class Comment_Burn : public Comment {
    COMPONENT(Comment_Burn, Comment)
public:
    Categories categories;
    float chance = 0.5f;

protected:
    void OnEnabled() override;

private:
    void OnBurned(Player& player);
};

// The hero did a trick past a creature, which caught fire.
class Comment_BurnOnBypass : public Comment {
    COMPONENT(Comment_BurnOnBypass, Comment)
public:
    Categories playerCategories;
    Categories interactionCategories;
    // What set it on fire, as "rocket".
    std::string burnCategory;
    float chance = 0.5f;

protected:
    void OnEnabled() override;

private:
    void OnBurnedOnBypass(Player& player, InteractionTrigger& interaction, const std::string& burnSourceCategory);
};

class Comment_Freeze : public Comment {
    COMPONENT(Comment_Freeze, Comment)
protected:
    void OnEnabled() override;
};

} // namespace vantrel
