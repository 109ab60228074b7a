// What the player has chosen for a mission, and what has to be loaded for that.
#include "core/BundleManager.h"
#include "core/DataUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "missions/Boosters.h"
#include "missions/Equipment.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "player/Attachment.h"
#include "player/PlayerManager.h"
#include "presentation/audio/MusicLayer.h"
#include "presentation/camera/MainCamera.h"
#include "scoring/challenges/Challenge.h"
#include "world/SpawnParams.h"
#include "world/StartingMount.h"

namespace vantrel {

namespace {

template <class T>
int IndexOfName(const std::vector<Ref<T>>& list, const std::string& name)
{
    for (size_t i = 0; i < list.size(); i++)
        if (list[i] && list[i]->Name() == name)
            return int(i);
    return 0;
}

// Changes within it act together.
class ReferenceScope {
public:
    explicit ReferenceScope(const std::string& name) : m_manager(BundleManager::Instance()), m_name(name)
    {
        if (m_manager)
            m_manager->BeginReferenceScope(m_name);
    }
    ~ReferenceScope()
    {
        if (m_manager)
            m_manager->EndReferenceScope(m_name);
    }
    ReferenceScope(const ReferenceScope&) = delete;
    ReferenceScope& operator=(const ReferenceScope&) = delete;

private:
    Ref<BundleManager> m_manager;
    std::string m_name;
};

} // namespace

int Mission::GetSelectedStartingMountIndex() const
{
    int index = IndexOfName(startingMounts, Preferences::GetString(SelectedStartingMountKey()));
    // It was chosen on this device. The progress may be another one by now.
    const MissionStartingMount* mount =
        size_t(index) < startingMounts.size() ? startingMounts[size_t(index)].Get() : nullptr;
    return mount && mount->IsFinalised() ? index : 0;
}

void Mission::SelectStartingMount(int index)
{
    if (!startingMounts.empty())
        SelectStartingMount(*startingMounts[size_t(Clamp(index, 0, int(startingMounts.size()) - 1))]);
}

void Mission::SelectStartingMount(const MissionStartingMount& mount)
{
    Preferences::SetString(SelectedStartingMountKey(), mount.Name());
    if (IsCurrent())
        Instance()->LoadCurrentStartingMount();
}

void Mission::SelectNextStartingMount()
{
    int count = int(startingMounts.size());
    if (count < 2)
        return;
    int selected = GetSelectedStartingMountIndex();
    for (int step = 1; step <= count; step++)
        if (startingMounts[size_t((selected + step) % count)]->IsFinalised())
            return SelectStartingMount((selected + step) % count);
}

int Mission::UnlockedStartingMountCount() const
{
    return int(std::count_if(startingMounts.begin(), startingMounts.end(),
                             [](const auto& mount) { return mount && mount->IsFinalised(); }));
}

void Mission::LoadCurrentStartingMount()
{
    UnloadCurrentStartingMount();
    int index = GetSelectedStartingMountIndex();
    if (size_t(index) >= startingMounts.size())
        return;
    const AssetReference& reference = startingMounts[size_t(index)]->startingMountAssetRef;
    m_currentStartingMountIndex = index;
    m_currentStartingMount =
        AssetManager::LoadAssetAsync<StartingMount>(reference, [reference](GameObjectAsset<StartingMount>* asset) {
            if (!asset || !asset->IsLoaded())
                Log::Error("Could not load starting mount: ", reference.AssetGUID);
        });
}

void Mission::UnloadCurrentStartingMount()
{
    AssetManager::ReleaseAsset(std::exchange(m_currentStartingMount, nullptr));
    m_currentStartingMountIndex = -1;
    DespawnCompanion();
}

StartingMount* Mission::GetCurrentStartingMount() const
{
    return m_currentStartingMount ? m_currentStartingMount->Prefab.Get() : nullptr;
}

MissionStartingMount* Mission::GetCurrentStartingMountConfig() const
{
    size_t index = size_t(m_currentStartingMount ? m_currentStartingMountIndex : GetSelectedStartingMountIndex());
    return index < startingMounts.size() ? startingMounts[index].Get() : nullptr;
}

int Mission::GetSelectedMusicTrackIndex() const
{
    return IndexOfName(musicTracks, Preferences::GetString(SelectedMusicTrackKey()));
}

MusicTrack* Mission::GetSelectedMusicTrack() const
{
    size_t index = size_t(GetSelectedMusicTrackIndex());
    return index < musicTracks.size() ? musicTracks[index].Get() : nullptr;
}

void Mission::SelectMusicTrack(int index)
{
    if (index < 0 || size_t(index) >= musicTracks.size())
        return;
    Preferences::SetString(SelectedMusicTrackKey(), musicTracks[size_t(index)]->Name());
    if (!IsCurrent())
        return;
    ReferenceScope scope(Name());
    Instance()->LoadMusicTrackBundles();
}

void Mission::SelectNextMusicTrack()
{
    if (!musicTracks.empty())
        SelectMusicTrack((GetSelectedMusicTrackIndex() + 1) % int(musicTracks.size()));
}

void Mission::SelectPreviousMusicTrack()
{
    int count = int(musicTracks.size());
    if (count > 0)
        SelectMusicTrack((GetSelectedMusicTrackIndex() + count - 1) % count);
}

void Mission::LoadMusicTrackBundles()
{
    UnloadMusicTrackBundles();
    Ref<MusicTrack> track = GetSelectedMusicTrack();
    if (!track || !BundleManager::Instance())
        return;
    m_musicTrackBundles = track->bundles;
    BundleManager::Instance()->AddReference(m_musicTrackBundles, Name());
    m_isLoadingMusicTrack = true;
}

void Mission::UnloadMusicTrackBundles()
{
    if (BundleManager::Instance())
        BundleManager::Instance()->RemoveReference(m_musicTrackBundles, Name());
    m_musicTrackBundles.clear();
    m_isLoadingMusicTrack = false;
}

void Mission::OnFrame()
{
    m_stateMachine.UpdateState();
    PauseWithoutPlayer();
    if (m_isLoadingMusicTrack && BundleManager::Instance() &&
        BundleManager::Instance()->IsLoaded(m_musicTrackBundles)) {
        m_isLoadingMusicTrack = false;
        MusicTrackLoaded.Raise();
    }
}

void Mission::LoadAssets()
{
    ReferenceScope scope(Name());
    Super::LoadAssets();
    Log::Info("loading assets for ", TransformUtils::GetPath(GetTransform()));
    if (!m_boosterBundles.empty())
        Log::Error("Assets weren't unloaded before calling load again");
    for (const Ref<Item_Booster>& booster : startingBoosters)
        ListUtils::AddRangeUnique(m_boosterBundles, booster->bundles);
    for (const Ref<Item_Booster>& booster : secondChanceBoosters)
        ListUtils::AddRangeUnique(m_boosterBundles, booster->bundles);
    if (BundleManager::Instance())
        BundleManager::Instance()->AddReference(m_boosterBundles, Name());
    LoadMusicTrackBundles();
}

void Mission::UnloadAssets()
{
    ReferenceScope scope(Name());
    Super::UnloadAssets();
    if (BundleManager::Instance())
        BundleManager::Instance()->RemoveReference(m_boosterBundles, Name());
    m_boosterBundles.clear();
    UnloadMusicTrackBundles();
}

bool Mission::MirrorMode() const { return Preferences::GetInt(Name() + "_mirror") == 1; }

void Mission::SetMirrorMode(bool isMirrored)
{
    Preferences::SetInt(Name() + "_mirror", isMirrored ? 1 : 0);
    if (IsCurrent())
        ApplyMirrorMode();
}

void Mission::ApplyMirrorMode() const
{
    if (Ref<MainCamera> camera = MainCamera::Instance())
        camera->SnapFlipHorizontal(MirrorMode());
}

ItemSet* Mission::GetCurrentEquipmentSet()
{
    return ItemManager::Instance() ? ItemManager::Instance()->GetItemSet("equipment") : nullptr;
}

Item_Equipment* Mission::GetCurrentEquipment()
{
    ItemSet* set = GetCurrentEquipmentSet();
    Item* item = set ? set->EquippedItem() : nullptr;
    return item ? item->As<Item_Equipment>() : nullptr;
}

void Mission::OnItemEquipped(Item* item)
{
    if (item && item->As<Item_Equipment>())
        LoadDefaultPlayerReference();
}

// Somebody always rides: where nothing is equipped, the one who comes with the default equipment.
void Mission::LoadDefaultPlayerReference()
{
    const Item_Equipment* equipment = GetCurrentEquipment();
    if (!equipment || !equipment->playerAssetRef.IsValid()) {
        ItemSet* set = GetCurrentEquipmentSet();
        Item* item = set ? set->DefaultItem() : nullptr;
        equipment = item ? item->As<Item_Equipment>() : nullptr;
    }
    if (equipment && equipment->playerAssetRef.IsValid())
        LoadPlayerReference(equipment->playerAssetRef);
}

void Mission::LoadPlayerReference(const AssetReference& reference)
{
    if (m_defaultPlayerReference && !m_defaultPlayerReference->IsNotReferencing(reference))
        return;
    UnloadDefaultPlayerReference();
    m_isLoadingPlayerReference = true;
    m_defaultPlayerReference = AssetManager::LoadAssetAsync<PlayerReference>(
        reference, PlayerAsset::LoadedCallback(this, &Mission::OnPlayerReferenceLoaded));
}

void Mission::OnPlayerReferenceLoaded(PlayerAsset* asset)
{
    m_isLoadingPlayerReference = false;
    if (!asset || !asset->IsLoaded())
        Log::Error("Could not load player reference: ", asset ? asset->AssetGUID() : "");
}

void Mission::UnloadDefaultPlayerReference()
{
    AssetManager::ReleaseAsset(std::exchange(m_defaultPlayerReference, nullptr),
                               PlayerAsset::LoadedCallback(this, &Mission::OnPlayerReferenceLoaded));
    m_isLoadingPlayerReference = false;
}

PlayerReference* Mission::GetPlayerReference() const
{
    PlayerReference* equipped = m_defaultPlayerReference ? m_defaultPlayerReference->Prefab.Get() : nullptr;
    return equipped ? equipped : playerReference.Get();
}

Player* Mission::GetDefaultPlayerPrefab() const
{
    PlayerReference* reference = GetPlayerReference();
    if (!reference || !reference->playerPrefab) {
        Log::Error("No default player template: ", Name());
        return nullptr;
    }
    return reference->playerPrefab;
}

Attachment* Mission::GetPlayerAttachment() const
{
    PlayerReference* reference = GetPlayerReference();
    if (!reference || !reference->playerPrefab) {
        Log::Error("No player attachment");
        return nullptr;
    }
    return reference->playerAttachment;
}

} // namespace vantrel
