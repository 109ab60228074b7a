#include "ui/run/GUIPiece_GameBooster.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/tween/Tween.h"
#include "missions/Boosters.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "ui/net/GUIScreen_GameNetPodium.h"
#include "ui/run/GUIPiece_GameChallengeAttack.h"
#include "ui/run/GUIPiece_GameChallengeList.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_Rank.h"

namespace vantrel {

FIELDS(GUIPiece_GameBooster, iconSprite, iconWithoutModel, barSprite, offsetNode, defaultOffset, offsetPadding,
       challengeListProgressOffset, coinCountOffset, pauseOffset)

void GUIPiece_GameBooster::OnCreated()
{
    Super::OnCreated();
    ListenForLife(Mission::HelpChanged, &GUIPiece_GameBooster::ShowIfNeeded);
}

static Item_Booster* ActingBooster()
{
    Item_Booster* booster = Item_Booster::Instance();
    return booster && booster->CurrentProgress() > 0 ? booster : nullptr;
}

static Player* TemporaryBody()
{
    Player* player = Player::Instance();
    return player && player->HasTimeToLive() ? player : nullptr;
}

// On a match's podium, and where stars are counted, a booster or a body that is left is of no more use.
bool GUIPiece_GameBooster::ShouldShow() const
{
    return !GUIScreen::IsOpen<GUIScreen_GameNetPodium>() && !GUIScreen::IsOpen<GUIScreen_Rank>() &&
           (ActingBooster() || TemporaryBody());
}

void GUIPiece_GameBooster::ShowIfNeeded()
{
    if (ShouldShow())
        Show();
}

void GUIPiece_GameBooster::OnShowing()
{
    Super::OnShowing();
    UpdateIcon();
    m_targetOffset = defaultOffset;
    Tween::KillAll(*offsetNode);
    offsetNode->SetPosition({0, defaultOffset, 0});
}

void GUIPiece_GameBooster::UpdateIcon()
{
    if (const Item_Booster* booster = ActingBooster())
        iconSprite->SetSpriteName(booster->iconName);
    else if (const Player* player = TemporaryBody())
        iconSprite->SetSpriteName(player->ModelIconName().empty() ? iconWithoutModel : player->ModelIconName());
    else
        Log::Warning("Expected an active booster or mounted player");
}

void GUIPiece_GameBooster::OnUpdate()
{
    Super::OnUpdate();
    UpdateOffset();
    if (!ShouldShow()) {
        Hide();
        return;
    }
    UpdateIcon();
    // Beyond 1 while a mount is still on its way: the bar is full.
    const Item_Booster* booster = ActingBooster();
    barSprite->SetFillAmount(Clamp01(booster ? booster->CurrentProgress() : TemporaryBody()->TimeToLiveRatio()));
}

float GUIPiece_GameBooster::FindOffset() const
{
    float offset = defaultOffset;
    if (GUIScreen::IsOpen<GUIScreen_GamePause>())
        offset += pauseOffset;
    auto* challenges = GUIPiece::Get<GUIPiece_GameChallengeList>();
    auto* attack = GUIPiece::Get<GUIPiece_GameChallengeAttack>();
    if (challenges && challenges->IsShowingList())
        offset += offsetPadding + float(challenges->listWindow->Height());
    else if ((challenges && challenges->IsShowingProgress()) || (attack && attack->IsShowing()))
        offset += challengeListProgressOffset;
    else if (auto* coins = GUIPiece::Get<GUIPiece_GameCoinCount>(); coins && coins->IsShowingCoinsOrTokens())
        offset += coinCountOffset;
    return offset;
}

void GUIPiece_GameBooster::UpdateOffset()
{
    float offset = FindOffset();
    if (std::exchange(m_targetOffset, offset) == offset)
        return;
    Tween::KillAll(*offsetNode);
    Tween::Position(*offsetNode, {0, offset, 0}, 0.5f).SetEase(Ease::QuintOut);
}

} // namespace vantrel
