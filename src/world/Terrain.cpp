#include "world/Terrain.h"

#include "core/Pool.h"
#include "core/RandomUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "missions/Mission.h"
#include "player/PhysicsManager.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Modifier_TerrainChunk, chunkCategories, occurancesMultiplier, ignoreRequiredDistance)
FIELDS(Terrain, spawnAheadDistance)

static constexpr int MostInitialChunks = 100;

static bool Contains(const std::vector<std::string>& categories, const std::string& category)
{
    return std::find(categories.begin(), categories.end(), category) != categories.end();
}

void Modifier_TerrainChunk::OnEnabled()
{
    if (Terrain::Instance())
        Terrain::Instance()->AddModifier(*this);
}

void Modifier_TerrainChunk::OnDisabled()
{
    if (Terrain::Instance())
        Terrain::Instance()->RemoveModifier(*this);
}

void Terrain::AddModifier(Modifier_TerrainChunk& modifier)
{
    m_modifiers.push_back(&modifier);
    m_forceChunkSetShuffle = true;
}

void Terrain::RemoveModifier(Modifier_TerrainChunk& modifier)
{
    std::erase(m_modifiers, Ref<Modifier_TerrainChunk>(&modifier));
    m_forceChunkSetShuffle = true;
}

int Terrain::ModifyOccurances(const std::string& chunkCategory, int count) const
{
    for (const Ref<Modifier_TerrainChunk>& modifier : m_modifiers)
        if (modifier && Contains(modifier->chunkCategories, chunkCategory))
            count = int(std::nearbyint(modifier->occurancesMultiplier * float(count)));
    return count;
}

bool Terrain::IgnoresDistance(const std::string& chunkCategory) const
{
    return std::any_of(m_modifiers.begin(), m_modifiers.end(), [&](auto& modifier) {
        return modifier && modifier->ignoreRequiredDistance && Contains(modifier->chunkCategories, chunkCategory);
    });
}

void Terrain::OnCreated()
{
    Super::OnCreated();
    ListenForLife(Location::Loaded, &Terrain::OnLocationLoaded);
    ListenForLife(Location::Unloaded, &Terrain::OnLocationUnloaded);
    ListenForLife(Location::OriginChanged, &Terrain::OnLocationOriginChanged);
}

void Terrain::OnLocationLoaded() { m_initialChunkSet = Location::Instance()->spawnSettings.initialChunkSet; }

void Terrain::OnLocationUnloaded()
{
    for (const ChunkInfo& info : m_chunkInfoList)
        if (info.mesh)
            Pool::Despawn(info.mesh.Get());
    m_chunkInfoList.clear();
    if (m_currentChunkSet)
        DestroyNow(&m_currentChunkSet->GetObject());
    m_initialChunkSet = nullptr;
}

void Terrain::OnLocationOriginChanged(Vec3 offset)
{
    TransformUtils::MoveChildren(GetTransform(), offset);
    if (m_currentChunkSet)
        m_currentChunkSet->OnOriginChanged(offset);
    for (ChunkInfo& info : m_chunkInfoList) {
        info.position += offset;
        info.bounds.min += offset;
        info.bounds.max += offset;
    }
}

static float CameraX() { return MainCamera::Instance() ? MainCamera::Instance()->GetTransform().WorldPosition().x : 0; }

bool Terrain::NeedsMore() const
{
    return m_currentChunkSet &&
           m_currentChunkSet->NextChunkStartPos().x <= CameraX() + float(m_worldRightWidth) + spawnAheadDistance;
}

void Terrain::OnFixedStep()
{
    if (!Location::Instance() || !Mission::Instance())
        return;
    if (!m_currentChunkSet)
        GenerateInitialChunks();
    SeededSection seeded(m_randomState, this);
    if (!m_chunkInfoList.empty() && m_chunkInfoList[0].bounds.max.x < CameraX() - float(m_worldLeftWidth)) {
        if (m_chunkInfoList[0].mesh)
            Pool::Despawn(m_chunkInfoList[0].mesh.Get());
        m_chunkInfoList.erase(m_chunkInfoList.begin());
    }
    if (NeedsMore())
        SpawnNextChunk();
}

void Terrain::GenerateInitialChunks()
{
    if (!m_chunkInfoList.empty() || !m_initialChunkSet)
        return;
    m_randomState = RandomUtils::InitialState();
    SeededSection seeded(m_randomState, this);
    float depth = GetTransform().WorldPosition().z;
    if (MainCamera::Instance())
        MainCamera::Instance()->GetMaximumWorldWidth(depth, m_worldLeftWidth, m_worldRightWidth);
    // The first piece ends where the ride begins.
    TerrainChunkVariant& first = m_initialChunkSet->initialChunk->variants.at(0);
    first.Bake();
    m_currentChunkSet = Instantiate(
        m_initialChunkSet.Get(), Vec3{-first.length, m_initialChunkSet->startingHeight, depth}, Quat(), &GetObject());
    m_currentChunkSet->Reset();
    for (int i = 0; i < MostInitialChunks && (i == 0 || NeedsMore()); i++)
        SpawnNextChunk();
}

void Terrain::SpawnNextChunk()
{
    if (std::exchange(m_forceChunkSetShuffle, false))
        m_currentChunkSet->ShuffleChunkQueue();
    TerrainChunk* chunk = nullptr;
    TerrainChunkVariant* variant = nullptr;
    Vec3 position;
    if (!m_currentChunkSet->MoveToNextChunk(chunk, variant, position)) {
        ContinueWithNextSet();
        return;
    }
    ChunkInfo info{chunk, variant, position, variant->localBounds, nullptr};
    info.bounds.min += position;
    info.bounds.max += position;
    info.mesh = Pool::Spawn(variant->mesh.Get(), position);
    if (info.mesh)
        info.mesh->SetParent(&GetObject());
    m_chunkInfoList.push_back(info);
}

void Terrain::ContinueWithNextSet()
{
    const auto& next = m_currentChunkSet->nextChunkSets;
    TerrainChunkSet* chosen = next.empty() ? nullptr : next[size_t(Random::Range(0, int(next.size())))].Get();
    if (!chosen)
        return;
    Vec3 position = m_currentChunkSet->NextChunkStartPos();
    if (chosen->forceStartingHeight)
        position.y = chosen->startingHeight;
    Destroy(&m_currentChunkSet->GetObject());
    m_currentChunkSet = Instantiate(chosen, position, Quat(), &GetObject());
    m_currentChunkSet->Reset();
}

bool Terrain::IsPositionInBounds(float posX) const
{
    return !m_chunkInfoList.empty() && m_chunkInfoList.front().bounds.min.x <= posX && posX <= GetMaxBoundsX();
}

float Terrain::GetExtrapolatedHeight(float posX) const
{
    float height = 0;
    if (PhysicsManager::Instance() && PhysicsManager::Instance()->GetGroundHeight(posX, height))
        return height;
    if (m_chunkInfoList.empty())
        return 0;
    const ChunkInfo &first = m_chunkInfoList.front(), &last = m_chunkInfoList.back();
    float gradient = m_currentChunkSet ? m_currentChunkSet->averageGradient : 0;
    if (posX <= first.bounds.min.x)
        return first.position.y + first.variant->segments.front().position.y - (first.bounds.min.x - posX) * gradient;
    if (posX >= last.bounds.max.x)
        return (posX - last.bounds.max.x) * gradient + last.position.y + last.variant->segments.back().position.y;
    return 0;
}

float Terrain::GetSmoothedHeight(float posX) const
{
    if (m_chunkInfoList.size() < 2)
        return 0;
    Vec3 from = m_chunkInfoList.front().position, to = m_chunkInfoList.back().position;
    return from.y + (to.y - from.y) * (posX - from.x) / (to.x - from.x);
}

std::string Terrain::GetChunkCategory(float posX) const
{
    for (const ChunkInfo& info : m_chunkInfoList)
        if (info.bounds.max.x > posX)
            return info.chunk ? info.chunk->spawnSettings.chunkCategory : "";
    return "";
}

bool Terrain::ContainsAnyChunkCategories(float posX, float distanceX,
                                         const std::vector<std::string>& chunkCategories) const
{
    return std::any_of(m_chunkInfoList.begin(), m_chunkInfoList.end(), [&](const ChunkInfo& info) {
        return info.bounds.min.x <= posX + distanceX && posX <= info.bounds.max.x &&
               info.chunk && Contains(chunkCategories, info.chunk->spawnSettings.chunkCategory);
    });
}

} // namespace vantrel
