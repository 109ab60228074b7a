#include "world/Terrain.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "core/RandomUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "presentation/camera/MainCamera.h"
#include "world/GroundLine.h"
#include "world/Location.h"
#include "world/Ride.h"
#include "world/SpawnManager.h"
#include "world/scenery/Ocean.h"

namespace vantrel {

FIELDS(Modifier_TerrainChunk, chunkCategories, occurancesMultiplier, ignoreRequiredDistance)
FIELDS(Terrain, spawnAheadDistance)

static constexpr int MostInitialChunks = 100;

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

void Terrain::Reset()
{
    SetEnabled(false);
    SetEnabled(true);
}

void Terrain::OnLocationLoaded() { m_initialChunkSet = Location::Instance()->spawnSettings.initialChunkSet; }

// Not in matches: there nobody's slope may be easier than the others', however little he has ridden.
static bool NeedsLessons(const Location::SpawnSettings& settings, const Ride& ride)
{
    return settings.lessonChunkSet && !ride.IsMultiplayer() && ride.BestDistance() < settings.lessonsEndAt;
}

void Terrain::OnLocationUnloaded()
{
    for (const ChunkInfo& info : m_chunkInfoList)
        if (info.mesh)
            Pool::Despawn(info.mesh.Get());
    m_chunkInfoList.clear();
    m_currentChunkSet = nullptr;
    m_initialChunkSet = nullptr;
}

void Terrain::OnLocationOriginChanged(Vec3 offset)
{
    TransformUtils::MoveChildren(GetTransform(), offset);
    for (ChunkInfo& info : m_chunkInfoList) {
        info.position += offset;
        info.bounds.min += offset;
        info.bounds.max += offset;
    }
}

static float CameraX() { return MainCamera::Instance() ? MainCamera::Instance()->GetTransform().WorldPosition().x : 0; }

Vec3 Terrain::ToWorld(RunPosition position) const
{
    Vec2 offset = Location::Instance()->AccumulatedOriginOffset();
    return {float(position.x + offset.x), float(position.y + offset.y), GetTransform().WorldPosition().z};
}

bool Terrain::NeedsMore() const
{
    return m_currentChunkSet && ToWorld(m_currentChunkSet->NextChunkStartPos()).x <=
                                    CameraX() + float(m_worldRightWidth) + spawnAheadDistance;
}

void Terrain::OnFixedStep()
{
    if (!Location::Instance() || !Ride::Now())
        return;
    // In each step: a window may grow during a ride.
    if (MainCamera::Instance())
        MainCamera::Instance()->GetMaximumWorldWidth(GetTransform().WorldPosition().z, m_worldLeftWidth,
                                                     m_worldRightWidth);
    if (!m_currentChunkSet)
        GenerateInitialChunks();
    if (!m_chunkInfoList.empty() && m_chunkInfoList[0].bounds.max.x < CameraX() - float(m_worldLeftWidth)) {
        if (m_chunkInfoList[0].mesh)
            Pool::Despawn(m_chunkInfoList[0].mesh.Get());
        m_chunkInfoList.erase(m_chunkInfoList.begin());
    }
    // Not before the oldest piece is gone: what stands on it may draw as it goes, and that depends on what the hero has
    // done to it.
    SeededSection seeded(m_randomState, this);
    if (NeedsMore())
        SpawnNextChunk();
}

void Terrain::GenerateInitialChunks()
{
    if (!m_chunkInfoList.empty() || !m_initialChunkSet)
        return;
    m_randomState = RandomUtils::InitialState();
    SeededSection seeded(m_randomState, this);
    const Location::SpawnSettings& settings = Location::Instance()->spawnSettings;
    m_currentChunkSet = NeedsLessons(settings, *Ride::Now()) ? settings.lessonChunkSet : m_initialChunkSet;
    // The first piece ends where the ride begins.
    TerrainChunkVariant& first = m_currentChunkSet->initialChunk->variants.at(0);
    first.Bake();
    m_currentChunkSet->Reset({-first.length, m_currentChunkSet->startingHeight});
    for (int i = 0; i < MostInitialChunks && (i == 0 || NeedsMore()); i++)
        SpawnNextChunk();
}

void Terrain::SpawnNextChunk()
{
    if (std::exchange(m_forceChunkSetShuffle, false))
        m_currentChunkSet->ShuffleChunkQueue();
    TerrainChunk* chunk = nullptr;
    const TerrainChunkVariant* variant = nullptr;
    RunPosition start;
    if (!m_currentChunkSet->MoveToNextChunk(chunk, variant, start)) {
        ContinueWithNextSet();
        return;
    }
    Vec3 position = ToWorld(start);
    ChunkInfo info{chunk, variant, position, variant->localBounds, nullptr};
    info.bounds.min += position;
    info.bounds.max += position;
    // How often a piece draws depends on whether it is new or comes from the pool, and so on the window. The slope
    // behind it mustn't, so the piece draws from a stream of its own. That begins with its place, too: the slope may
    // not have drawn since the last piece, and both would show the same things.
    Random::State slope = Random::GetState();
    Random::Seed(slope.s[0] ^ uint32_t(std::lround(start.x)));
    info.mesh = Pool::Spawn(variant->mesh.Get(), position);
    Random::SetState(slope);
    if (info.mesh)
        info.mesh->SetParent(&GetObject());
    m_chunkInfoList.push_back(info);
    PreventSpawning(info);
}

void Terrain::ContinueWithNextSet()
{
    TerrainChunkSet* chosen = Random::Pick(m_currentChunkSet->nextChunkSets);
    if (!chosen)
        return;
    RunPosition position = m_currentChunkSet->NextChunkStartPos();
    if (chosen->forceStartingHeight)
        position.y = chosen->startingHeight;
    m_currentChunkSet = chosen;
    m_currentChunkSet->Reset(position);
}

bool Terrain::IsPositionInBounds(float posX) const
{
    return !m_chunkInfoList.empty() && m_chunkInfoList.front().bounds.min.x <= posX && posX <= GetMaxBoundsX();
}

float Terrain::GetExtrapolatedHeight(float posX) const
{
    if (PhysicsManager* physics = PhysicsManager::Instance())
        if (auto height = physics->GetGroundHeight(posX))
            return *height;
    if (m_chunkInfoList.empty())
        return 0;
    const ChunkInfo &first = m_chunkInfoList.front(), &last = m_chunkInfoList.back();
    float gradient = m_currentChunkSet ? m_currentChunkSet->AverageGradient() : 0;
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

float Terrain::SinksBy(float posX, float depth) const
{
    for (const ChunkInfo& info : m_chunkInfoList)
        if (info.bounds.max.x > posX) {
            // Islands have theirs further down, and no sea around them.
            auto* ground = info.mesh ? info.mesh->GetComponent<GroundLine>() : nullptr;
            return ground ? ground->SinksBy(posX - info.position.x, depth) : 0;
        }
    return 0;
}

std::string Terrain::GetChunkCategory(float posX) const
{
    for (const ChunkInfo& info : m_chunkInfoList)
        if (info.bounds.max.x > posX)
            return info.chunk->spawnSettings.chunkCategory;
    return "";
}

bool Terrain::ContainsAnyChunkCategories(float posX, float distanceX,
                                         const std::vector<std::string>& chunkCategories) const
{
    return std::any_of(m_chunkInfoList.begin(), m_chunkInfoList.end(), [&](const ChunkInfo& info) {
        return info.bounds.min.x <= posX + distanceX && posX <= info.bounds.max.x &&
               Contains(chunkCategories, info.chunk->spawnSettings.chunkCategory);
    });
}

float Terrain::GetNextPosWithoutChunkCategories(float posX, float distanceX,
                                                const std::vector<std::string>& chunkCategories,
                                                bool& foundTerrain) const
{
    foundTerrain = true;
    if (m_chunkInfoList.empty() || posX < m_chunkInfoList.front().bounds.min.x)
        return posX;
    bool hasRoom = false;
    for (const ChunkInfo& info : m_chunkInfoList) {
        bool isAcceptable = !Contains(chunkCategories, info.chunk->spawnSettings.chunkCategory);
        if (isAcceptable && !hasRoom)
            posX = std::max(posX, info.bounds.min.x);
        hasRoom = isAcceptable;
        if (hasRoom && posX + distanceX <= info.bounds.max.x)
            return posX;
    }
    foundTerrain = false;
    return GetMaxBoundsX();
}

bool Terrain::FindLineInterceptionAtPosX(float posX, LineInterceptionFlags flags, Vec3& interceptPos,
                                         Vec3& interceptNormal) const
{
    interceptPos = {posX, std::numeric_limits<float>::lowest()};
    interceptNormal = Vec3::Up;
    return FindChunkInterceptionAtPosX(posX, std::numeric_limits<float>::max(), flags, interceptPos.y, interceptNormal);
}

bool Terrain::FindLineInterceptionAtPos(Vec3 pos, LineInterceptionFlags flags, Vec3& interceptPos,
                                        Vec3& interceptNormal) const
{
    interceptPos = {pos.x, std::numeric_limits<float>::lowest()};
    interceptNormal = Vec3::Up;
    return FindChunkInterceptionAtPosX(pos.x, pos.y, flags, interceptPos.y, interceptNormal);
}

// The height of a line and its normal, both measured from the line's own start. Where all segments are equally wide,
// the right one needs no search.
static bool FindSegment(const std::vector<TerrainChunkSegment>& segments, float segmentWidth, float x, float& height,
                        Vec3& normal)
{
    auto isBefore = [](float at, const TerrainChunkSegment& segment) { return at < segment.position.x; };
    size_t next = segmentWidth > 0
                      ? size_t(std::max(0.0f, std::floor(x / segmentWidth) + 1))
                      : size_t(std::upper_bound(segments.begin(), segments.end(), x, isBefore) - segments.begin());
    if (next < 1 || next >= segments.size())
        return false;
    const TerrainChunkSegment &from = segments[next - 1], &to = segments[next];
    float t = (x - from.position.x) / (to.position.x - from.position.x);
    height = Lerp(from.position.y, to.position.y, t);
    normal = segmentWidth > 0 && t <= 0 ? from.normal
                                        : Vec3(GeometryUtils::CalculateNormal(from.position.XY(), to.position.XY()));
    return true;
}

bool Terrain::FindChunkInterceptionAtPosX(float posX, float maxInterceptPosY, LineInterceptionFlags flags,
                                          float& interceptPosY, Vec3& interceptNormal) const
{
    bool hasFound = false;
    for (const ChunkInfo& info : m_chunkInfoList) {
        if (posX < info.bounds.min.x || posX >= info.bounds.max.x)
            continue;
        const TerrainChunkVariant& variant = *info.variant;
        auto test = [&](const std::vector<TerrainChunkSegment>& segments, float x, float ceiling) {
            float height = 0;
            Vec3 normal;
            if (!FindSegment(segments, variant.segmentWidth, x, height, normal))
                return;
            height += info.position.y;
            if (height <= interceptPosY || height > ceiling)
                return;
            interceptPosY = height;
            if (flags == LineInterceptionFlags::CalculateNormal)
                interceptNormal = normal;
            hasFound = true;
        };
        float x = posX - info.position.x;
        for (auto layer = variant.layers.rbegin(); layer != variant.layers.rend(); ++layer)
            test(layer->upperSegments, x - layer->leftInset, maxInterceptPosY);
        test(variant.segments, x, std::numeric_limits<float>::max());
    }
    return hasFound;
}

// Ranges of the Game layer only: animals and clouds go where they like.
void Terrain::PreventSpawning(const ChunkInfo& info) const
{
    Ref<SpawnManager> spawner = SpawnManager::GetInstance(SpawnLayer::Game);
    if (!spawner)
        return;
    const TerrainChunk::SpawnSettings& settings = info.chunk->spawnSettings;
    Vec3 start = info.position, end = start + Vec3{info.variant->length, 0};
    Vec3 startRadius{settings.startSpawnAvoidanceRadius, 0}, endRadius{settings.endSpawnAvoidanceRadius, 0};
    if (settings.preventSpawning) {
        spawner->AddSpawnAvoidance(start - startRadius, end + endRadius);
        return;
    }
    if (startRadius.x > 0)
        spawner->AddSpawnAvoidance(start - startRadius, start + startRadius);
    if (endRadius.x > 0)
        spawner->AddSpawnAvoidance(end - endRadius, end + endRadius);
}

bool Terrain::GetMinWaterHeight(float, float, float&, Vec3&, float&) const { return false; }

float Terrain::CalculateWaterDepth(Vec3 start, Vec3 direction, float distance) const
{
    if (distance <= 0 || !Ocean::Instance())
        return 0;
    Vec3 end = start + direction * distance;
    auto toWater = Ocean::Instance()->Raycast(start, end, Min(start, end), Max(start, end));
    return toWater ? distance - *toWater : 0;
}

} // namespace vantrel
