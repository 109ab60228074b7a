// What the commentator says at a start, and to those who haven't found a control yet.
#pragma once

#include "scoring/comments/Comment.h"

namespace vantrel {

class Collectable_RandomPowerup;
class GUIScreen;
class Item;
class Item_Booster;
class Mission;
class Player;
class Powerup;

class Comment_Intro : public Comment {
    COMPONENT(Comment_Intro, Comment)
public:
    // Seconds after the load screen has opened. Between two screens the commentator stays silent.
    float delay = 2;
    // Only with this equipped.
    Ref<Item> requiredItem;
    // Only to players who hear nothing of the game.
    bool noSoundOnly = false;
    // A property of the saved game that is set once the player has found out by himself.
    std::string knownProperty;
    // For what the player can only do at home after the ride: a match leads back to its lobby.
    bool ownRidesOnly = false;

protected:
    void OnEnabled() override;
    void OnDisabled() override { CancelInvoke(&Comment_Intro::Speak); }

private:
    void OnLoadScreenOpened(GUIScreen& screen);
    void Speak();
};

// Explains a control that the player hasn't used for a while.
class Comment_Hint : public Comment {
    COMPONENT(Comment_Hint, Comment)
public:
    // Seconds after the start of the run.
    float showAfterTime = 0;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void OnMissionStarted(Mission& mission);
    void OnMissionStopped() { m_missionStartedTime = 0; }
    void OnBoosterUsed(Item_Booster&) { Complete(); }

    // 0 without a run.
    double m_missionStartedTime = 0;
};

class Comment_TapToJump : public Comment_Hint {
    COMPONENT(Comment_TapToJump, Comment_Hint)
public:
    Comment_TapToJump() { showAfterTime = 30; }

protected:
    void OnEnabled() override;
};

class Comment_HoldToBackflip : public Comment_Hint {
    COMPONENT(Comment_HoldToBackflip, Comment_Hint)
public:
    Comment_HoldToBackflip() { showAfterTime = 50; }

protected:
    void OnEnabled() override;
};

class Comment_PressPowerupButton : public Comment {
    COMPONENT(Comment_PressPowerupButton, Comment)
public:
    // Seconds since the player got his first powerup.
    float buttonNotPressedDuration = 40;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void OnMissionStopped() { m_collectedFirstPowerupTime = 0; }
    void OnPowerupCollected(Collectable_RandomPowerup& powerup);
    void OnPowerupUsed(int, Powerup&) { Complete(); }

    // 0 for none yet.
    double m_collectedFirstPowerupTime = 0;
};

class Comment_TapToRecover : public Comment {
    COMPONENT(Comment_TapToRecover, Comment)
protected:
    void OnEnabled() override;

private:
    void OnDamageTaken(Player& before, Player& now);
};

// Said when the game offers to take a photo.
class Comment_TrickShot : public Comment {
    COMPONENT(Comment_TrickShot, Comment)
protected:
    void OnEnabled() override;
};

} // namespace vantrel
