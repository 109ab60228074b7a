#include "ui/hub/HubCounters.h"

#include "core/AdManager.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Time.h"
#include "missions/Products.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "ui/hub/GUIScreen_HubOffer.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/HubPieces.h"

namespace vantrel {

FIELDS(GUIPiece_HubCoinCount, button, coinCountLabel, defaultCoinPack, coinRainParticles, coinGlowParticles,
       coinRainTravelTime, addedCoinsLabel, addedCoinsLabelOffset, addedCoinsMoveOffsetPivot, addedCoinsMoveOffset,
       addedCoinsPunchPivot, addedCoinsPunchDuration, addedCoinsPunchScale, addedCoinsShowDuration,
       addedCoinsFadeOutDuration, outOfCoinsSound, outOfCoinsPunchPivot, outOfCoinsPunchDuration, outOfCoinsPunchScale,
       effectWidget, coinCountIncreaseEffectPrefab, coinCountIncreaseSound)
FIELDS(GUIPiece_HubTokenCount, button, tokenCountLabel, defaultTokenPack)
FIELDS(GUIPiece_HubGetCoins, showSounds, buyButton, earnButton, cancelButton, coinPack, buyButtonEarnOffsetX,
       cancelButtonEarnOffsetX)

void GUIPiece_HubCoinCount::OnCreated()
{
    Super::OnCreated();
    ListenForLife(button->Clicked, &GUIPiece_HubCoinCount::OnTapped);
}

void GUIPiece_HubCoinCount::OnTapped(GUIButton&) { GUIScreen_HubShop::OpenAt(*defaultCoinPack); }

void GUIPiece_HubCoinCount::OnShowing()
{
    UpdateCoinCount();
    HideAddedCoins();
}

void GUIPiece_HubCoinCount::UpdateCoinCount()
{
    m_coinCount = SaveGameManager::Coins() + m_coinRainCurrentCount;
    coinCountLabel->SetText(Language::Number(m_coinCount));
}

void GUIPiece_HubCoinCount::OnUpdate()
{
    if (m_coinRainCurrentCount > 0) {
        float done = float(Time::RealSinceStart() - m_coinRainStartTime) / m_coinRainDuration;
        m_coinRainCurrentCount = std::max(0, int(std::lround((1 - done) * float(m_coinRainStartCount))));
        if (m_coinRainCurrentCount == 0)
            SetRaining(false);
        UpdateCoinCount();
    } else if (m_coinCount != SaveGameManager::Coins()) {
        UpdateCoinCount();
    }
}

void GUIPiece_HubCoinCount::RainCoins(int count, float duration)
{
    m_coinRainStartCount = m_coinRainCurrentCount = count;
    m_coinRainStartTime = Time::RealSinceStart();
    m_coinRainDuration = duration;
    UpdateCoinCount();
    SetRaining(true);
}

void GUIPiece_HubCoinCount::SetRaining(bool isRaining) const
{
    for (ParticleSystem* particles : {coinRainParticles.Get(), coinGlowParticles.Get()})
        if (particles)
            particles->SetEmitting(isRaining);
}

void GUIPiece_HubCoinCount::OnHiding()
{
    m_coinRainCurrentCount = 0;
    SetRaining(false);
    Tween::KillAll(*outOfCoinsPunchPivot);
    outOfCoinsPunchPivot->SetScale(1);
}

void GUIPiece_HubCoinCount::ShowOutOfCoins()
{
    SoundManager::PlaySound(outOfCoinsSound, SoundGroup::UI);
    Punch(*outOfCoinsPunchPivot, outOfCoinsPunchScale, outOfCoinsPunchDuration);
}

void GUIPiece_HubCoinCount::HideAddedCoins()
{
    m_addedCoinsTween.Kill();
    Tween::KillAll(*addedCoinsPunchPivot);
    addedCoinsLabel->GetObject().SetActive(false);
}

void GUIPiece_HubCoinCount::ShowCoinIncrease(int addedCoinCount)
{
    GUIUtils::Instantiate(coinCountIncreaseEffectPrefab, effectWidget, GUIUtils::RenderType::BACK);
    SoundManager::PlaySound(coinCountIncreaseSound, SoundGroup::UI);
    if (addedCoinCount == 0)
        return;
    UpdateCoinCount();
    HideAddedCoins();
    addedCoinsLabel->SetText("+" + Language::Number(addedCoinCount));
    addedCoinsLabel->SetAlpha(1);
    addedCoinsMoveOffsetPivot->SetPosition({});
    Vec2 end = coinCountLabel->GetTransform().Position().XY() + Vec2{coinCountLabel->PrintedSize().x, 0};
    addedCoinsLabel->GetTransform().SetPosition(Vec3(end + addedCoinsLabelOffset));
    addedCoinsLabel->GetObject().SetActive(true);
    Punch(*addedCoinsPunchPivot, addedCoinsPunchScale, addedCoinsPunchDuration);
    m_addedCoinsTween =
        Tween::Chain(*this,
                     {Tween::Position(*addedCoinsMoveOffsetPivot, Vec3(addedCoinsMoveOffset), addedCoinsShowDuration)
                          .SetEase(Ease::Linear),
                      Tween::Value(*addedCoinsLabel, &Widget::Alpha, &Widget::SetAlpha, 0, addedCoinsFadeOutDuration)
                          .SetEase(Ease::QuintOut)})
            .RunLate()
            .OnDone(this, &GUIPiece_HubCoinCount::HideAddedCoins);
}

void GUIPiece_HubTokenCount::OnCreated()
{
    Super::OnCreated();
    ListenForLife(button->Clicked, &GUIPiece_HubTokenCount::OnTapped);
}

void GUIPiece_HubTokenCount::OnTapped(GUIButton&) { GUIScreen_HubShop::OpenAt(*defaultTokenPack); }

void GUIPiece_HubTokenCount::UpdateTokenCount()
{
    m_tokenCount = SaveGameManager::Tokens();
    tokenCountLabel->SetText(Language::Number(m_tokenCount));
}

void GUIPiece_HubTokenCount::OnUpdate()
{
    if (m_tokenCount != SaveGameManager::Tokens())
        UpdateTokenCount();
}

void GUIPiece_HubGetCoins::OnCreated()
{
    Super::OnCreated();
    for (GUIButton* one : {buyButton.Get(), earnButton.Get(), cancelButton.Get()})
        ListenForLife(one->Clicked, &GUIPiece_HubGetCoins::OnButtonClicked);
    m_buyButtonPlace = buyButton->GetTransform().Position();
    m_cancelButtonPlace = cancelButton->GetTransform().Position();
}

void GUIPiece_HubGetCoins::OnShowing()
{
    bool canEarn = AdManager::CanShowAd(GUIScreen_HubShop::OfferZoneId, AdType::Offer);
    earnButton->GetObject().SetActive(canEarn);
    buyButton->GetTransform().SetPosition(m_buyButtonPlace + Vec3{canEarn ? buyButtonEarnOffsetX : 0, 0, 0});
    cancelButton->GetTransform().SetPosition(m_cancelButtonPlace + Vec3{canEarn ? cancelButtonEarnOffsetX : 0, 0, 0});
    Interface::Select(&buyButton->GetObject());
    SoundManager::PlayRandomSound(showSounds, SoundGroup::UI);
}

void GUIPiece_HubGetCoins::OnButtonClicked(GUIButton& button)
{
    if (!IsShowing())
        return;
    // Before the rest, as the shop has to be back at its shelf when it is asked for something on it.
    Hide();
    if (&button == buyButton)
        GUIScreen_HubShop::OpenAt(*coinPack);
    else if (&button == earnButton)
        GUIScreen_HubOffer::ShowForZone(GUIScreen_HubShop::OfferZoneId);
}

} // namespace vantrel
