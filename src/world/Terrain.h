// The endless slope: the next piece is laid before it comes into view, and the oldest is taken away behind. It draws
// from a stream of chance of its own, so that a run's slope depends on nothing else.
#pragma once

#include "core/Singleton.h"
#include "engine/system/Random.h"
#include "player/Modifier.h"
#include "world/TerrainChunk.h"

namespace vantrel {

// Makes some kinds of chunks rarer or more frequent.
class Modifier_TerrainChunk : public Modifier {
    COMPONENT(Modifier_TerrainChunk, Modifier)
public:
    std::vector<std::string> chunkCategories;
    float occurancesMultiplier = 1;
    bool ignoreRequiredDistance = false;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};

class Terrain : public Singleton<Terrain> {
    COMPONENT(Terrain, Singleton<Terrain>)
public:
    float spawnAheadDistance = 400;

    struct ChunkInfo {
        Ref<TerrainChunk> chunk;
        const TerrainChunkVariant* variant = nullptr;
        // Where it starts.
        Vec3 position;
        Bounds bounds;
        Ref<Object> mesh;
    };

    void Reset();
    void AddModifier(Modifier_TerrainChunk& modifier);
    void RemoveModifier(Modifier_TerrainChunk& modifier);
    int ModifyOccurances(const std::string& chunkCategory, int count) const;
    bool IgnoresDistance(const std::string& chunkCategory) const;

    const std::vector<ChunkInfo>& Chunks() const { return m_chunkInfoList; }
    // All of these know only the pieces that are laid.
    bool IsPositionInBounds(float posX) const;
    float GetMaxBoundsX() const { return m_chunkInfoList.empty() ? 0 : m_chunkInfoList.back().bounds.max.x; }
    // Beyond them the slope goes on as steep as it is on the whole.
    float GetExtrapolatedHeight(float posX) const;
    // On the straight line from the start of the first piece to that of the last one.
    float GetSmoothedHeight(float posX) const;
    // How much lower than the way the ground is this far behind it.
    float SinksBy(float posX, float depth) const;
    std::string GetChunkCategory(float posX) const;
    bool ContainsAnyChunkCategories(float posX, float distanceX, const std::vector<std::string>& chunkCategories) const;
    // The first place from there on with this much room on pieces of other categories. Where there is none yet,
    // foundTerrain is false and the answer is the end of the slope.
    float GetNextPosWithoutChunkCategories(float posX, float distanceX, const std::vector<std::string>& chunkCategories,
                                           bool& foundTerrain) const;

    enum class LineInterceptionFlags { None = 0, CalculateNormal = 1 };
    // The highest surface there, by the lines of the pieces: no collider is asked.
    bool FindLineInterceptionAtPosX(float posX, LineInterceptionFlags flags, Vec3& interceptPos,
                                    Vec3& interceptNormal) const;
    // The same, but of upper ways only those that don't lie above `pos`.
    bool FindLineInterceptionAtPos(Vec3 pos, LineInterceptionFlags flags, Vec3& interceptPos,
                                   Vec3& interceptNormal) const;

    // How high a river of this depth stands in the channel of the ground. False where there is no channel, and so far
    // no piece of slope has one.
    virtual bool GetMinWaterHeight(float posX, float desiredDepth, float& height, Vec3& normal, float& depth) const;
    // How much of a way from `start` lies below the surface of the water.
    float CalculateWaterDepth(Vec3 start, Vec3 direction, float distance) const;

protected:
    void OnCreated() override;
    void OnFixedStep() override;

private:
    void OnLocationLoaded();
    void OnLocationUnloaded();
    void OnLocationOriginChanged(Vec3 offset);
    void GenerateInitialChunks();
    void SpawnNextChunk();
    void ContinueWithNextSet();
    bool NeedsMore() const;
    Vec3 ToWorld(RunPosition position) const;
    void PreventSpawning(const ChunkInfo& info) const;
    bool FindChunkInterceptionAtPosX(float posX, float maxInterceptPosY, LineInterceptionFlags flags,
                                     float& interceptPosY, Vec3& interceptNormal) const;

    Ref<TerrainChunkSet> m_initialChunkSet;
    Ref<TerrainChunkSet> m_currentChunkSet;
    Random::State m_randomState;
    int m_worldLeftWidth = 0;
    int m_worldRightWidth = 0;
    std::vector<ChunkInfo> m_chunkInfoList;
    std::vector<Ref<Modifier_TerrainChunk>> m_modifiers;
    bool m_forceChunkSetShuffle = false;
};

} // namespace vantrel
