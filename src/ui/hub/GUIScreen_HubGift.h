// Presents that come between the runs: those that wait for the player, those that a link brings, and those that an
// advert pays for. The piece Gift shows them.
#pragma once

#include "missions/Rewards.h"
#include "ui/core/GUIButton.h"
#include "ui/hub/HubPieces.h"

namespace vantrel {

class CommentMessageBag;

class GUIScreen_HubGift : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_HubGift, GUIScreen_HubPlace)
public:
    Needed<GUITransition> adPromptTransition;
    Needed<GUIButton> watchVideoButton;
    Needed<GUIButton> playGameButton;
    // Where the first button stands, and how far from it the second one.
    Needed<Transform> buttonBaseNode;
    int buttonOffset = -335;
    Needed<Widget> window;
    int windowBaseHeight = 458;
    // How much higher the window is with both buttons.
    int windowButtonHeightOffset = 328;
    Needed<GUITransition> backButtonTransition;
    Ref<CommentMessageBag> promptComments;

    static bool HasPendingRewards();
    static void ShowPendingRewards();
    // Each for the next opening only.
    void SetFreeReward(Reward& reward, const std::string& transactionId);
    void SetZoneId(const std::string& zoneId) { m_zoneId = zoneId; }
    void SkipPrompt() { m_skipPrompt = true; }

    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    bool OnBack() override;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;
    void OnClosing() override;

private:
    void OpenWithPendingRewards();
    Routine DoShowPrompt();
    void LayOutPrompt();
    void OnButtonClicked(GUIButton& button) { m_selectedAdButton = &button; }
    void OnFinishedGifting(bool success);

    bool m_skipPrompt = false;
    Ref<GUIButton> m_selectedAdButton;
    bool m_hasFinishedGifting = false;
    std::string m_zoneId;
    Ref<Reward> m_freeReward;
    std::string m_freeRewardTransactionId;
    std::vector<PendingReward> m_pendingRewards;
};

} // namespace vantrel
