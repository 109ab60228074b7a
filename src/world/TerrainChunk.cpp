#include "world/TerrainChunk.h"

#include "core/DataUtils.h"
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
       endHeightRange, initialChunk, outroChunk, chunks, nextChunkSets, averageGradient)

void TerrainChunkVariant::Bake()
{
    if (length > 0 || !mesh)
        return;
    localBounds = Bounds::Nothing();
    // Roofs and ground behind a gap are lines of their own.
    for (const GroundLine* line : mesh->GetComponentsInChildren<GroundLine>(true)) {
        Vec3 start = line->GetTransform().WorldPosition() - mesh->WorldPosition();
        const std::vector<Vec2>& points = line->Points();
        segmentWidth = points[1].x - points[0].x;
        for (size_t i = 0; i < points.size(); i++) {
            Vec3 position = start + Vec3(points[i]);
            localBounds.Add(position);
            if (line->side != GroundLine::Side::Below)
                continue;
            Vec2 along = points[std::min(i + 1, points.size() - 1)] - points[i > 0 ? i - 1 : 0];
            segments.push_back({position, Vec3{-along.y, along.x, 0}.Normalized()});
            if (position.x > length) {
                length = position.x;
                heightDelta = position.y;
            }
        }
    }
}

std::string TerrainChunk::FindFault() const
{
    if (variants.empty())
        return "variants: a piece needs at least one";
    for (const TerrainChunkVariant& variant : variants)
        if (variant.mesh && !variant.mesh->GetComponentInChildren<GroundLine>(true))
            return Concat("variants: ", variant.mesh->Name(), " has no GroundLine to ride on");
    return {};
}

void TerrainChunk::InitialiseVariantJukebox()
{
    m_variantQueue.clear();
    for (TerrainChunkVariant& variant : variants)
        m_variantQueue.insert(m_variantQueue.end(), size_t(std::max(variant.spawnOccurances, 0)), &variant);
    ListUtils::Shuffle(m_variantQueue);
}

TerrainChunkVariant* TerrainChunk::GetVariant()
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

void TerrainChunkSet::Reset()
{
    m_chainStartChunk = nullptr;
    m_currentChunk = nullptr;
    m_chainRepeatCount = 0;
    m_currentChunkRepeatCount = 0;
    m_nextChunkStartPos = GetTransform().WorldPosition();
    m_hasFinishedInitialChunks = false;
    m_hasUsedOutroChunk = false;
    if (checkDistance)
        m_endDistance = endDistanceRange.GetRandomValue();
    if (checkHeight)
        m_endHeight = endHeightRange.GetRandomValue();
    std::vector<TerrainChunk*> resetList;
    if (initialChunk)
        initialChunk->Reset(resetList);
    for (const Ref<TerrainChunk>& chunk : chunks)
        if (chunk)
            chunk->Reset(resetList);
    if (outroChunk)
        outroChunk->Reset(resetList);
    ShuffleChunkQueue();
}

void TerrainChunkSet::ShuffleChunkQueue()
{
    m_chunkQueue.clear();
    for (const Ref<TerrainChunk>& chunk : chunks) {
        if (!chunk)
            continue;
        int count = chunk->spawnSettings.occurances;
        if (Terrain::Instance())
            count = Terrain::Instance()->ModifyOccurances(chunk->spawnSettings.chunkCategory, count);
        m_chunkQueue.insert(m_chunkQueue.end(), size_t(std::max(count, 0)), chunk);
    }
    ListUtils::Shuffle(m_chunkQueue);
}

void TerrainChunkSet::OnOriginChanged(Vec3 offset)
{
    for (Vec3* position : {&m_initialPos, &m_currentChunkStartPos, &m_nextChunkStartPos})
        *position += offset;
}

void TerrainChunkSet::StartChunkChain(TerrainChunk& chunk)
{
    if (m_chainStartChunk.Get() != &chunk)
        m_chainRepeatCount = Random::Range(chunk.spawnSettings.minRepeatCount, chunk.spawnSettings.maxRepeatCount);
    m_chainStartChunk = &chunk;
    m_currentChunk = &chunk;
    m_currentChunkStartPos = m_nextChunkStartPos;
}

void TerrainChunkSet::ContinueChunkChain(TerrainChunk& chunk)
{
    if (m_currentChunk.Get() != &chunk)
        m_currentChunkRepeatCount =
            Random::Range(chunk.spawnSettings.minRepeatCount, chunk.spawnSettings.maxRepeatCount);
    m_currentChunk = &chunk;
    m_currentChunkStartPos = m_nextChunkStartPos;
}

// Repetitions and followers of the current chunk.
bool TerrainChunkSet::ContinueChain()
{
    if (m_currentChunk.Get() != m_chainStartChunk.Get() && --m_currentChunkRepeatCount > 0) {
        ContinueChunkChain(*m_currentChunk);
        return true;
    }
    if (TerrainChunk* chosen = Random::Pick(m_currentChunk->spawnSettings.nextChunks)) {
        ContinueChunkChain(*chosen);
        return true;
    }
    if (--m_chainRepeatCount > 0 && m_chainStartChunk) {
        StartChunkChain(*m_chainStartChunk);
        return true;
    }
    return false;
}

bool TerrainChunkSet::HasReachedEnd() const
{
    if (m_hasUsedOutroChunk)
        return true;
    if (!m_hasFinishedInitialChunks)
        return false;
    float startHeight = std::nearbyint(m_currentChunkStartPos.y - m_initialPos.y);
    float totalHeight = std::nearbyint(m_nextChunkStartPos.y - m_initialPos.y);
    bool isAtHeight = m_endHeight < startHeight ? m_endHeight >= totalHeight : m_endHeight <= totalHeight;
    float totalDistance = std::nearbyint(m_nextChunkStartPos.x - m_initialPos.x);
    return (checkHeight && isAtHeight) || (checkDistance && m_endDistance <= totalDistance);
}

bool TerrainChunkSet::SelectNextChunk()
{
    if (!m_currentChunk) {
        m_initialPos = m_nextChunkStartPos;
        if (initialChunk) {
            StartChunkChain(*initialChunk);
            return true;
        }
    } else {
        if (ContinueChain())
            return true;
        if (HasReachedEnd()) {
            Log::Info("End condition reached for: ", Name(),
                      ", total dist: ", int(std::nearbyint(m_nextChunkStartPos.x - m_initialPos.x)), ", ",
                      m_hasUsedOutroChunk ? "True" : "False");
            if (m_hasUsedOutroChunk || !outroChunk)
                return false;
            m_hasUsedOutroChunk = true;
            StartChunkChain(*outroChunk);
            return true;
        }
    }
    m_hasFinishedInitialChunks = true;
    int posX = int(std::nearbyint(m_nextChunkStartPos.x));
    if (SelectNextChunkFromQueue(posX))
        return true;
    ShuffleChunkQueue();
    if (SelectNextChunkFromQueue(posX))
        return true;
    // The last chain may come again.
    m_chainStartChunk = nullptr;
    ShuffleChunkQueue();
    return SelectNextChunkFromQueue(posX);
}

bool TerrainChunkSet::SelectNextChunkFromQueue(int posX)
{
    for (size_t tries = m_chunkQueue.size(); tries > 0; tries--) {
        TerrainChunk* chunk = m_chunkQueue.front();
        m_chunkQueue.erase(m_chunkQueue.begin());
        if (chunk != m_chainStartChunk.Get() && chunk->CheckCriteria(posX, m_nextChunkStartPos.y)) {
            StartChunkChain(*chunk);
            return true;
        }
        m_chunkQueue.push_back(chunk);
    }
    return false;
}

bool TerrainChunkSet::MoveToNextChunk(TerrainChunk*& chunk, TerrainChunkVariant*& variant, Vec3& startPos)
{
    if (!SelectNextChunk())
        return false;
    if (m_currentChunk->variants.empty())
        Log::Error("No variants for chunk: ", m_currentChunk->Name());
    variant = m_currentChunk->variants.empty() ? nullptr : m_currentChunk->GetVariant();
    if (!variant)
        return false;
    chunk = m_currentChunk;
    startPos = m_nextChunkStartPos;
    m_nextChunkStartPos += Vec3{variant->length, variant->heightDelta, 0};
    return true;
}

} // namespace vantrel
