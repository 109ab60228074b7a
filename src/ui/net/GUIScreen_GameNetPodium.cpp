#include "ui/net/GUIScreen_GameNetPodium.h"

#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/gui/Pictures.h"
#include "engine/picture/Screen.h"
#include "engine/system/Time.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetManager.h"
#include "net/PlayerColour.h"
#include "platform/Device.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "threats/Threat.h"
#include "ui/core/GUILabelTheme.h"
#include "ui/run/ThreatView.h"

namespace vantrel {

FIELDS(GUIElement_GameNetPodiumPlacement, nameLabel, localNameLabelTheme, remoteNameLabelTheme,
       disconnectedNameLabelTheme, costumeSprite, rimSprite, backSprite, placementSprite, placementSpriteNames,
       winnerObject, transition)
FIELDS(GUIScreen_GameNetPodium, background, backgroundPadding, playerPlacementList, homeButton, cameraTargetSettings,
       uprightCentre, cameraEaseType, cameraEaseDuration, cameraFollowThreatDelay, threatCameraVerticalOffset,
       cullPlayerOffScreenThreshold, sting)

void GUIElement_GameNetPodiumPlacement::Setup(const BlackboardPlayer& player)
{
    static const Color Mine = Color::Hex(0xffd23f), Others = Color::Hex(0x1d2b53);
    bool isLocal = player.uid == NetManager::LocalPlayerUID(), isConnected = player.IsConnected();
    m_placement = player.gamePlacement;
    nameLabel->SetText(player.displayName);
    (isLocal       ? *localNameLabelTheme
     : isConnected ? *remoteNameLabelTheme
                   : *disconnectedNameLabelTheme)
        .ApplyToLabel(*nameLabel);
    costumeSprite->SetSpriteName(player.GetAvatarIconName());
    costumeSprite->SetColor(isConnected ? Color() : Color(0.3f, 0.3f, 0.3f));
    backSprite->SetColor(PlayerColour(NetClient::Match(), player.uid));
    rimSprite->SetColor(isLocal ? Mine : Others);
    bool hasPlace = m_placement >= 1 && m_placement <= int(placementSpriteNames.size());
    placementSprite->GetObject().SetActive(hasPlace);
    if (hasPlace)
        placementSprite->SetSpriteName(placementSpriteNames[size_t(m_placement - 1)]);
    winnerObject->SetActive(m_placement == 1);
}

static Ref<Threat> FindThreatToWatch()
{
    Ref<Threat> threat = Threat::Instance();
    return threat && ThreatView::IsOnSlope(threat->GetCameraTarget()) ? threat : nullptr;
}

void GUIScreen_GameNetPodium::OnCreated()
{
    Super::OnCreated();
    ListenForLife(homeButton->Clicked, [this](GUIButton&) { FinishedShowingPodium.Raise(); });
}

void GUIScreen_GameNetPodium::OnOpening()
{
    Super::OnOpening();
    // Here players leave their computers after the last match, while the ride goes on.
    platform::Device::AllowScreenSleep(true);
    if (SoundManager::Instance())
        SoundManager::Instance()->PlaySting(sting, false);
    m_isFollowingThreat = false;
    m_isThreatFar = false;
    m_body = Player::Instance();
    m_bodyChangeOffset = {};
    m_hands.Begin();
    if (const MainCamera* camera = MainCamera::Instance())
        m_previousCameraTarget = camera->GetTransform().WorldPosition();
    using Row = GUIElement_GameNetPodiumPlacement;
    GUIElementList& list = *playerPlacementList;
    list.ClearElements();
    for (const auto& player : NetClient::Instance()->GetClientBlackboard()->Players())
        if (player->IsConnected() || player->isWinner)
            list.AddElement<Row>()->Setup(*player);
    list.SortElements<Row>([](Row& a, Row& b) { return a.Placement() - b.Placement(); });
    list.UpdateElementPositions();
    int count = list.ElementCount();
    background->SetHeight(backgroundPadding + int(std::lround(list.spacing * float(count))));
    for (int i = 0; i < count; i++) {
        GUITransition& transition = *list.GetElementAt<Row>(i)->transition;
        transition.SnapHide();
        transition.showDelay = minTransitionDuration + float(count - 1 - i) * RowDelay;
        transition.Show();
    }
}

void GUIScreen_GameNetPodium::OnUpdate()
{
    m_hands.PressByJumpKey();
    ThreatView::RemovePlayerOutOfSight(cullPlayerOffScreenThreshold);
    Ref<Threat> threat = FindThreatToWatch();
    // It stays so: as the view narrows, the slope around a threat far behind becomes wide enough for it, and the view
    // would leap back there.
    m_isThreatFar |= Threat::Instance() && !threat;
    if (m_isFollowingThreat || m_isThreatFar || !threat || TimeSinceOpen() >= cameraFollowThreatDelay)
        return;
    m_isFollowingThreat = true;
    m_filteredThreatTargetPos = threat->GetCameraTarget();
}

void GUIScreen_GameNetPodium::OnClosing()
{
    Super::OnClosing();
    if (SoundManager::Instance() && sting)
        SoundManager::Instance()->StopSting(sting);
}

Vec3 GUIScreen_GameNetPodium::FollowPoint(float deltaTime)
{
    // A second.
    constexpr float BodyChangeFilter = 4;
    if (Ref<Player> player = Player::Instance(); player && !m_isFollowingThreat) {
        Vec3 place = player->GetTransform().WorldPosition();
        // A hero who is pulled rides far behind that body, and the sheet would hide him.
        place.x = player->LookAtPos().x;
        if (std::exchange(m_body, player) != player)
            m_bodyChangeOffset =
                Vec3(m_previousCameraTarget) + Vec3(player->GetActor().Velocity() * Time::Delta()) - place;
        m_bodyChangeOffset = Lerp(m_bodyChangeOffset, {}, BodyChangeFilter * deltaTime);
        return place + m_bodyChangeOffset;
    }
    Ref<Threat> threat = FindThreatToWatch();
    if (!threat)
        return m_previousCameraTarget;
    Vec3 wanted = threat->GetCameraTarget() + Vec3(0, threatCameraVerticalOffset, 0);
    m_filteredThreatTargetPos = Lerp(m_filteredThreatTargetPos, wanted, 5 * deltaTime);
    return m_filteredThreatTargetPos;
}

bool GUIScreen_GameNetPodium::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                                 CameraTarget& currentTarget)
{
    Vec3 place = FollowPoint(deltaTime);
    m_previousCameraTarget = place;
    place.z = 0;
    currentTarget = initialTarget;
    CameraTargetSettings settings = cameraTargetSettings;
    if (Screen::Height() > Screen::Width())
        settings.centre = uprightCentre;
    else
        // The narrower the window, the further the sheet reaches across it. The hero stays beside it.
        settings.centre.x *= std::clamp(16 / 9.0f / Screen::Aspect(), 1.0f, 1.4f);
    currentTarget.EaseToSettings(settings, cameraEaseType, elapsedTime, cameraEaseDuration);
    currentTarget.pos =
        initialTarget.pos + (place - initialTarget.pos) * EaseRatio(cameraEaseType, elapsedTime, cameraEaseDuration);
    return true;
}

} // namespace vantrel
