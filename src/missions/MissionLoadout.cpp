#include "missions/MissionLoadout.h"

#include "core/BundleManager.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "missions/Equipment.h"
#include "missions/ItemManager.h"
#include "missions/MissionObjectives.h"
#include "player/Attachment.h"
#include "player/PlayerManager.h"
#include "presentation/audio/MusicLayer.h"
#include "presentation/camera/MainCamera.h"
#include "scoring/challenges/Challenge.h"
#include "world/StartingMount.h"

namespace vantrel {

template <class T>
static int IndexOfName(const std::vector<Ref<T>>& list, const std::string& name)
{
    for (size_t i = 0; i < list.size(); i++)
        if (list[i] && list[i]->Name() == name)
            return int(i);
    return 0;
}

MissionLoadout::MissionLoadout(Component& mission, const StartingMounts& startingMounts, const MusicTracks& musicTracks,
                               const Ref<PlayerReference>& playerReference)
    : m_mission(mission),
      m_startingMounts(startingMounts),
      m_musicTracks(musicTracks),
      m_playerReference(playerReference)
{}

MissionLoadout::~MissionLoadout()
{
    if (*s_living == this)
        s_living = nullptr;
}

MissionLoadout* MissionLoadout::Living() const
{
    return *s_living && (*s_living)->m_mission.Name() == m_mission.Name() ? *s_living : nullptr;
}

void MissionLoadout::Load()
{
    s_living = this;
    ApplyMirrorMode();
    LoadDefaultPlayerReference();
    LoadCurrentStartingMount();
}

void MissionLoadout::Update()
{
    if (m_isLoadingMusicTrack && BundleManager::Instance() &&
        BundleManager::Instance()->IsLoaded(m_musicTrackBundles)) {
        m_isLoadingMusicTrack = false;
        MusicTrackLoaded.Raise();
    }
}

void MissionLoadout::Unload()
{
    UnloadDefaultPlayerReference();
    UnloadCurrentStartingMount();
}

int MissionLoadout::GetSelectedStartingMountIndex() const
{
    int index = IndexOfName(m_startingMounts, Preferences::GetString(SelectedStartingMountKey()));
    // The mount was chosen on this device, but the progress may have been exchanged, and lack it.
    const MissionStartingMount* mount =
        size_t(index) < m_startingMounts.size() ? m_startingMounts[size_t(index)].Get() : nullptr;
    return mount && mount->IsFinalised() ? index : 0;
}

void MissionLoadout::SelectStartingMount(int index)
{
    if (!m_startingMounts.empty())
        SelectStartingMount(*m_startingMounts[size_t(Clamp(index, 0, int(m_startingMounts.size()) - 1))]);
}

void MissionLoadout::SelectStartingMount(const MissionStartingMount& mount)
{
    Preferences::SetString(SelectedStartingMountKey(), mount.Name());
    if (MissionLoadout* living = Living())
        living->LoadCurrentStartingMount();
}

void MissionLoadout::SelectNextStartingMount()
{
    int count = int(m_startingMounts.size());
    if (count < 2)
        return;
    int selected = GetSelectedStartingMountIndex();
    for (int step = 1; step <= count; step++)
        if (m_startingMounts[size_t((selected + step) % count)]->IsFinalised())
            return SelectStartingMount((selected + step) % count);
}

int MissionLoadout::UnlockedStartingMountCount() const
{
    return int(std::count_if(m_startingMounts.begin(), m_startingMounts.end(),
                             [](const auto& mount) { return mount && mount->IsFinalised(); }));
}

void MissionLoadout::LoadCurrentStartingMount()
{
    UnloadCurrentStartingMount();
    int index = GetSelectedStartingMountIndex();
    if (size_t(index) >= m_startingMounts.size())
        return;
    const AssetReference& reference = m_startingMounts[size_t(index)]->startingMountAssetRef;
    m_currentStartingMountIndex = index;
    m_currentStartingMount =
        AssetManager::LoadAssetAsync<StartingMount>(reference, [reference](GameObjectAsset<StartingMount>* asset) {
            if (!asset || !asset->IsLoaded())
                Log::Error("Could not load starting mount: ", reference.AssetGUID);
        });
}

void MissionLoadout::UnloadCurrentStartingMount()
{
    AssetManager::ReleaseAsset(std::exchange(m_currentStartingMount, nullptr));
    m_currentStartingMountIndex = -1;
    DespawnCompanion();
}

StartingMount* MissionLoadout::GetCurrentStartingMount() const
{
    return m_currentStartingMount ? m_currentStartingMount->Prefab.Get() : nullptr;
}

MissionStartingMount* MissionLoadout::GetCurrentStartingMountConfig() const
{
    size_t index = size_t(m_currentStartingMount ? m_currentStartingMountIndex : GetSelectedStartingMountIndex());
    return index < m_startingMounts.size() ? m_startingMounts[index].Get() : nullptr;
}

Ref<Object> MissionLoadout::GetCompanionPrefab() const
{
    const StartingMount* mount = GetCurrentStartingMount();
    const PlayerReference* rider = mount && mount->useDefaultPlayerNPC ? GetPlayerReference() : nullptr;
    return mount && mount->npc ? mount->npc : rider ? rider->npcPrefab : Ref<Object>();
}

void MissionLoadout::SpawnCompanion(Vec3 place)
{
    // The companion stands beside the start, where the ground needn't be at 0.
    place.y += PhysicsManager::Instance()->GetGroundHeight(place.x).value_or(0);
    m_currentStartingMountNPC = Pool::Spawn(GetCompanionPrefab(), place, Quat());
}

void MissionLoadout::DespawnCompanion() { Pool::Despawn(std::exchange(m_currentStartingMountNPC, {})); }

int MissionLoadout::GetSelectedMusicTrackIndex() const
{
    return IndexOfName(m_musicTracks, Preferences::GetString(SelectedMusicTrackKey()));
}

MusicTrack* MissionLoadout::GetSelectedMusicTrack() const
{
    size_t index = size_t(GetSelectedMusicTrackIndex());
    return index < m_musicTracks.size() ? m_musicTracks[index].Get() : nullptr;
}

void MissionLoadout::SelectMusicTrack(int index)
{
    if (index < 0 || size_t(index) >= m_musicTracks.size())
        return;
    Preferences::SetString(SelectedMusicTrackKey(), m_musicTracks[size_t(index)]->Name());
    if (MissionLoadout* living = Living()) {
        ReferenceScope scope(m_mission.Name());
        living->LoadMusicTrackBundles();
    }
}

void MissionLoadout::SelectNextMusicTrack()
{
    if (!m_musicTracks.empty())
        SelectMusicTrack((GetSelectedMusicTrackIndex() + 1) % int(m_musicTracks.size()));
}

void MissionLoadout::SelectPreviousMusicTrack()
{
    int count = int(m_musicTracks.size());
    if (count > 0)
        SelectMusicTrack((GetSelectedMusicTrackIndex() + count - 1) % count);
}

void MissionLoadout::LoadMusicTrackBundles()
{
    UnloadMusicTrackBundles();
    Ref<MusicTrack> track = GetSelectedMusicTrack();
    if (!track || !BundleManager::Instance())
        return;
    m_musicTrackBundles = track->bundles;
    BundleManager::Instance()->AddReference(m_musicTrackBundles, m_mission.Name());
    m_isLoadingMusicTrack = true;
}

void MissionLoadout::UnloadMusicTrackBundles()
{
    if (BundleManager::Instance())
        BundleManager::Instance()->RemoveReference(m_musicTrackBundles, m_mission.Name());
    m_musicTrackBundles.clear();
    m_isLoadingMusicTrack = false;
}

bool MissionLoadout::MirrorMode() const { return Preferences::GetInt(m_mission.Name() + "_mirror") == 1; }

void MissionLoadout::SetMirrorMode(bool isMirrored)
{
    Preferences::SetInt(m_mission.Name() + "_mirror", isMirrored ? 1 : 0);
    if (Living())
        ApplyMirrorMode();
}

void MissionLoadout::ApplyMirrorMode() const
{
    if (Ref<MainCamera> camera = MainCamera::Instance())
        camera->SnapFlipHorizontal(MirrorMode());
}

ItemSet* MissionLoadout::GetCurrentEquipmentSet()
{
    return ItemManager::Instance() ? ItemManager::Instance()->GetItemSet("equipment") : nullptr;
}

Item_Equipment* MissionLoadout::GetCurrentEquipment()
{
    ItemSet* set = GetCurrentEquipmentSet();
    Item* item = set ? set->EquippedItem() : nullptr;
    return item ? item->As<Item_Equipment>() : nullptr;
}

void MissionLoadout::OnItemEquipped(Item* item)
{
    if (item && item->As<Item_Equipment>())
        LoadDefaultPlayerReference();
}

// There always has to be a hero: without equipment it is the one of the default equipment.
void MissionLoadout::LoadDefaultPlayerReference()
{
    const Item_Equipment* equipment = GetCurrentEquipment();
    if (!equipment || !equipment->playerAssetRef.IsValid()) {
        ItemSet* set = GetCurrentEquipmentSet();
        Item* item = set ? set->DefaultItem() : nullptr;
        equipment = item ? item->As<Item_Equipment>() : nullptr;
    }
    if (!equipment || !equipment->playerAssetRef.IsValid() ||
        (m_defaultPlayerReference && !m_defaultPlayerReference->IsNotReferencing(equipment->playerAssetRef)))
        return;
    UnloadDefaultPlayerReference();
    m_isLoadingPlayerReference = true;
    m_defaultPlayerReference =
        AssetManager::LoadAssetAsync<PlayerReference>(equipment->playerAssetRef, PlayerReferenceLoaded());
}

void MissionLoadout::UnloadDefaultPlayerReference()
{
    AssetManager::ReleaseAsset(std::exchange(m_defaultPlayerReference, nullptr), PlayerReferenceLoaded());
    m_isLoadingPlayerReference = false;
}

// Equal each time, so that releasing the asset finds the callback of the load.
Delegate<void(MissionLoadout::PlayerAsset*)> MissionLoadout::PlayerReferenceLoaded()
{
    return {&m_mission, [this](PlayerAsset* asset) {
                m_isLoadingPlayerReference = false;
                if (!asset || !asset->IsLoaded())
                    Log::Error("Could not load player reference: ", asset ? asset->AssetGUID() : "");
            }};
}

const PlayerReference* MissionLoadout::GetPlayerReference() const
{
    const PlayerReference* equipped = m_defaultPlayerReference ? m_defaultPlayerReference->Prefab.Get() : nullptr;
    return equipped ? equipped : m_playerReference.Get();
}

Player* MissionLoadout::GetDefaultPlayerPrefab() const
{
    const PlayerReference* reference = GetPlayerReference();
    if (!reference || !reference->playerPrefab) {
        Log::Error("No default player template: ", m_mission.Name());
        return nullptr;
    }
    return reference->playerPrefab;
}

Attachment* MissionLoadout::GetPlayerAttachment() const
{
    const PlayerReference* reference = GetPlayerReference();
    if (!reference || !reference->playerPrefab) {
        Log::Error("No player attachment");
        return nullptr;
    }
    return reference->playerAttachment;
}

} // namespace vantrel
