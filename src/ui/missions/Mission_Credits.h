// Those who made the game, on boards along a slope that can be ridden.
#pragma once

#include "missions/Mission.h"
#include "missions/RunView.h"

namespace vantrel {

class Mission_Credits : public Mission {
    COMPONENT(Mission_Credits, Mission)
public:
    struct Entry {
        RECORD(Entry)
        Ref<Object> prefab;
        // Metres from the one before.
        int offset = 0;
        // Metres. The board hangs above the middle of two heights: that of the ground below it, and that this far
        // beyond.
        int radius = 20;
    };
    std::vector<Entry> entries;
    // Metres beyond the edges of what is seen.
    int spawnDistance = 100;
    int cullDistance = 100;
    // Where the boards hang, above the ground and towards the viewer.
    float heightOffset = 20;
    float depthOffset = -10;

    bool IsMultiplayer() const override { return false; }
    bool EnablePowerups() const override { return false; }
    bool ShowDistanceSigns() const override { return false; }
    bool ShowBestDistanceSign() const override { return false; }
    virtual bool AllowStuntPoints() const { return false; }

protected:
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    void OnUpdateMission() override;
    void OnPauseMission() override { RunView::Get().Pause(); }
    void OnResumeMission() override { RunView::Get().Resume(); }
    void OnGameLoaded() override { InvokeSpawnPlayer(); }
    void OnPlayerSpawned() override { RunView::Get().Ride(); }
    void OnPlayerKilled() override { Finish(); }

private:
    void CullEntries();
    void SpawnNextEntry();
    void OnOriginChanged(Vec3 offset);

    size_t m_nextEntryIndex = 0;
    // In the world.
    int m_nextSpawnPos = 0;
    std::vector<Ref<Object>> m_entryInstances;
};

} // namespace vantrel
