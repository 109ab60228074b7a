#include "ui/net/GUIPiece_GameNetPoints.h"

#include "core/Debug.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/gui/Pictures.h"
#include "engine/system/Time.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetManager.h"
#include "net/PlayerColour.h"
#include "net/powerups/Powerup.h"
#include "net/powerups/PowerupManager.h"
#include "presentation/audio/SoundManager.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUILabelTheme.h"
#include "ui/missions/Mission_Multiplayer.h"
#include "ui/net/GUINotice.h"
#include "ui/net/GUISpeechBubble.h"

namespace vantrel {

FIELDS(GUIElement_GameNetPlayerPoints, nameLabel, localNameLabelTheme, remoteNameLabelTheme, disconnectedNameLabelTheme,
       costumeSprite, rimSprite, backSprite, pointList, progressBarRoot, progressBarFill, progressBarLerpSpeed,
       winEffectPrefab, winEffectParent, winWidget, winWidgetShowDuration, pingWarningRoot, tickSprite, crossSprite,
       resultPunchScale, resultPunchDuration, placementTransition, placementLabel, placementSprite,
       placementSpriteNames, addedPointsLabel, addedPointsLabelTheme, removedPointsLabelTheme, addedPointsVO,
       removedPointsVO, button, powerupTargetIndicator, showTargetIndicatorDuration, powerupReceivedSprite,
       receivePowerupAnimDuration, receivePowerupAnimScale, receivePowerupHideDuration, receivePowerupSound)
FIELDS(GUIPiece_GameNetPoints, nameTransition, playerPointsList, playerSpacingNormal, playerSpacingCramped)

using Row = GUIElement_GameNetPlayerPoints;

static void StopTweens(Widget& widget)
{
    Tween::KillAll(widget);
    Tween::KillAll(widget.GetTransform());
}

void GUIElement_GameNetPlayerPoints::OnCreated()
{
    Super::OnCreated();
    m_speechBubble = GetComponent<GUISpeechBubble>();
    pingWarningRoot->SetActive(false);
}

// The row may have belonged to another player.
void GUIElement_GameNetPlayerPoints::OnEnabled()
{
    m_isPowerupTarget = false;
    powerupTargetIndicator->GetObject().SetActive(true);
    powerupTargetIndicator->GetTransform().SetScale({});
    powerupTargetIndicator->SetAlpha(0);
    powerupReceivedSprite->GetObject().SetActive(false);
    tickSprite->GetObject().SetActive(false);
    crossSprite->GetObject().SetActive(false);
    placementTransition->SnapHide();
    if (m_speechBubble)
        m_speechBubble->HideSpeech(false);
}

void GUIElement_GameNetPlayerPoints::OnDisabled()
{
    // When the whole row is destroyed they may have gone first.
    for (const Ref<Widget>& widget : {Ref<Widget>(powerupTargetIndicator.Get()), Ref<Widget>(winWidget.Get()),
                                      Ref<Widget>(powerupReceivedSprite.Get())})
        if (widget)
            StopTweens(*widget);
    Destroy(m_winEffectInstance);
}

const std::string& GUIElement_GameNetPlayerPoints::PlayerName() const { return nameLabel->GetText(); }
bool GUIElement_GameNetPlayerPoints::IsLocalPlayer() const { return m_playerUID == NetManager::LocalPlayerUID(); }

void GUIElement_GameNetPlayerPoints::Setup(const BlackboardPlayer& player)
{
    m_playerUID = player.uid;
    m_hasPlayedWinEffect = false;
    if (m_winEffectInstance)
        engine::Destroy(m_winEffectInstance);
    winWidget->GetObject().SetActive(false);
    nameLabel->SetText(player.displayName);
    costumeSprite->SetSpriteName(player.GetAvatarIconName());
    rimSprite->SetColor(Color::Hex(IsLocalPlayer() ? 0xffd23f : 0x1d2b53));
    Ref<Mission> mission = Mission::Instance();
    const auto* match = mission ? mission->As<Mission_Multiplayer>() : nullptr;
    SetupPoints(match ? match->maxPoints : 0);
    UpdateStatus(player);
    progressBarFill->SetFillAmount(m_targetBarFill);
}

void GUIElement_GameNetPlayerPoints::SetupPoints(int maxPoints)
{
    m_maxPoints = maxPoints;
    bool hasMarks = maxPoints > 0 && maxPoints <= MostMarks;
    pointList->GetObject().SetActive(hasMarks);
    progressBarRoot->SetActive(maxPoints > MostMarks);
    if (hasMarks && pointList->ElementCount() != maxPoints) {
        pointList->Resize(maxPoints);
        pointList->UpdateElementPositions();
    }
}

void GUIElement_GameNetPlayerPoints::UpdateStatus(const BlackboardPlayer& player)
{
    bool isConnected = player.IsConnected();
    (IsLocalPlayer() ? *localNameLabelTheme
     : isConnected   ? *remoteNameLabelTheme
                     : *disconnectedNameLabelTheme)
        .ApplyToLabel(*nameLabel);
    backSprite->SetColor(PlayerColour(NetClient::Match(), m_playerUID));
    costumeSprite->SetColor(isConnected ? Color() : Color(0.3f, 0.3f, 0.3f));
    pingWarningRoot->SetActive(player.pingState != BlackboardPlayer::PingState::Low);
    using Status = BlackboardPlayer::ChallengeStatus;
    ShowResult(*tickSprite, player.challengeStatus == Status::Successful);
    ShowResult(*crossSprite, player.challengeStatus == Status::Failed);
    m_startingPoints = player.gamePoints;
    m_addedPoints = player.challengePoints;
    m_challengePlacement = player.challengePlacement;
    ShowPoints(m_startingPoints + (IsShowingAddedPoints() ? m_addedPoints : 0), false);
    m_targetBarFill = m_maxPoints > 0 ? float(player.gamePoints) / float(m_maxPoints) : 0;
    if (!player.isWinner)
        return;
    m_targetBarFill = 1;
    if (!m_hasPlayedWinEffect)
        PlayWinEffect();
}

void GUIElement_GameNetPlayerPoints::ShowPoints(int points, bool animate)
{
    if (m_maxPoints > 0 && m_maxPoints <= MostMarks)
        for (int i = 0; i < pointList->ElementCount(); i++)
            pointList->GetElementAt<GUIElement_CommonToggleSprite>(i)->SetToggled(i < points, animate);
}

void GUIElement_GameNetPlayerPoints::ShowResult(Sprite& sprite, bool isVisible)
{
    if (sprite.GetObject().IsActive() == isVisible)
        return;
    sprite.GetObject().SetActive(isVisible);
    Transform& place = sprite.GetTransform();
    Tween::KillAll(place);
    place.SetScale(1);
    if (isVisible)
        Tween::Scale(place, Vec3::One * resultPunchScale, resultPunchDuration).SetEase(Ease::Punch);
}

void GUIElement_GameNetPlayerPoints::ShowChallengePlacement()
{
    if (IsShowingAddedPoints())
        return;
    Debug::Log("[GameNetPlayerPoints] Showing points for player ", m_playerUID, ", adding ", m_addedPoints);
    bool hasGained = m_addedPoints > 0;
    bool hasBadge = hasGained && m_challengePlacement >= 1 && m_challengePlacement <= int(placementSpriteNames.size());
    placementSprite->GetObject().SetActive(hasBadge);
    if (hasBadge)
        placementSprite->SetSpriteName(placementSpriteNames[size_t(m_challengePlacement - 1)]);
    placementLabel->GetObject().SetActive(hasGained && m_challengePlacement == 1);
    addedPointsLabel->GetObject().SetActive(m_addedPoints != 0);
    (hasGained ? *addedPointsLabelTheme : *removedPointsLabelTheme).ApplyToLabel(*addedPointsLabel);
    addedPointsLabel->SetText(Concat(hasGained ? "+" : "", m_addedPoints));
    placementTransition->Show();
    if (IsLocalPlayer() && m_addedPoints != 0)
        SoundManager::PlaySound(hasGained ? addedPointsVO : removedPointsVO, SoundGroup::UI);
    ShowPoints(m_startingPoints + m_addedPoints, true);
}

void GUIElement_GameNetPlayerPoints::HideChallengePlacement()
{
    ShowResult(*tickSprite, false);
    ShowResult(*crossSprite, false);
    placementTransition->Hide();
}

void GUIElement_GameNetPlayerPoints::PlayWinEffect()
{
    m_hasPlayedWinEffect = true;
    Tween::KillAll(*winWidget);
    winWidget->GetObject().SetActive(true);
    winWidget->SetAlpha(0);
    Tween::Value(*winWidget, &Widget::Alpha, &Widget::SetAlpha, 1, winWidgetShowDuration);
    if (winEffectPrefab)
        m_winEffectInstance = GUIUtils::Instantiate(winEffectPrefab, winEffectParent);
}

void GUIElement_GameNetPlayerPoints::OnFrame()
{
    float fill = progressBarFill->FillAmount();
    if (fill == m_targetBarFill)
        return;
    float share = std::min(1.0f, Time::Delta() * progressBarLerpSpeed * (m_hasPlayedWinEffect ? 2.0f : 1.0f));
    fill += (m_targetBarFill - fill) * share;
    progressBarFill->SetFillAmount(std::abs(fill - m_targetBarFill) < 0.01f ? m_targetBarFill : fill);
}

void GUIElement_GameNetPlayerPoints::SetPowerupTarget(bool isTarget)
{
    if (std::exchange(m_isPowerupTarget, isTarget) == isTarget)
        return;
    Widget& mark = *powerupTargetIndicator;
    StopTweens(mark);
    if (isTarget) {
        mark.GetTransform().SetScale({});
        mark.SetAlpha(0);
    }
    float fade = isTarget ? showTargetIndicatorDuration / 2 : showTargetIndicatorDuration;
    Tween::Value(mark, &Widget::Alpha, &Widget::SetAlpha, isTarget ? 1.0f : 0.0f, fade);
    Tween::Scale(mark.GetTransform(), isTarget ? Vec3::One : Vec3(), showTargetIndicatorDuration)
        .SetEase(isTarget ? Ease::BackOut : Ease::QuadIn);
}

void GUIElement_GameNetPlayerPoints::ReceivePowerup(const Powerup& powerup, const Widget& fromWidget)
{
    Sprite& icon = *powerupReceivedSprite;
    Transform& place = icon.GetTransform();
    StopTweens(icon);
    icon.GetObject().SetActive(true);
    icon.SetSpriteName(powerup.iconName);
    icon.SetSize(fromWidget.Width(), fromWidget.Height());
    icon.SetAlpha(1);
    place.SetWorldPosition(fromWidget.GetTransform().WorldPosition());
    place.SetScale(Vec3::One);

    float finalScale = float(costumeSprite->Width()) / float(std::max(fromWidget.Width(), 1));
    float half = receivePowerupAnimDuration / 2;
    Tween::WorldPosition(place, costumeSprite->GetTransform().WorldPosition(), receivePowerupAnimDuration)
        .SetEase(Ease::QuadInOut)
        .OnDone(this, &GUIElement_GameNetPlayerPoints::OnPowerupReceived);
    Tween::Chain(place, {Tween::Scale(place, Vec3::One * receivePowerupAnimScale, half).SetEase(Ease::SineInOut),
                         Tween::Scale(place, Vec3::One * finalScale, half).SetEase(Ease::SineInOut)});
    SoundManager::PlaySound(receivePowerupSound, SoundGroup::UI);
    Vec3 target = costumeSprite->GetTransform().WorldPosition();
    Debug::Log("[GameNetPlayerPoints] ReceivePowerup, targetPos ", target.x, " ", target.y, ", finalScale ",
               finalScale);
}

// The icon shrinks into the player's face.
void GUIElement_GameNetPlayerPoints::OnPowerupReceived()
{
    Debug::Log("[GameNetPlayerPoints] OnReceivePowerupComplete, player ", m_playerUID);
    Sprite& icon = *powerupReceivedSprite;
    StopTweens(icon);
    icon.GetTransform().SetWorldPosition(costumeSprite->GetTransform().WorldPosition());
    icon.GetTransform().SetScale(Vec3::One);
    icon.SetSize(costumeSprite->Width(), costumeSprite->Height());
    Tween::Scale(icon.GetTransform(), Vec3::One * 0.01f, receivePowerupHideDuration).SetEase(Ease::QuartIn);
}

void GUIPiece_GameNetPoints::OnCreated()
{
    Super::OnCreated();
    PowerupManager::TakeChosenTarget = {this, &GUIPiece_GameNetPoints::TakePowerupTarget};
}

void GUIPiece_GameNetPoints::OnShowing()
{
    Super::OnShowing();
    playerPointsList->ClearElements();
    NetClient& client = *NetClient::Instance();
    UpdatePoints(*client.GetClientBlackboard());
    Listen(client.BlackboardUpdated, &GUIPiece_GameNetPoints::UpdatePoints);
    Listen(client.BlackboardMessageReceived, &GUIPiece_GameNetPoints::OnMessageReceived);
}

void GUIPiece_GameNetPoints::OnHiding()
{
    Super::OnHiding();
    // When the whole game closes during a match the client has gone already.
    NetClient* client = NetClient::Instance();
    if (!client)
        return;
    Unlisten(client->BlackboardUpdated, &GUIPiece_GameNetPoints::UpdatePoints);
    Unlisten(client->BlackboardMessageReceived, &GUIPiece_GameNetPoints::OnMessageReceived);
}

// The host warns players whose lines are bad. A player who hears nothing of the host has to be warned from here.
void GUIPiece_GameNetPoints::OnUpdate()
{
    NetClient& client = *NetClient::Instance();
    bool isSilent = client.IsHostSilent();
    if (std::exchange(m_isHostSilent, isSilent) == isSilent)
        return;
    if (!isSilent)
        return UpdatePoints(*client.GetClientBlackboard());
    GUINotice::Notify("Connection", "MP_SILENCE");
    if (Row* own = FindPlayer(NetManager::LocalPlayerUID()))
        own->ShowPingWarning();
}

GUIElement_GameNetPlayerPoints* GUIPiece_GameNetPoints::FindPlayer(int playerUID) const
{
    return playerPointsList->FindElement<Row>([&](Row& row) { return row.PlayerUID() == playerUID; });
}

void GUIPiece_GameNetPoints::UpdatePoints(ClientBlackboard& match)
{
    GUIElementList& list = *playerPointsList;
    for (const auto& player : match.Players()) {
        if (Row* known = FindPlayer(player->uid)) {
            known->UpdateStatus(*player);
            continue;
        }
        Row* row = list.AddElement<Row>();
        row->Setup(*player);
        // The row may have belonged to another player, and must not be listened to twice.
        Unlisten(row->button->Clicked, &GUIPiece_GameNetPoints::OnPlayerClicked);
        ListenForLife(row->button->Clicked, &GUIPiece_GameNetPoints::OnPlayerClicked);
    }
    list.RemoveAllElements<Row>([&](Row& row) { return !match.FindPlayerByUID(row.PlayerUID()); });
    auto rank = [](Row& row) { return std::tuple(!row.IsLocalPlayer(), row.PlayerName(), row.PlayerUID()); };
    list.SortElements<Row>([&](Row& a, Row& b) { return rank(a) < rank(b) ? -1 : rank(b) < rank(a) ? 1 : 0; });
    Vec2 size = GUIUtils::UISize();
    bool isCramped = size.x <= size.y * 1.3333334f && match.Players().size() > 3;
    list.elementOffset.x = float(isCramped ? playerSpacingCramped : playerSpacingNormal);
    list.UpdateElementPositions();
}

void GUIPiece_GameNetPoints::OnMessageReceived(BlackboardMessage& message)
{
    Row* row = message.type == BlackboardMessageType::Speech ? FindPlayer(message.dataInt) : nullptr;
    if (row && row->SpeechBubble())
        row->SpeechBubble()->ShowSpeech(message.dataString, message.extraDataString);
}

int GUIPiece_GameNetPoints::PowerupTargetPlayerUID() const
{
    const Row* target = playerPointsList->FindElement<Row>([](Row& row) { return row.IsPowerupTarget(); });
    return target ? target->PlayerUID() : BlackboardPlayer::INVALID_UID;
}

void GUIPiece_GameNetPoints::SetPowerupTargetPlayerUID(int playerUID)
{
    playerPointsList->ForEachElement<Row>([=](Row& row) { row.SetPowerupTarget(row.PlayerUID() == playerUID); });
}

int GUIPiece_GameNetPoints::TakePowerupTarget()
{
    int target = PowerupTargetPlayerUID();
    SetPowerupTargetPlayerUID(BlackboardPlayer::INVALID_UID);
    return target;
}

void GUIPiece_GameNetPoints::OnPlayerClicked(GUIButton& button)
{
    const Row* row = playerPointsList->FindElement<Row>([&](Row& one) { return one.button.Get() == &button; });
    Ref<Mission> mission = Mission::Instance();
    bool canAim = row && !row->IsPowerupTarget() && !row->IsLocalPlayer() && (!mission || mission->EnablePowerups());
    SetPowerupTargetPlayerUID(canAim ? row->PlayerUID() : BlackboardPlayer::INVALID_UID);
}

} // namespace vantrel
