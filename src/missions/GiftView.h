// Hands presents over before the player's eyes: one box after the other, and any number at once.
#pragma once

#include "engine/object/Event.h"
#include "engine/system/PerGame.h"

#include <string>
#include <vector>

namespace vantrel {

class Item_Collection;
class Reward;
struct PendingReward;

class GiftView {
public:
    // Null where nobody could open them.
    static GiftView* Instance() { return *s_instance; }

    // The last one has gone, or there was nothing to show.
    engine::Event<> FinishedShowingGifts;

    virtual void ShowGift(Reward& reward, const std::string& rewardTransactionId, const std::string& reason) = 0;
    virtual void ShowGiftsForPendingRewards(const std::vector<PendingReward>& pendingRewards) = 0;
    // Shows what belongs to a set that the player owns, without its missions.
    virtual void ShowCollection(const Item_Collection& collection) = 0;

protected:
    ~GiftView() = default;
    static inline engine::PerGame<GiftView*> s_instance;
};

} // namespace vantrel
