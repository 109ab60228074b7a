// What the commentator says when something went well, or flew high.
#pragma once

#include "player/FlamePowerup.h"
#include "scoring/comments/Comment.h"

namespace vantrel {

class Collectable;
class CollisionHandler;
class Item_Booster;
class Player;

class Comment_Backflip : public Comment {
    COMPONENT(Comment_Backflip, Comment)
public:
    // In one jump.
    int requiredConsecutiveCount = 1;

protected:
    void OnEnabled() override;

private:
    void OnBackflipLanded(int consecutiveCount, const std::string& mountCategory);
};

class Comment_Glide : public Comment {
    COMPONENT(Comment_Glide, Comment)
public:
    FlamePowerup::Level requiredLevel = FlamePowerup::Level::None;

protected:
    void OnEnabled() override;

private:
    void OnIgnited(Player& player, FlamePowerup::Level level);
};

class Comment_HeightAboveGround : public Comment {
    COMPONENT(Comment_HeightAboveGround, Comment)
public:
    float requiredHeight = 200;
    // Seconds from one look to the next.
    float checkHeightPeriod = 2;

    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void CheckHeight();
};

class Comment_LineSlide : public Comment {
    COMPONENT(Comment_LineSlide, Comment)
public:
    Categories playerCategories;
    Categories collisionHandlerCategories;
    float chance = 0.25f;

protected:
    void OnEnabled() override;

private:
    void OnLineSlide(Player& player, CollisionHandler& line);
};

class Comment_Booster : public Comment {
    COMPONENT(Comment_Booster, Comment)
public:
    // None for any.
    Ref<Item_Booster> booster;

protected:
    void OnEnabled() override;

private:
    void OnUsed(Item_Booster& usedBooster);
};

class Comment_Collect : public Comment {
    COMPONENT(Comment_Collect, Comment)
public:
    std::string collectableCategory;
    float chance = 0.5f;

protected:
    void OnEnabled() override;

private:
    void OnCollect(Player& player, Collectable& collectable);
};

} // namespace vantrel
