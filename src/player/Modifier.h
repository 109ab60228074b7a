// Small components that change how the game plays for as long as they are switched on.
#pragma once

#include "core/Common.h"

namespace vantrel {

class Player;

class Modifier : public Component {
    COMPONENT(Modifier, Component)
};

// Changes the hero's body, whichever he has at the time.
class Modifier_PlayerBase : public Modifier {
    COMPONENT(Modifier_PlayerBase, Modifier)
public:
    // Categories of the bodies that it is for; none means all.
    std::vector<std::string> playerCategories;
    // Changes only the first body that fits.
    bool oneShot = false;

    bool ShouldModifyPlayer(const Player& player) const;

protected:
    virtual void ApplyToPlayer(Player&) {}
    virtual void RemoveFromPlayer(Player&) {}

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void DoInitialCheck();
    void OnPlayerAdded(Player& player, Player* oldPlayer);
    void OnPlayerRemoved(Player& player);

    bool m_hasApplied = false;
    // Also those of other players.
    std::vector<Ref<Player>> m_modified;
};

// Others ask for the list of those that are on. T is the kind itself.
template <class T>
class Modifier_List : public Modifier {
public:
    // In the order in which they were switched on.
    static const std::vector<T*>& Instances() { return *s_instances; }

protected:
    void OnEnabled() override { s_instances->push_back(static_cast<T*>(this)); }
    void OnDisabled() override { std::erase(*s_instances, static_cast<T*>(this)); }

private:
    static inline PerGame<std::vector<T*>> s_instances;
};

} // namespace vantrel
