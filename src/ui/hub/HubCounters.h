// The player's coins and tokens, in the corner of the hut's places. Pressed, they lead to where the shop sells more.
#pragma once

#include "engine/tween/Tween.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIPiece.h"

namespace engine {
class ParticleSystem;
}

namespace vantrel {

class Item;
class Item_CoinPack;

class GUIPiece_HubCoinCount : public GUIPiece {
    COMPONENT(GUIPiece_HubCoinCount, GUIPiece)
public:
    Needed<GUIButton> button;
    Needed<Label> coinCountLabel;
    // The item at which the shop opens.
    Needed<Item> defaultCoinPack;
    Ref<ParticleSystem> coinRainParticles, coinGlowParticles;
    // Seconds that a coin falls from here to the pedestal.
    float coinRainTravelTime = 0.4f;
    // "+100": punches, drifts off and fades.
    Needed<Label> addedCoinsLabel;
    // From the end of the balance.
    Vec2 addedCoinsLabelOffset{40, 0};
    Needed<Transform> addedCoinsMoveOffsetPivot;
    Vec2 addedCoinsMoveOffset{0, 50};
    Needed<Transform> addedCoinsPunchPivot;
    float addedCoinsPunchDuration = 0.35f;
    float addedCoinsPunchScale = 1.2f;
    float addedCoinsShowDuration = 2;
    float addedCoinsFadeOutDuration = 0.5f;
    Ref<Sound> outOfCoinsSound;
    Needed<Transform> outOfCoinsPunchPivot;
    float outOfCoinsPunchDuration = 0.35f;
    float outOfCoinsPunchScale = 1.2f;
    Ref<Widget> effectWidget;
    Ref<Object> coinCountIncreaseEffectPrefab;
    Ref<Sound> coinCountIncreaseSound;

    // Call it after the coins were paid: they are still counted until they have fallen.
    void RainCoins(int count, float duration);
    void ShowCoinIncrease(int addedCoinCount);
    void ShowOutOfCoins();

protected:
    void OnCreated() override;
    void OnShowing() override;
    void OnUpdate() override;
    void OnHiding() override;

private:
    void UpdateCoinCount();
    void SetRaining(bool isRaining) const;
    void HideAddedCoins();
    void OnTapped(GUIButton&);

    int m_coinCount = 0;
    double m_coinRainStartTime = 0;
    float m_coinRainDuration = 0;
    int m_coinRainStartCount = 0;
    // Still to fall.
    int m_coinRainCurrentCount = 0;
    Tween m_addedCoinsTween;
};

class GUIPiece_HubTokenCount : public GUIPiece {
    COMPONENT(GUIPiece_HubTokenCount, GUIPiece)
public:
    Needed<GUIButton> button;
    Needed<Label> tokenCountLabel;
    Needed<Item> defaultTokenPack;

protected:
    void OnCreated() override;
    void OnShowing() override { UpdateTokenCount(); }
    void OnUpdate() override;

private:
    void UpdateTokenCount();
    void OnTapped(GUIButton&);

    int m_tokenCount = 0;
};

// Comes up when the player can't pay a price: buy coins, earn some, or leave it.
class GUIPiece_HubGetCoins : public GUIPiece {
    COMPONENT(GUIPiece_HubGetCoins, GUIPiece)
public:
    std::vector<Ref<Sound>> showSounds;
    Needed<GUIButton> buyButton;
    // Only where there are adverts: the others then make room for it.
    Needed<GUIButton> earnButton;
    Needed<GUIButton> cancelButton;
    Needed<Item_CoinPack> coinPack;
    float buyButtonEarnOffsetX = 264;
    float cancelButtonEarnOffsetX = -420;

protected:
    void OnCreated() override;
    void OnShowing() override;

private:
    void OnButtonClicked(GUIButton& button);

    Vec3 m_buyButtonPlace;
    Vec3 m_cancelButtonPlace;
};

} // namespace vantrel
