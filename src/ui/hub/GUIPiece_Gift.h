// Whatever the player is given outside a run: a box that he taps, what was in it, then the next box. Any number can be
// handed over at once. What is inside becomes his when the box opens.
#pragma once

#include "missions/GiftView.h"
#include "missions/Rewards.h"
#include "presentation/models/ModelRenderer.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIPiece.h"
#include "ui/run/HandsAtRest.h"

#include <deque>

namespace vantrel {

class GUIPiece_Gift : public GUIPiece, public GiftView {
    COMPONENT(GUIPiece_Gift, GUIPiece)
public:
    struct QueuedGift {
        Ref<Reward> reward;
        // What the gift is booked under in the saved game, so that it is given only once. May be empty.
        std::string transactionId;
        // A line above the box, translated. May be empty.
        std::string reason;
        // The player has it already: it is only shown.
        bool isAlreadyUnlocked = false;
    };

    Needed<GUITransition> rootTransition;
    Needed<GUITransition> rewardGiftTransition;
    Needed<GUIButton> giftButton;
    Ref<Object> giftOpenEffect;
    Ref<Widget> giftEffectWidget;
    Needed<GUITransition> reasonTransition;
    Needed<Label> reasonLabel;
    std::vector<Ref<Sound>> giftShowSounds;
    Needed<GUITransition> rewardModelTransition;
    Needed<Transform> rewardModelNode;
    float rewardModelLargestHeight = 10;
    Ref<Transform> rewardShadowScaleNode;
    ModelMesh::ModelEvent rewardModelUnlockedEvent;
    Needed<GUITransition> continueButtonTransition;
    Needed<GUIButton> continueButton;
    Needed<GUITransition> rewardDetailsTransition;
    // One of these objects is seen, by what kind of reward it is.
    Needed<Object> rewardCoinsObject;
    Needed<Label> rewardCoinCountLabel;
    Needed<Object> rewardTokensObject;
    Needed<Label> rewardTokenCountLabel;
    Needed<Object> rewardBoosterObject;
    Needed<Label> rewardBoosterNameLabel;
    Needed<Sprite> rewardBoosterSprite;
    Needed<Label> rewardBoosterCountLabel;
    Needed<Object> rewardMountObject;
    Needed<Label> rewardMountTitleLabel;
    Needed<Object> rewardMaxComboObject;
    Needed<Object> rewardKeyObject;
    Needed<Label> rewardKeyTitleLabel;
    Needed<Object> rewardItemObject;
    Needed<Label> rewardItemNameLabel;
    Needed<Object> rewardItemSelectObject;
    Needed<GUIButton> rewardItemSelectButton;
    Needed<Object> rewardItemSelectedObject;

    Needed<Label> rewardDescriptionLabel;

    void ShowGift(Reward& reward, const std::string& rewardTransactionId, const std::string& reason) override;
    void ShowGiftsForPendingRewards(const std::vector<PendingReward>& pendingRewards) override;
    void ShowCollection(const Item_Collection& collection) override;

protected:
    void OnCreated() override;
    void OnUpdate() override;
    void OnHiding() override { m_activeEffects.clear(); }
    // The routine that shows the gifts ends here, and all that waits for it has to be told.
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void ShowQueue(std::vector<QueuedGift> gifts);
    Routine Present();
    Routine PresentGift(QueuedGift gift);
    void MakeModel(Reward& reward);
    void Open(const QueuedGift& gift);
    void ShowDetails(Reward& reward);
    void OnButtonClicked(GUIButton& button);

    std::deque<QueuedGift> m_queuedGifts;
    bool m_isShowingGift = false;
    Ref<Reward> m_reward;
    Ref<GUIModel> m_rewardModel;
    bool m_giftButtonClicked = false;
    bool m_continueButtonClicked = false;
    HandsAtRest m_hands;
    std::vector<Ref<Object>> m_activeEffects;
    // Exist only to show the items of a set.
    std::vector<Ref<Reward>> m_collectionRewards;
};

} // namespace vantrel
