// Lays coins along the way that a good rider would take. A rider of its own runs ahead of the view, slides along the
// ground and flies off every edge; each kind of chain takes the points of his way that suit it.
#pragma once

#include "core/Singleton.h"
#include "engine/content/Layers.h"
#include "engine/system/Maths.h"
#include "engine/system/Random.h"
#include "engine/system/Range.h"

namespace vantrel {

class CollectableChain;
class CollectableClearRegion;

class CollectableManager : public Singleton<CollectableManager> {
    COMPONENT(CollectableManager, Singleton<CollectableManager>)
public:
    // A point of the way.
    struct PositionNode {
        Vec3 position;
        Vec3 normal;
        float heightAboveGround = 0;
    };

    // What is ground to the rider.
    LayerMask collisionLayerMask;
    // Beyond the right edge of the view.
    int maxSpawnAheadDistance = 20;
    int minSpawnAheadDistance = 2;
    float stepDistance = 1;
    // How far above the next point the search for ground begins.
    float maxHeightStepDistance = 5;
    // Where the ground rises by a higher step, or the way turns out of this range in one step, it breaks off: no chain
    // lies across that.
    float minHeightStepDistance = 1;
    FloatRange validAngleRange{-45, 45};
    float speed = 40;
    float gravity = -9.8f;
    float cullDistance = 50;
    float insideCaveCheckPeriod = 1;
    // The least speed of the rider when he goes on from where the hero is.
    float minVelocityX = 2;

    // These chains lie in this world from now on, and in all later ones, too, unless they are of tokens.
    void AddChainPrefabs(const std::vector<Ref<CollectableChain>>& chainPrefabs);
    void Clear();
    void ClearCurrentSpawns();
    void RefreshCanSpawnStates();
    // From now on chains of this kind lie this many times further apart.
    void MultiplySeparation(const CollectableChain& chainInstance, float amount);
    void SpawnChain(CollectableChain& chainPrefab, const std::vector<PositionNode>& positionNodes);
    void ManualSpawnChain(CollectableChain& chainPrefab, const std::vector<PositionNode>& positionNodes)
    {
        SpawnChain(chainPrefab, positionNodes);
    }
    void AddClearRegion(CollectableClearRegion& region);
    void RemoveClearRegion(const CollectableClearRegion& region);
    Vec3 CurrentPosition() const { return m_currentPosition; }

protected:
    void OnCreated() override;
    void OnFixedStep() override;

private:
    // One for each kind of chain: how far the next one has come.
    struct CollectableSpawnState {
        Ref<CollectableChain> chainPrefab;
        bool enabled = false;
        float distanceToNextSpawn = 0;
        float distanceSinceLastSpawn = 0;
        std::vector<PositionNode> nextSpawnNodes;
        size_t nextSpawnNodeCount = 0;
        // The last point of the way that was looked at, and how far it is from the last collectable.
        Vec3 betweenSpawnPosition;
        float betweenSpawnDistance = 0;
        float endClearanceDistance = 0;
        float separationMultiplier = 1;

        explicit CollectableSpawnState(CollectableChain& prefab);
        bool IsComplete() const { return nextSpawnNodeCount == nextSpawnNodes.size(); }
        float SeparationLeft() const { return distanceToNextSpawn * separationMultiplier - distanceSinceLastSpawn; }
        void RefreshCanSpawn();
        void DrawSeparation();
        void Offer(const PositionNode& point, float distanceToCeiling, float distanceSinceLaunch);
        void AddFurtherNode(Vec3 position);
    };

    void OnLocationLoaded();
    void OnLocationOriginChanged(Vec3 offset);
    void CheckInsideCave();
    void CullChains(float left);
    void UpdateMovement(float right);
    bool FindGround(Vec3 next, float& height, Vec2& normal) const;
    void OfferPoint(float heightAboveGround, float distanceSinceLast);
    void BreakPath();
    void UpdateSpawning();

    Ref<Transform> m_container;
    Random::State m_randomState;
    std::vector<CollectableSpawnState> m_spawnStateList;
    std::vector<Ref<CollectableChain>> m_spawnedChains;
    std::vector<Ref<CollectableChain>> m_chainPrefabs;
    std::vector<Ref<CollectableClearRegion>> m_clearRegions;

    Vec3 m_currentPosition;
    Vec3 m_currentNormal = Vec3::Up;
    // The angle of the normal, in degrees.
    float m_currentAngle = 0;
    Vec3 m_currentVelocity;
    // Covered in the air since the rider last touched ground.
    float m_lastGroundDistance = 0;
    float m_checkInsideCaveTimer = 0;
};

} // namespace vantrel
