// Pieces of the slope, and the rules by which they follow each other.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "engine/system/Maths.h"
#include "engine/system/Range.h"

namespace vantrel {

// One concrete piece of ground. Its length, height and line come from the GroundLines of its mesh.
struct TerrainChunkVariant {
    RECORD(TerrainChunkVariant)

    struct Segment {
        Vec3 position;
        Vec3 normal;
    };

    // What is seen and ridden on.
    Needed<Object> mesh;
    // How often it comes before all others had their turn.
    int spawnOccurances = 1;

    float length = 0;
    // The end lies so much higher than the start.
    float heightDelta = 0;
    float segmentWidth = 0;
    std::vector<Segment> segments;
    Bounds localBounds;

    void Bake();
};

class TerrainChunk : public Component {
    COMPONENT(TerrainChunk, Component)
public:
    struct SpawnSettings {
        RECORD(SpawnSettings)
        std::string chunkCategory = "undefined";
        std::vector<std::string> challengeFlags;
        int occurances = 1;
        float requiredDistance = 0;
        bool checkElevation = false;
        float minElevation = 0;
        float maxElevation = 0;
        // The greater one is never drawn.
        int minRepeatCount = 0;
        int maxRepeatCount = 0;
        bool preventSpawning = false;
        float startSpawnAvoidanceRadius = 0;
        float endSpawnAvoidanceRadius = 0;
        std::vector<Ref<TerrainChunk>> nextChunks;
    };

    SpawnSettings spawnSettings;
    std::vector<TerrainChunkVariant> variants;

    // Each has its turn before the first comes again.
    TerrainChunkVariant* GetVariant();
    bool CheckCriteria(int distance, float elevation) const;
    bool CheckIfDistanceIsIgnored() const;
    // With all that can follow; those in the list are done already.
    void Reset(std::vector<TerrainChunk*>& resetList);
    std::string FindFault() const override;

private:
    void InitialiseVariantJukebox();

    std::vector<TerrainChunkVariant*> m_variantQueue;
    size_t m_variantQueueIndex = 0;
};

class TerrainChunkSet : public Component {
    COMPONENT(TerrainChunkSet, Component)
public:
    bool forceStartingHeight = false;
    float startingHeight = 0;
    bool checkDistance = false;
    FloatRange endDistanceRange{1000, 1000};
    bool checkHeight = false;
    FloatRange endHeightRange{-1000, -1000};
    Needed<TerrainChunk> initialChunk;
    Ref<TerrainChunk> outroChunk;
    std::vector<Ref<TerrainChunk>> chunks;
    std::vector<Ref<TerrainChunkSet>> nextChunkSets;
    float averageGradient = -0.27f;

    void Reset();
    // False when the set has come to its end.
    bool MoveToNextChunk(TerrainChunk*& chunk, TerrainChunkVariant*& variant, Vec3& startPos);
    void ShuffleChunkQueue();
    void OnOriginChanged(Vec3 offset);
    Vec3 NextChunkStartPos() const { return m_nextChunkStartPos; }

private:
    bool SelectNextChunk();
    bool ContinueChain();
    bool HasReachedEnd() const;
    bool SelectNextChunkFromQueue(int posX);
    void StartChunkChain(TerrainChunk& chunk);
    void ContinueChunkChain(TerrainChunk& chunk);

    Vec3 m_initialPos;
    Ref<TerrainChunk> m_chainStartChunk;
    Ref<TerrainChunk> m_currentChunk;
    int m_chainRepeatCount = 0;
    int m_currentChunkRepeatCount = 0;
    Vec3 m_currentChunkStartPos;
    Vec3 m_nextChunkStartPos;
    std::vector<TerrainChunk*> m_chunkQueue;
    float m_endDistance = 0;
    float m_endHeight = 0;
    bool m_hasFinishedInitialChunks = false;
    bool m_hasUsedOutroChunk = false;
};

} // namespace vantrel
