#include "world/TerrainChunk.h"

#include "core/DataUtils.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "world/GroundLine.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(TerrainChunkVariant, mesh, spawnOccurances)
FIELDS(TerrainChunk::SpawnSettings, chunkCategory, challengeFlags, occurances, requiredDistance, checkElevation,
       minElevation, maxElevation, minRepeatCount, maxRepeatCount, preventSpawning, startSpawnAvoidanceRadius,
       endSpawnAvoidanceRadius, nextChunks)
FIELDS(TerrainChunk, spawnSettings, variants)
FIELDS(TerrainChunkSet, forceStartingHeight, startingHeight, checkDistance, endDistanceRange, checkHeight,
       endHeightRange, initialChunk, outroChunk, chunks, nextChunkSets)

// Ends of lines that meet may differ by what rounding leaves.
static constexpr float JoinTolerance = 0.01f;

static TerrainChunkLayer MakeLayer(const std::vector<Vec2>& points, Vec3 start)
{
    TerrainChunkLayer layer{start.x + points.front().x, {}};
    start.x -= layer.leftInset;
    for (size_t i = 0; i < points.size(); i++) {
        Vec2 along = points[std::min(i + 1, points.size() - 1)] - points[i > 0 ? i - 1 : 0];
        layer.upperSegments.push_back({start + Vec3(points[i]), Vec3{-along.y, along.x, 0}.Normalized()});
    }
    return layer;
}

static float EndOf(const TerrainChunkLayer& line) { return line.leftInset + line.upperSegments.back().position.x; }

void TerrainChunkVariant::Bake()
{
    if (!segments.empty() || !mesh)
        return;
    localBounds = Bounds::Nothing();
    std::vector<TerrainChunkLayer> lines;
    bool isEven = true;
    for (const GroundLine* line : mesh->GetComponentsInChildren<GroundLine>(true)) {
        Vec3 start = line->GetTransform().WorldPosition() - mesh->WorldPosition();
        const std::vector<Vec2>& points = line->Points();
        for (Vec2 point : points)
            localBounds.Add(start + Vec3(point));
        // A roof is nothing to stand on.
        if (line->side != GroundLine::Side::Below)
            continue;
        float width = points[1].x - points[0].x;
        isEven = isEven && (lines.empty() || std::abs(width - segmentWidth) < JoinTolerance / 10);
        segmentWidth = width;
        lines.push_back(MakeLayer(points, start));
    }
    if (lines.empty())
        return;
    size_t count = lines.size();
    JoinSegments(std::move(lines));
    if (!isEven || layers.size() + 1 < count)
        segmentWidth = 0;
    length = segments.back().position.x;
    heightDelta = segments.back().position.y;
}

// From the first line to the next that begins behind its end, and so on to the end of the piece. What is left lies
// above or below that way.
void TerrainChunkVariant::JoinSegments(std::vector<TerrainChunkLayer> lines)
{
    float farthest = 0;
    for (const TerrainChunkLayer& line : lines)
        farthest = std::max(farthest, EndOf(line));
    float end = -Infinity;
    while (end < farthest - JoinTolerance) {
        auto next = lines.end();
        for (auto line = lines.begin(); line != lines.end(); ++line)
            if (line->leftInset >= end - JoinTolerance && (next == lines.end() || line->leftInset < next->leftInset))
                next = line;
        // Where no line begins behind the end, the way goes on along one that already runs above or below it.
        if (next == lines.end())
            next = std::max_element(lines.begin(), lines.end(), [](auto& a, auto& b) { return EndOf(a) < EndOf(b); });
        for (TerrainChunkSegment segment : next->upperSegments) {
            segment.position.x += next->leftInset;
            if (segment.position.x > end + JoinTolerance)
                segments.push_back(segment);
        }
        end = segments.back().position.x;
        lines.erase(next);
    }
    layers = std::move(lines);
}

std::string TerrainChunk::FindFault() const
{
    if (variants.empty())
        return "variants: a piece needs at least one";
    for (const TerrainChunkVariant& variant : variants) {
        if (!variant.mesh)
            continue;
        const GroundLine* line = variant.mesh->GetComponentInChildren<GroundLine>(true);
        if (!line)
            return Concat("variants: ", variant.mesh->Name(), " has no GroundLine to ride on");
        // Without the `from:` of its region it has no material either, and nobody sees it.
        if (line->GetObject().Layer() == 0)
            return Concat("variants: ", variant.mesh->Name(), " has no layer; it needs a `from:` like those beside it");
    }
    return {};
}

void TerrainChunk::InitialiseVariantJukebox()
{
    m_variantQueue.clear();
    m_variantQueueIndex = 0;
    for (TerrainChunkVariant& variant : variants)
        m_variantQueue.insert(m_variantQueue.end(), size_t(std::max(variant.spawnOccurances, 0)), &variant);
    ListUtils::Shuffle(m_variantQueue);
}

const TerrainChunkVariant* TerrainChunk::GetVariant()
{
    if (m_variantQueue.empty())
        InitialiseVariantJukebox();
    if (m_variantQueueIndex >= m_variantQueue.size()) {
        m_variantQueueIndex = 0;
        ListUtils::Shuffle(m_variantQueue);
    }
    if (m_variantQueue.empty()) {
        Log::Error("Index out of bounds; ", Name(), ", ", m_variantQueue.size());
        return nullptr;
    }
    TerrainChunkVariant* variant = m_variantQueue[m_variantQueueIndex++];
    variant->Bake();
    return variant;
}

bool TerrainChunk::CheckIfDistanceIsIgnored() const
{
    return Terrain::Instance() && Terrain::Instance()->IgnoresDistance(spawnSettings.chunkCategory);
}

bool TerrainChunk::CheckCriteria(int distance, float elevation) const
{
    const SpawnSettings& settings = spawnSettings;
    if (settings.requiredDistance > float(distance) && !CheckIfDistanceIsIgnored())
        return false;
    return !settings.checkElevation || (settings.minElevation <= elevation && elevation <= settings.maxElevation);
}

void TerrainChunk::Reset(std::vector<TerrainChunk*>& resetList)
{
    if (Contains(resetList, this))
        return;
    InitialiseVariantJukebox();
    resetList.push_back(this);
    for (const Ref<TerrainChunk>& next : spawnSettings.nextChunks) {
        if (next)
            next->Reset(resetList);
        else
            Log::Error("Null chunk in list: ", Name());
    }
}

void TerrainChunkSet::Reset(RunPosition startPos)
{
    m_state = {};
    m_state.nextChunkStartPos = startPos;
    if (checkDistance)
        m_state.endDistance = endDistanceRange.GetRandomValue();
    if (checkHeight)
        m_state.endHeight = endHeightRange.GetRandomValue();
    ResetChunks();
    ShuffleChunkQueue();
}

void TerrainChunkSet::ResetChunks()
{
    std::vector<TerrainChunk*> resetList;
    if (initialChunk)
        initialChunk->Reset(resetList);
    for (const Ref<TerrainChunk>& chunk : chunks)
        if (chunk)
            chunk->Reset(resetList);
    if (outroChunk)
        outroChunk->Reset(resetList);
    float length = 0, height = 0;
    for (TerrainChunk* chunk : resetList)
        for (TerrainChunkVariant& variant : chunk->variants) {
            variant.Bake();
            length += variant.length;
            height += variant.heightDelta;
        }
    m_state.averageGradient = length > 0 ? height / length : 0;
}

void TerrainChunkSet::ShuffleChunkQueue()
{
    m_state.chunkQueue.clear();
    for (const Ref<TerrainChunk>& chunk : chunks) {
        if (!chunk)
            continue;
        int count = chunk->spawnSettings.occurances;
        if (Terrain::Instance())
            count = Terrain::Instance()->ModifyOccurances(chunk->spawnSettings.chunkCategory, count);
        m_state.chunkQueue.insert(m_state.chunkQueue.end(), size_t(std::max(count, 0)), chunk);
    }
    ListUtils::Shuffle(m_state.chunkQueue);
}

void TerrainChunkSet::StartChunkChain(TerrainChunk& chunk)
{
    if (m_state.chainStartChunk.Get() != &chunk)
        m_state.chainRepeatCount =
            Random::Range(chunk.spawnSettings.minRepeatCount, chunk.spawnSettings.maxRepeatCount);
    m_state.chainStartChunk = &chunk;
    m_state.currentChunk = &chunk;
    m_state.currentChunkStartPos = m_state.nextChunkStartPos;
}

void TerrainChunkSet::ContinueChunkChain(TerrainChunk& chunk)
{
    if (m_state.currentChunk.Get() != &chunk)
        m_state.currentChunkRepeatCount =
            Random::Range(chunk.spawnSettings.minRepeatCount, chunk.spawnSettings.maxRepeatCount);
    m_state.currentChunk = &chunk;
    m_state.currentChunkStartPos = m_state.nextChunkStartPos;
}

// The current chunk once more, else one that follows it, else the whole chain again. False when the chain is over.
bool TerrainChunkSet::ContinueChain()
{
    if (m_state.currentChunk.Get() != m_state.chainStartChunk.Get() && --m_state.currentChunkRepeatCount > 0) {
        ContinueChunkChain(*m_state.currentChunk);
        return true;
    }
    if (TerrainChunk* chosen = Random::Pick(m_state.currentChunk->spawnSettings.nextChunks)) {
        ContinueChunkChain(*chosen);
        return true;
    }
    if (--m_state.chainRepeatCount > 0 && m_state.chainStartChunk) {
        StartChunkChain(*m_state.chainStartChunk);
        return true;
    }
    return false;
}

bool TerrainChunkSet::HasReachedEnd() const
{
    if (m_state.hasUsedOutroChunk)
        return true;
    if (!m_state.hasFinishedInitialChunks)
        return false;
    // To be past `endHeight` counts as well: this is asked only between two chains, and one may pass it in its middle.
    double totalHeight = std::nearbyint(m_state.nextChunkStartPos.y - m_state.initialPos.y);
    double endHeight = m_state.endHeight;
    bool isAtHeight = endHeight < 0 ? totalHeight <= endHeight : totalHeight >= endHeight;
    double totalDistance = std::nearbyint(m_state.nextChunkStartPos.x - m_state.initialPos.x);
    return (checkHeight && isAtHeight) || (checkDistance && m_state.endDistance <= totalDistance);
}

bool TerrainChunkSet::SelectNextChunk()
{
    if (!m_state.currentChunk) {
        m_state.initialPos = m_state.nextChunkStartPos;
        if (initialChunk) {
            StartChunkChain(*initialChunk);
            return true;
        }
    } else {
        if (ContinueChain())
            return true;
        if (HasReachedEnd()) {
            Log::Info("End condition reached for: ", Name(),
                      ", total dist: ", int(std::nearbyint(m_state.nextChunkStartPos.x - m_state.initialPos.x)), ", ",
                      m_state.hasUsedOutroChunk ? "True" : "False");
            if (m_state.hasUsedOutroChunk || !outroChunk)
                return false;
            m_state.hasUsedOutroChunk = true;
            StartChunkChain(*outroChunk);
            return true;
        }
    }
    m_state.hasFinishedInitialChunks = true;
    int posX = int(std::nearbyint(m_state.nextChunkStartPos.x));
    if (SelectNextChunkFromQueue(posX))
        return true;
    ShuffleChunkQueue();
    if (SelectNextChunkFromQueue(posX))
        return true;
    // Nothing else fits here: the chain that has just ended may come again.
    m_state.chainStartChunk = nullptr;
    ShuffleChunkQueue();
    return SelectNextChunkFromQueue(posX);
}

bool TerrainChunkSet::SelectNextChunkFromQueue(int posX)
{
    for (size_t tries = m_state.chunkQueue.size(); tries > 0; tries--) {
        TerrainChunk* chunk = m_state.chunkQueue.front();
        m_state.chunkQueue.erase(m_state.chunkQueue.begin());
        if (chunk != m_state.chainStartChunk.Get() && chunk->CheckCriteria(posX, float(m_state.nextChunkStartPos.y))) {
            StartChunkChain(*chunk);
            return true;
        }
        m_state.chunkQueue.push_back(chunk);
    }
    return false;
}

bool TerrainChunkSet::MoveToNextChunk(TerrainChunk*& chunk, const TerrainChunkVariant*& variant, RunPosition& startPos)
{
    if (!SelectNextChunk())
        return false;
    chunk = m_state.currentChunk;
    if (chunk->variants.empty())
        Log::Error("No variants for chunk: ", chunk->Name());
    variant = chunk->variants.empty() ? nullptr : chunk->GetVariant();
    if (!variant)
        return false;
    startPos = m_state.nextChunkStartPos;
    m_state.nextChunkStartPos.x += variant->length;
    m_state.nextChunkStartPos.y += variant->heightDelta;
    return true;
}

// Pieces that could never come, and ground that nobody could ride on.
static void CheckTerrain()
{
    for (const std::string& address : Content::Addresses("world/")) {
        // Only templates have addresses without an ending.
        bool isTemplate = address.find('.') == std::string::npos;
        auto* object = isTemplate ? ThingAs<Object>(Content::LoadThing(address)) : nullptr;
        if (!object)
            continue;
        auto complain = [&](const Component& component, const char* fault) {
            Content::Complain(Concat(address, ": ", component.GetObject().Path(), ": ", fault));
        };
        for (const TerrainChunkSet* set : object->GetComponentsInChildren<TerrainChunkSet>(true))
            if (std::none_of(set->chunks.begin(), set->chunks.end(),
                             [](auto& chunk) { return chunk && chunk->spawnSettings.occurances > 0; }) &&
                !set->initialChunk)
                complain(*set, "a set needs a first piece, or one with occurances above 0");
        for (TerrainChunk* chunk : object->GetComponentsInChildren<TerrainChunk>(true)) {
            if (std::none_of(chunk->variants.begin(), chunk->variants.end(),
                             [](auto& variant) { return variant.spawnOccurances > 0; }))
                complain(*chunk, "a piece needs variants, one of them with spawnOccurances above 0");
            for (TerrainChunkVariant& variant : chunk->variants) {
                variant.Bake();
                if (variant.length <= 0)
                    complain(*chunk, "each variant needs a mesh with a GroundLine that leads to the right");
            }
        }
    }
}
static const ContentCheck s_check{CheckTerrain};

} // namespace vantrel
