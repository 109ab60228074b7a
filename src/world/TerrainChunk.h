// Pieces of the slope, and the rules by which they follow each other.
#pragma once

#include "core/Common.h"
#include "engine/content/Unused.h"
#include "engine/object/Asset.h"
#include "engine/system/Maths.h"
#include "engine/system/Range.h"

namespace vantrel {

struct TerrainChunkSegment {
    Vec3 position;
    Vec3 normal;
};

// Ground above or below the way that leads through: an upper way, an island in the air.
struct TerrainChunkLayer {
    // From the start of the piece. The segments are measured from here.
    float leftInset = 0;
    std::vector<TerrainChunkSegment> upperSegments;
};

// One concrete piece of ground. Content sets the first two fields; Bake finds out the others from the GroundLines of
// the mesh.
struct TerrainChunkVariant {
    RECORD(TerrainChunkVariant)
    // What is seen and ridden on.
    Needed<Object> mesh;
    // How often it comes in each round of all variants.
    int spawnOccurances = 1;

    float length = 0;
    // How much higher the end lies than the start.
    float heightDelta = 0;
    // 0 where the segments aren't all equally wide.
    float segmentWidth = 0;
    // The way from the start of the piece to its end. A gap is one long segment.
    std::vector<TerrainChunkSegment> segments;
    std::vector<TerrainChunkLayer> layers;
    Bounds localBounds;

    // Only the first call does anything.
    void Bake();

private:
    void JoinSegments(std::vector<TerrainChunkLayer> lines);
};

class TerrainChunk : public Component {
    COMPONENT(TerrainChunk, Component)
public:
    struct SpawnSettings {
        RECORD(SpawnSettings)
        std::string chunkCategory = "undefined";
        Unused<std::vector<std::string>> challengeFlags;
        int occurances = 1;
        // Metres of the run, as are the elevations.
        float requiredDistance = 0;
        bool checkElevation = false;
        float minElevation = 0;
        float maxElevation = 0;
        // How many come in a row, at least one. The greater number is drawn only if both are the same.
        int minRepeatCount = 0;
        int maxRepeatCount = 0;
        // Keeps things of the Game layer off the piece, and off what lies this near to its ends.
        bool preventSpawning = false;
        float startSpawnAvoidanceRadius = 0;
        float endSpawnAvoidanceRadius = 0;
        std::vector<Ref<TerrainChunk>> nextChunks;
    };

    SpawnSettings spawnSettings;
    std::vector<TerrainChunkVariant> variants;

    // Each has its turn before the first comes again.
    const TerrainChunkVariant* GetVariant();
    bool CheckCriteria(int distance, float elevation) const;
    bool CheckIfDistanceIsIgnored() const;
    // Begins anew with all that can follow it. Chunks may follow in a circle: those in the list are done already.
    void Reset(std::vector<TerrainChunk*>& resetList);
    std::string FindFault() const override;

private:
    void InitialiseVariantJukebox();

    std::vector<TerrainChunkVariant*> m_variantQueue;
    size_t m_variantQueueIndex = 0;
};

// A place counted from where the run began: shifts of the world don't change it.
struct RunPosition {
    double x = 0;
    double y = 0;
};

// A set is used as it was loaded, never copied: what is laid may refer to its chunks for ever. Only the state of the
// selection changes, and Reset begins it anew.
class TerrainChunkSet : public Component {
    COMPONENT(TerrainChunkSet, Component)
public:
    bool forceStartingHeight = false;
    float startingHeight = 0;
    bool checkDistance = false;
    FloatRange endDistanceRange{1000, 1000};
    bool checkHeight = false;
    FloatRange endHeightRange{-1000, -1000};
    Ref<TerrainChunk> initialChunk;
    Ref<TerrainChunk> outroChunk;
    std::vector<Ref<TerrainChunk>> chunks;
    std::vector<Ref<TerrainChunkSet>> nextChunkSets;

    void Reset(RunPosition startPos);
    // False when the set has come to its end.
    bool MoveToNextChunk(TerrainChunk*& chunk, const TerrainChunkVariant*& variant, RunPosition& startPos);
    void ShuffleChunkQueue();
    RunPosition NextChunkStartPos() const { return m_state.nextChunkStartPos; }
    // Rise for each unit of x, over all its pieces.
    float AverageGradient() const { return m_state.averageGradient; }

private:
    void ResetChunks();
    bool SelectNextChunk();
    bool ContinueChain();
    bool HasReachedEnd() const;
    bool SelectNextChunkFromQueue(int posX);
    void StartChunkChain(TerrainChunk& chunk);
    void ContinueChunkChain(TerrainChunk& chunk);

    struct State {
        float averageGradient = 0;
        RunPosition initialPos;
        // A chain is a chunk with whatever its `nextChunks` bring behind it, `chainRepeatCount` times in a row.
        Ref<TerrainChunk> chainStartChunk;
        Ref<TerrainChunk> currentChunk;
        int chainRepeatCount = 0;
        int currentChunkRepeatCount = 0;
        RunPosition currentChunkStartPos;
        RunPosition nextChunkStartPos;
        std::vector<TerrainChunk*> chunkQueue;
        float endDistance = 0;
        float endHeight = 0;
        bool hasFinishedInitialChunks = false;
        bool hasUsedOutroChunk = false;
    };
    State m_state;
};

} // namespace vantrel
