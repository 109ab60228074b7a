#include "ui/hub/GUIWorldHub.h"

#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/gui/Panel.h"
#include "engine/gui/WorldText.h"
#include "engine/language/Format.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/Screen.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "missions/Equipment.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/photos/ScreenshotManager.h"

namespace vantrel {

using PhotoThumbnail = GUIWorldHub::PhotoThumbnail;
FIELDS(GUIWorldHubAnchor, outside, yard, door)
FIELDS(GUIWorldHubUprightPlace, position, scale)
FIELDS(PhotoThumbnail, picture)
FIELDS(GUIWorldHub, hubButton, root, rootPositonOffset, room, inside, labelPanel, labelFadeInDuration,
       labelFadeOutDelay, labelFadeOutDuration, labelOffset, mapMarker, worldMapNewTransition,
       worldMapDiscountedTransition, rankLabel, coinCountLabel, profileSprite, easyDifficultyObject,
       hardDifficultyObject, shopItemBoosterChance, shopItemCycler, photos, flipNodes)

void GUIWorldHubUprightPlace::SetUpright(bool isUpright)
{
    if (std::exchange(m_isThere, isUpright) == isUpright)
        return;
    Transform& thing = GetTransform();
    Vec3 left = thing.Position(), size = thing.Scale();
    thing.SetPosition(std::exchange(position, left));
    thing.SetScale(std::exchange(scale, size));
}

void GUIWorldHubAnchor::OnDisabled()
{
    if (Instance() == this)
        s_instance = nullptr;
}

void GUIWorldHub::OnStarted()
{
    root->GetObject().SetActive(false);
    m_photoIds.resize(photos.size());
    ListenForLife(SaveGameManager::Synchronised, &GUIWorldHub::Refresh);
    if (auto* hub = GUIScreen::Get<GUIScreen_Hub>())
        ListenForLife(hub->Opening, [this](GUIScreen&) { Refresh(); });
}

void GUIWorldHub::OnLateFrame()
{
    Ref<GUIWorldHubAnchor> anchor = GUIWorldHubAnchor::Instance();
    if (!anchor || !MainCamera::Instance() || !MainCamera::Instance()->IsDrawingEnabled()) {
        Hide();
        return;
    }
    root->SetWorldPosition(anchor->GetTransform().WorldPosition() + rootPositonOffset);
    if (!m_isShowing)
        Show(*anchor);
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    hubButton->SetActive(title && title->enableWorldHub && title->IsMainMenuShowing());
    FollowCamera(*anchor);
    UpdateMarker();
    UpdateLabels();
    // A photo hangs there as soon as it is loaded.
    for (const PhotoThumbnail& photo : photos)
        photo.picture->GetObject().SetActive(photo.picture->OwnMaterial().texture);
}

static bool IsHutOpen() { return GUIScreenManager::IsScreenInStack(GUIScreen::Get<GUIScreen_Hub>()); }

void GUIWorldHub::Show(const GUIWorldHubAnchor& anchor)
{
    m_isShowing = true;
    // The door may be that of another hut than before: it begins as it should stand.
    m_isDoorOpen = IsHutOpen();
    anchor.door->Play(m_isDoorOpen ? "Open" : "Shut");
    anchor.door->SetNormalisedTime(1);
    anchor.door->Sample();
    root->GetObject().SetActive(true);
    Log::Info("Disabling world hub labels on show");
    labelPanel->GetObject().SetActive(false);
    m_labelFadeTimer = 0;
    Refresh();
    m_items.Fill();
    StartRoutine(shopItemCycler.Run(
        [this](const Item* current) { return m_items.NextShopItem(current, shopItemBoosterChance); }));
}

void GUIWorldHub::Hide()
{
    if (!std::exchange(m_isShowing, false))
        return;
    StopRoutines();
    if (root)
        root->GetObject().SetActive(false);
}

// The outer walls are away while the camera is inside, and the door opens when the player comes in.
void GUIWorldHub::FollowCamera(const GUIWorldHubAnchor& anchor)
{
    const MainCamera& camera = *MainCamera::Instance();
    m_isInside = Bounds{inside.min, inside.max}.Contains(root->FromWorld(camera.GetTransform().WorldPosition()));
    // Straight from the title to the shop or the map nobody passes the door: until they cover it, it stays as it is.
    bool isPassed = GUIScreenManager::CurrentScreen() == GUIScreen::Get<GUIScreen_Hub>();
    bool isDoorOpen = IsHutOpen() && (isPassed || m_isDoorOpen);
    anchor.outside->SetActive(!m_isInside);
    anchor.yard->SetActive(m_isInside);
    if (!m_isInside && std::exchange(m_isDoorOpen, isDoorOpen) != isDoorOpen)
        anchor.door->Play(isDoorOpen ? "Open" : "Shut");
    room->SetActive(m_isInside || isDoorOpen || anchor.door->IsPlaying());
    // Only inside: the places for upright windows are higher than the hut, and would be seen from outside.
    bool isUpright = m_isInside && Screen::Height() > Screen::Width();
    if (std::exchange(m_isUpright, isUpright) != isUpright)
        for (auto* place : room->GetComponentsInChildren<GUIWorldHubUprightPlace>(true))
            place->SetUpright(isUpright);
    // The yard isn't part of the room. It comes and goes with its world, and so is asked each time.
    if (auto* place = anchor.yard->GetComponent<GUIWorldHubUprightPlace>())
        place->SetUpright(isUpright);
    if (std::exchange(m_isFlipped, camera.FlipHorizontal()) != camera.FlipHorizontal())
        for (const Ref<Transform>& node : flipNodes)
            node->SetScale(Vec3(-node->Scale().x, node->Scale().y, node->Scale().z));
}

void GUIWorldHub::Refresh()
{
    if (!m_isShowing)
        return;
    RefreshPhotos();
    ItemManager* items = ItemManager::Instance();
    ItemSet* costumes = items ? items->GetItemSet("costume") : nullptr;
    if (const Item* worn = costumes ? costumes->EquippedItem() : nullptr)
        if (const auto* costume = worn->As<Item_Costume>())
            profileSprite->SetSpriteName(costume->imageName);
    easyDifficultyObject->SetActive(RankManager::CurrentDifficulty() == Difficulty::Easy);
    hardDifficultyObject->SetActive(RankManager::CurrentDifficulty() == Difficulty::Hard);
    rankLabel->SetText(Format("{0}", RankManager::Rank()));
    coinCountLabel->SetText(Format("{0:N0}", SaveGameManager::Coins()));

    MissionManager* missions = MissionManager::Instance();
    const Mission* offered = missions ? missions->NextDiscountedOrNewMission() : nullptr;
    bool isDiscounted = offered && offered->IsDiscounted();
    worldMapDiscountedTransition->SetVisible(isDiscounted);
    worldMapNewTransition->SetVisible(offered && !isDiscounted);
    if (const Transform* world = WorldOnTable(offered))
        labelPanel->GetTransform().SetPosition(world->Position() + labelOffset);
}

void GUIWorldHub::RefreshPhotos()
{
    Ref<ScreenshotManager> manager = ScreenshotManager::Instance();
    if (!manager)
        return;
    const auto& all = manager->Screenshots();
    for (size_t i = 0; i < photos.size(); i++) {
        int id = i < all.size() ? all[all.size() - 1 - i].screenshotId : 0;
        int shown = std::exchange(m_photoIds[i], id);
        Material& frame = photos[i].picture->OwnMaterial();
        if (shown != id && shown != 0)
            manager->UnloadThumbnailImage(frame, shown);
        if (shown != id && id != 0)
            manager->LoadThumbnailImage(frame, id);
    }
}

const Transform* GUIWorldHub::WorldOnTable(const Mission* mission) const
{
    return mission ? mapMarker->Parent()->Find(mission->mapCameraNode) : nullptr;
}

void GUIWorldHub::UpdateMarker() const
{
    const Transform* world = WorldOnTable(Mission::Instance());
    mapMarker->GetObject().SetActive(world);
    if (world)
        mapMarker->SetPosition(world->Position());
}

void GUIWorldHub::UpdateLabels()
{
    Object& labels = labelPanel->GetObject();
    if (std::exchange(m_shouldKeepLabelsVisible, false)) {
        if (!labels.IsActive()) {
            Log::Info("Enabling world hub labels");
            labels.SetActive(true);
            m_labelFadeTimer = 0;
        }
        m_labelFadeTimer = std::min(m_labelFadeTimer + Time::Delta(), labelFadeInDuration + labelFadeOutDelay);
        labelPanel->SetAlpha(EaseRatio(Ease::CubicInOut, m_labelFadeTimer, labelFadeInDuration));
    } else if (m_labelFadeTimer > 0) {
        m_labelFadeTimer -= Time::Delta();
        labelPanel->SetAlpha(EaseRatio(Ease::CubicInOut, m_labelFadeTimer, labelFadeOutDuration));
        if (m_labelFadeTimer <= 0) {
            Log::Info("Disabling world hub labels");
            labels.SetActive(false);
        }
    }
}

} // namespace vantrel
