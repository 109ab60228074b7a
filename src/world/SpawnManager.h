// Dresses the slope ahead of the camera and takes back what lies behind it. Each layer has a manager of its own, which
// walks along the ground and places at most one thing at a time, from a stream of chance of its own.
#pragma once

#include "core/Common.h"
#include "engine/content/Layers.h"
#include "engine/object/Asset.h"
#include "engine/object/Delegate.h"
#include "engine/system/PerGame.h"
#include "engine/system/Random.h"

#include <array>
#include <climits>
#include <deque>

namespace vantrel {

class PoolTable;
class SpawnParams;

// Props and hazards; creatures and riders; clouds.
enum class SpawnLayer { Game, NPCs, Clouds };

class SpawnManager : public Component {
    COMPONENT(SpawnManager, Component)
public:
    // Before the terrain, whose first piece ends at 0. AddSpawnAvoidance forgets ranges that the walk has passed, and
    // until the walk has begun it counts from 0: nothing would keep that piece free.
    static constexpr int FrameOrder = -10;

    // Rules that a single spawn need not keep.
    enum class SpawnFlags { None = 0, IgnoreDistance = 1, IgnoreSlope = 2, IgnoreSpawnLimit = 4, IgnoreAll = -1 };
    using OnSpawnDelegate = Delegate<void(Object&)>;

    struct QueuedSpawn {
        RECORD(QueuedSpawn)
        Ref<SpawnParams> spawnParams;
        SpawnFlags spawnFlags = SpawnFlags::None;
        // There, or as soon after it as there is room.
        int minPosX = 0;
        OnSpawnDelegate onSpawn;
    };

    SpawnLayer spawnLayer = SpawnLayer::Game;
    LayerMask groundLayerMask;
    // How far the walk goes beyond the right edge of the picture.
    int spawnDistance = 100;
    int spawnStepSize = 1;
    int initialOffScreenSpawnOffset = 5;
    float depthOffset = 0;

    // Null when there is none for the layer.
    static Ref<SpawnManager> GetInstance(SpawnLayer layer) { return (*s_instances)[size_t(layer)]; }
    static const std::array<Ref<SpawnManager>, 3>& Instances() { return *s_instances; }
    static void ReleaseAllResources();

    // Before all that is placed by chance.
    void QueueSpawn(SpawnParams& spawnParams, SpawnFlags spawnFlags, int minPosX, OnSpawnDelegate onSpawn = {});
    // Here and now. Null when a rule is against it.
    Object* ManualSpawn(SpawnParams& spawnParams, Vec3 position, const Quat& rotation, SpawnFlags spawnFlags);
    // Nothing is placed between the two; only their x counts.
    void AddSpawnAvoidance(Vec3 startPos, Vec3 endPos);
    void RecalculateSeparation(const std::string& category);
    void ReleaseResources();
    void Reset();
    // How far the walk has come.
    int CurrentPosX() const { return m_currentPosX; }
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnFixedStep() override;

private:
    static constexpr int NotStarted = -32768;

    // What is known of each entry that was ever used on this layer.
    struct SpawnInfo {
        Ref<SpawnParams> spawnParams;
        // How far it is from the last one to the next.
        int separation = 0;
        int lastSpawnPosX = NotStarted;
        bool grouping = false;
        std::vector<std::shared_ptr<PoolTable>> poolTables;
        std::vector<std::shared_ptr<PoolTable>> additionalCountedPoolTables;
    };
    struct SpawnAvoidanceInfo {
        Vec3 startPos;
        Vec3 endPos;
    };
    // Where the walk stands.
    struct Ground {
        float height = 0;
        Vec2 normal{0, 1};
        // In degrees, positive where it falls to the right.
        float slope = 0;
        std::string category;
    };

    void OnLocationLoaded();
    void OnLocationUnloaded();
    void OnLocationOriginChanged(Vec3 offset);
    void ClearCurrentSpawns();

    SpawnInfo& RegisterSpawnParams(SpawnParams& spawnParams);
    void UpdateCulling(int cameraLeftPosX);
    void UpdateSpawning(int cameraLeftPosX, int cameraRightPosX);
    // Skips to this x, out of ground that is kept free. Only what waits in the queue and takes no room may stand there:
    // it stops for that.
    void WalkTo(int posX);
    bool FindGround(Ground& ground) const;
    // Leads the walk out of ranges that are kept free: then true. `limit` becomes the place where the next one begins,
    // if there is one.
    bool PassAvoidances(int& limit);
    // Places the first of the queue that fits here. For those further ahead it keeps room: by chance nothing may reach
    // beyond `limit`, and from just before such a place the walk goes straight there, to `jumpPosX`.
    bool SpawnQueued(const Ground& ground, int& limit, int& jumpPosX);
    bool SpawnAvailable(const Ground& ground, int limit);

    bool CanSpawn(SpawnInfo& info, const Ground& ground, int limit, SpawnFlags flags);
    bool IsDistanceAllowed(const SpawnParams& params, SpawnFlags flags) const;
    bool IsHeightDeltaAllowed(const SpawnParams& params, const Ground& ground) const;
    bool CheckActiveCount(const SpawnInfo& info, SpawnFlags flags) const;
    Object* Spawn(SpawnInfo& info, const Ground& ground);
    // From its place on the way.
    Vec3 DrawOffset(const SpawnParams& params) const;
    Object* SpawnInstance(const SpawnParams& params, Vec3 position, const Quat& rotation);

    static inline PerGame<std::array<Ref<SpawnManager>, 3>> s_instances;
    Ref<Object> m_container;
    Random::State m_randomState;
    // References stay good while it grows.
    std::deque<SpawnInfo> m_spawnInfoList;
    // Tried at every step, in this order.
    std::vector<SpawnInfo*> m_availableSpawns;
    // Where the last thing ends. The next one may not reach further left.
    int m_minSpawnPosX = 0;
    int m_currentPosX = NotStarted;
    // The nearest first.
    std::vector<QueuedSpawn> m_queuedSpawns;
    std::vector<SpawnAvoidanceInfo> m_spawnAvoidances;
};

} // namespace vantrel
