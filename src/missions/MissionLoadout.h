// What the hero takes along on a mission: who he is, on what he begins, to which music, and in which direction the
// slope runs.
//
// What is chosen is kept on this device under the mission's name. Templates can be asked, too; only the living mission
// has what it needs loaded, and follows at once when something else is chosen on its template.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Attachment;
class Bundle;
class Item;
class Item_Equipment;
class ItemSet;
class MissionStartingMount;
class MusicTrack;
class Player;
class PlayerReference;
class StartingMount;
template <class T>
class GameObjectAsset;

class MissionLoadout {
public:
    using StartingMounts = std::vector<Ref<MissionStartingMount>>;
    using MusicTracks = std::vector<Ref<MusicTrack>>;

    // Refers to fields of its mission: what the player can choose from, and the hero where the equipment names none.
    MissionLoadout(Component& mission, const StartingMounts& startingMounts, const MusicTracks& musicTracks,
                   const Ref<PlayerReference>& playerReference);
    ~MissionLoadout();
    MissionLoadout(const MissionLoadout&) = delete;
    MissionLoadout& operator=(const MissionLoadout&) = delete;

    static inline StaticEvent<> MusicTrackLoaded;

    // Called by the mission as long as it lives. Music is loaded and released with the mission's bundles instead.
    void Load();
    void Update();
    void Unload();

    std::string SelectedStartingMountKey() const { return "starting_mount_" + m_mission.Name(); }
    int GetSelectedStartingMountIndex() const;
    void SelectStartingMount(int index);
    void SelectStartingMount(const MissionStartingMount& mount);
    // Passes over those that the player hasn't won.
    void SelectNextStartingMount();
    int UnlockedStartingMountCount() const;
    void LoadCurrentStartingMount();
    void UnloadCurrentStartingMount();
    // Null until it is loaded.
    StartingMount* GetCurrentStartingMount() const;
    MissionStartingMount* GetCurrentStartingMountConfig() const;
    // -1 for none.
    int CurrentStartingMountIndex() const { return m_currentStartingMountIndex; }
    // Who waits at the start with the mount until the hero comes. Null for nobody.
    Ref<Object> GetCompanionPrefab() const;
    void SpawnCompanion(Vec3 place);
    void DespawnCompanion();
    Ref<Object> CurrentStartingMountNPC() const { return m_currentStartingMountNPC; }

    std::string SelectedMusicTrackKey() const { return "music_track_" + m_mission.Name(); }
    int GetSelectedMusicTrackIndex() const;
    MusicTrack* GetSelectedMusicTrack() const;
    void SelectMusicTrack(int index);
    void SelectNextMusicTrack();
    void SelectPreviousMusicTrack();
    void LoadMusicTrackBundles();
    void UnloadMusicTrackBundles();

    // The slope runs from right to left.
    bool MirrorMode() const;
    void SetMirrorMode(bool isMirrored);
    void ApplyMirrorMode() const;

    // Null without an ItemManager.
    static ItemSet* GetCurrentEquipmentSet();
    static Item_Equipment* GetCurrentEquipment();
    void OnItemEquipped(Item* item);
    bool IsLoadingPlayerReference() const { return m_isLoadingPlayerReference; }
    Player* GetDefaultPlayerPrefab() const;
    // The hero as he sits on a mount.
    Attachment* GetPlayerAttachment() const;

private:
    using PlayerAsset = GameObjectAsset<PlayerReference>;

    // The loadout of the living mission if that was made from this one's template, else null.
    MissionLoadout* Living() const;
    void LoadDefaultPlayerReference();
    void UnloadDefaultPlayerReference();
    Delegate<void(PlayerAsset*)> PlayerReferenceLoaded();
    const PlayerReference* GetPlayerReference() const;

    static inline PerGame<MissionLoadout*> s_living;
    Component& m_mission;
    const StartingMounts& m_startingMounts;
    const MusicTracks& m_musicTracks;
    const Ref<PlayerReference>& m_playerReference;

    GameObjectAsset<StartingMount>* m_currentStartingMount = nullptr;
    int m_currentStartingMountIndex = -1;
    Ref<Object> m_currentStartingMountNPC;
    std::vector<Ref<Bundle>> m_musicTrackBundles;
    bool m_isLoadingMusicTrack = false;
    PlayerAsset* m_defaultPlayerReference = nullptr;
    bool m_isLoadingPlayerReference = false;
};

} // namespace vantrel
