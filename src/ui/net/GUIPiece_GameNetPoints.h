// The players of a match along the upper edge: who they are, what they have, and what they say.
#pragma once

#include "ui/core/GUIElementList.h"
#include "ui/core/GUIPiece.h"

namespace engine {
class Label;
class Sprite;
} // namespace engine

namespace vantrel {

class BlackboardMessage;
class BlackboardPlayer;
class ClientBlackboard;
class GUIButton;
class GUILabelTheme;
class GUISpeechBubble;
class Powerup;
class Sound;

class GUIElement_GameNetPlayerPoints : public GUIElement_Base {
    COMPONENT(GUIElement_GameNetPlayerPoints, GUIElement_Base)
public:
    // Points that are shown one by one. More of them fill a bar.
    static constexpr int MostMarks = 10;

    Needed<Label> nameLabel;
    Needed<GUILabelTheme> localNameLabelTheme, remoteNameLabelTheme, disconnectedNameLabelTheme;
    Needed<Sprite> costumeSprite;
    // Around one's own face.
    Needed<Sprite> rimSprite;
    Needed<Sprite> backSprite;
    Needed<GUIElementList> pointList;
    Needed<Object> progressBarRoot;
    Needed<Sprite> progressBarFill;
    float progressBarLerpSpeed = 6;
    Ref<Object> winEffectPrefab;
    Needed<Widget> winEffectParent, winWidget;
    float winWidgetShowDuration = 0.5f;
    Needed<Object> pingWarningRoot;

    // Has done the dare, or hasn't.
    Needed<Sprite> tickSprite, crossSprite;
    float resultPunchScale = 1.5f;
    float resultPunchDuration = 0.5f;
    // The place and the points that the dare has brought, seen while time stands still.
    Needed<GUITransition> placementTransition;
    // "First!"
    Needed<Label> placementLabel;
    Needed<Sprite> placementSprite;
    // For the first place, the second and so on.
    std::vector<std::string> placementSpriteNames;
    Needed<Label> addedPointsLabel;
    Needed<GUILabelTheme> addedPointsLabelTheme, removedPointsLabelTheme;
    // What is said when the player's own points change.
    Ref<Sound> addedPointsVO, removedPointsVO;

    // A press aims at this player, or at nobody again.
    Needed<GUIButton> button;
    Needed<Widget> powerupTargetIndicator;
    float showTargetIndicatorDuration = 0.25f;
    // A powerup that was fired at this player, on its way onto his face.
    Needed<Sprite> powerupReceivedSprite;
    float receivePowerupAnimDuration = 0.8f;
    float receivePowerupAnimScale = 1.25f;
    float receivePowerupHideDuration = 0.25f;
    Ref<Sound> receivePowerupSound;

    int PlayerUID() const { return m_playerUID; }
    const std::string& PlayerName() const;
    bool IsLocalPlayer() const;
    const Ref<GUISpeechBubble>& SpeechBubble() const { return m_speechBubble; }
    void Setup(const BlackboardPlayer& player);
    void UpdateStatus(const BlackboardPlayer& player);
    void ShowPingWarning() { pingWarningRoot->SetActive(true); }
    bool IsShowingAddedPoints() const { return placementTransition->IsShowing(); }
    // Shows what the dare has brought. It counts later: the host adds the points once all have seen them.
    void ShowChallengePlacement();
    void HideChallengePlacement();

    bool IsPowerupTarget() const { return m_isPowerupTarget; }
    void SetPowerupTarget(bool isTarget);
    // The powerup's icon flies here from the given widget, where it was seen last.
    void ReceivePowerup(const Powerup& powerup, const Widget& fromWidget);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void SetupPoints(int maxPoints);
    void ShowPoints(int points, bool animate);
    void ShowResult(Sprite& sprite, bool isVisible);
    void PlayWinEffect();
    void OnPowerupReceived();

    int m_playerUID = 0;
    int m_maxPoints = 0;
    int m_startingPoints = 0;
    // What the last dare has brought.
    int m_addedPoints = 0;
    int m_challengePlacement = 0;
    float m_targetBarFill = 0;
    bool m_hasPlayedWinEffect = false;
    bool m_isPowerupTarget = false;
    Ref<Object> m_winEffectInstance;
    Ref<GUISpeechBubble> m_speechBubble;
};

class GUIPiece_GameNetPoints : public GUIPiece {
    COMPONENT(GUIPiece_GameNetPoints, GUIPiece)
public:
    Needed<GUITransition> nameTransition;
    Needed<GUIElementList> playerPointsList;
    // From one face to the next; the smaller one for four players in a narrow picture.
    int playerSpacingNormal = 510;
    int playerSpacingCramped = 480;

    void ShowNames() { nameTransition->Show(); }
    void HideNames() { nameTransition->Hide(); }
    // Null for somebody who isn't in the match.
    GUIElement_GameNetPlayerPoints* FindPlayer(int playerUID) const;
    // Whom the next powerup for one other player is meant for; 0 when nobody was chosen.
    int PowerupTargetPlayerUID() const;
    void SetPowerupTargetPlayerUID(int playerUID);

protected:
    void OnCreated() override;
    void OnShowing() override;
    void OnHiding() override;
    void OnUpdate() override;

private:
    void UpdatePoints(ClientBlackboard& match);
    void OnMessageReceived(BlackboardMessage& message);
    void OnPlayerClicked(GUIButton& button);
    int TakePowerupTarget();

    bool m_isHostSilent = false;
};

} // namespace vantrel
