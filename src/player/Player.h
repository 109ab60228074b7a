// The body of one who takes part in a run. Riding, tumbling, frozen, on a bear: each state is a template of its own,
// and a change of state exchanges the whole body. Player::Instance is always the one of now; nobody keeps it.
#pragma once

#include "core/Pool.h"
#include "engine/system/Range.h"
#include "player/Actor.h"
#include "player/Attachment.h"
#include "player/FlamePowerup.h"

namespace vantrel {

class BreakableCollisionHandler;
class Follower;
class Hazard;
class InteractionTrigger;
class Modifier;
class PassableCollisionHandler;
class PlayerSkierMountTrigger;
class SnowballTrigger;

class Player : public Component, public DespawnReceiver {
    COMPONENT(Player, Component)
public:
    using Level = FlamePowerup::Level;

    enum class TrickDirection { Left, Right, Up, Down };
    // Bits of the directions.
    enum class TrickDirectionMask { Left = 1, Right = 2, LeftRight = 3, Up = 4, Down = 8, UpDown = 12, Any = -1 };

    struct Trick {
        RECORD(Trick)
        TrickDirection direction = TrickDirection::Left;
        float score = 50;
        std::string description;
        // The switch of the animator that is on while the trick lasts.
        std::string boolean;
        float duration = 0;
        FloatRange trickShotDelay{0.4f, 0.6f};
        bool crashOnGround = false;
        bool allowGlide = false;
        bool applyToAttachments = false;
        bool spin = false;
        Vec3 spinAxis;
        Ref<Modifier> modifier;
        // Categories of instant mounts that the hero doesn't take while he does the trick.
        std::vector<std::string> ignoreInstantMountCategories;
    };
    struct InvulnerabilitySettings {
        RECORD(InvulnerabilitySettings)
        float initialInvulnerabilityTime = 1;
        bool alwaysInvulnerable = false;
        std::vector<std::string> hazardImmunities;
        bool immuneToAvalanche = false;
        Ref<FlamePowerup> flamePowerupPrefab;
        Ref<Transform> flamePowerupOffsetNode;
        // A body without a flamePowerupPrefab always counts as burning at this level.
        Level ignitionLevelOverride = Level::None;
        Ref<ParticleSystem> glowPrefab;
        float glowFadeDuration = 0.5f;
    };
    struct AttachmentSettings {
        RECORD(AttachmentSettings)
        std::vector<AttachmentSeat> seats;
        // Nodes that belong to no seat.
        std::vector<Ref<AttachNode>> nodes;
        float kickAngleOnDetach = 30;
        float reattachDelay = 1;
        bool rotateTowardsVelocityOnDetach = true;
        bool preventNewAttachments = false;
        bool useAttachmentsAsShields = true;
    };
    struct MountSettings {
        RECORD(MountSettings)
        std::vector<std::string> allowedCategories;
        float delayBeforeCanMount = 0;
    };
    struct FollowSettings {
        RECORD(FollowSettings)
        std::vector<Ref<Player>> allowedLeaders;
        Ref<Follower> followerPrefab;
        float minPositionHistorySeparation = 0.5f;
        // Length of the trail that is kept for followers. 0 lets nobody follow.
        float maxDistance = 0;
    };
    struct CameraSettings {
        RECORD(CameraSettings)
        Vec3 cameraOffset;
        float visualRadius = 1;
        float photoZoomOffset = 0;
    };
    struct BurnSettings {
        RECORD(BurnSettings)
        ModifiableBool igniteOnBurn = false;
    };
    // Bits.
    enum DamageFlags {
        NoDamageFlags = 0,
        UseAttachmentsAsShields = 1,
        IgnoreInvulnerability = 2,
        Piledrive = 4,
        SpeedOnly = 8,
        CeilingHazard = 16,
    };
    friend constexpr DamageFlags operator|(DamageFlags a, DamageFlags b) { return DamageFlags(int(a) | int(b)); }
    struct HitHazardInfo {
        bool wasDamageDone = false;
        bool wasPerformingTrick = false;
        // As it was before the hit: a hero who loses a passenger by it is safe afterwards.
        bool wasInvulnerable = false;
        int oldFollowerCount = 0;
    };
    // How the hero gets off what he rides.
    struct GettingOff {
        // The hero goes on upon one of the riders who sat on it with him, if any can carry him.
        bool ridersMayCarryHim = false;
        bool burnsOn = false;
        bool isKicked = false;
    };
    // How a rider comes to sit on a body. Those who jump on are noticed; those who come along from the body before
    // can't be refused.
    enum class Arrival { JumpsOn, WaitsThere, ComesAlong };

    Ref<ModelRenderer> model;
    std::string category = "unknown";
    std::string subCategory;
    std::vector<Trick> tricks;
    InvulnerabilitySettings invulnerabilitySettings;
    AttachmentSettings attachmentSettings;
    MountSettings mountSettings;
    FollowSettings followSettings;
    CameraSettings cameraSettings;
    BurnSettings burnSettings;

    // The local player's present body, or null.
    static Ref<Player> Instance() { return *s_instance; }
    // The jump control pushes down instead.
    static inline PerGame<bool> ReverseControls;

    static inline StaticEvent<Player&> Landed;
    static inline StaticEvent<Player&> LandedHard;
    static inline StaticEvent<Player&, const Actor::ContactInfo&> Collided;
    static inline StaticEvent<Player&, CollisionHandler&> AbortedCollision;
    static inline StaticEvent<Player&> LeftGround;
    // With the body before and after, the same twice when it stayed.
    static inline StaticEvent<Player&, Player&> DamageTaken;
    static inline StaticEvent<Player&, Player&> Frozen;
    static inline StaticEvent<Player&> IgnoredFreeze;
    static inline StaticEvent<Player&, Player&> Snowballed;
    static inline StaticEvent<Player&> Backflipped;
    static inline StaticEvent<Player&> PreMounted;
    // The body before and after, what was mounted (or null), and whether it was damage.
    static inline StaticEvent<Player&, Player&, Actor*, bool> Mounted;
    static inline StaticEvent<Player&, Player&> Dismounted;
    static inline StaticEvent<Player&> LeaderFollowed;
    static inline StaticEvent<Player&, Hazard&, const HitHazardInfo&> HitHazard;
    static inline StaticEvent<Player&, Attachment&> AttachmentAdded;
    static inline StaticEvent<Player&, Attachment&> AttachmentRemoved;
    static inline StaticEvent<Player&, Level> Ignited;
    static inline StaticEvent<Player&> Skimmed;
    static inline StaticEvent<Player&, const Trick&> TrickStarted;
    static inline StaticEvent<Player&, const Trick&, bool> TrickFinished;
    static inline StaticEvent<Player&, InteractionTrigger&> BypassedMount;
    static inline StaticEvent<Player&> Burned;
    // What the camera follows is suddenly elsewhere, by this much: the hero has another body, or was carried off.
    static inline StaticEvent<Vec3> ViewJumped;

    Actor& GetActor() const;
    ActorEffects* GetActorEffects() const;
    FlamePowerup* GetFlamePowerup() const { return m_flamePowerup; }
    std::string ModelCategory() const;
    std::string ModelIconName() const;
    VOSource* VO() const;
    void SendVOEvent(VOEvent ev, VOSource* target = nullptr);
    void BroadcastVOEvent(VOEvent ev, VOEvent attachmentEvent);
    // True from when the body begins to go until it comes again.
    bool IsDisabling = false;
    float InvulnerabilityTimer() const { return m_life.invulnerabilityTimer; }
    void SetInvulnerabilityTimer(float seconds) { m_life.invulnerabilityTimer = seconds; }

    virtual Vec3 LookAtPos() const;
    virtual bool IsGliding() const { return false; }
    // The threat has taken the hero. Only a second chance brings him back.
    virtual bool IsCaught() const { return false; }
    // In a block of ice.
    virtual bool IsFrozen() const { return false; }
    virtual bool IsInvulnerable() const;
    // Damage in this state ends every combo.
    virtual bool AlwaysBreakCombo() const { return false; }
    virtual Level IgnitionLevel() const;
    virtual bool CanIgniteToLevel(Level ignitionLevel) const;
    virtual float LiftInput() const { return 0; }
    virtual void SetLiftInput(float) {}
    virtual bool HasTimeToLive() const { return false; }
    virtual float TimeToLiveRatio() const { return 1; }
    virtual void PreIgnite(float ratio);
    virtual bool Ignite(Level minIgnitionLevel = Level::Yellow);
    // Goes on with the fire of the body before, without telling anybody.
    void TakeOverFire(Level ignitionLevel);
    virtual void Douse();
    virtual void TakeDamage(DamageFlags) {}
    virtual bool ShouldPass(PassableCollisionHandler& handler, const Actor::ContactInfo& contact);
    virtual bool ShouldBreak(BreakableCollisionHandler&, const Actor::ContactInfo&) { return false; }
    virtual bool CanDieByAvalanche() const { return !invulnerabilitySettings.immuneToAvalanche; }
    // These give the body that goes on.
    virtual Player* Dismount(const GettingOff&) { return this; }
    virtual Player* OnMount(Player& player) { return &player; }
    // The hero gets up or comes free. He is kicked forwards and up, as seen from the body that he leaves, and turned
    // along the kick. Without a template he becomes the hero of the run. Null when there is nobody to become.
    Player* GetUpAs(Player* prefab, float kickForwardSpeed, float kickUpSpeed, Vec2 extraVelocity, Level ignitionLevel,
                    Vec3 offset = {0, 0.1f, 0});

    void Freeze();
    bool Snowball(SnowballTrigger& snowballTrigger);
    // True when the body is not immune, whatever then becomes of the damage.
    bool Hit(Hazard& hazard);
    bool IsImmuneToHazard(const Hazard& hazard) const;

    void SetModelBool(const std::string& parameter, bool value, bool applyToAttachments = false);
    void SetModelTrigger(const std::string& parameter);

    // Riders.
    bool TryAttach(Attachment& attachment, Arrival arrival);
    void AttachRandomly(const std::vector<Ref<Attachment>>& attachments, int count, Arrival arrival);
    // The last rider falls off instead of the body being hurt.
    bool DetachLastAttachment(DamageFlags damageFlags);
    void DetachAll();
    // For a change of body: take the riders off the old one, and put them onto the new one.
    std::vector<Ref<Attachment>> PopAttachments();
    void PushAttachments(const std::vector<Ref<Attachment>>& attachments);
    bool HasAttachment(std::string_view attachmentCategory) const;
    int GetAttachmentCount() const;
    void ForEachAttachment(const std::function<void(AttachNode&)>& func) const;
    AttachNode* FindLastAttachNode(const std::function<bool(AttachNode&)>& func) const;

    // Tricks.
    void StartTrick(TrickDirection direction);
    void StopTrick(bool success);
    const Trick* FindTrick(TrickDirection direction) const;
    const Trick* CurrentTrick() const { return m_life.trick; }
    bool IsPerformingTrick() const { return m_life.trick; }

    // Mounts. The pointers are null when it didn't happen.
    virtual bool CanMount(InteractionTrigger& interactionTrigger, bool forceInstantRemount);
    virtual bool CanMount(PlayerSkierMountTrigger& mountTrigger, bool forceInstantRemount);
    Player* TryMount(InteractionTrigger& interactionTrigger, bool sendEvents);
    Player* TryMount(PlayerSkierMountTrigger& mountTrigger, bool sendEvents);
    // Puts the hero onto the most important of these riders that can carry him, and takes it out of the list. Gives the
    // body itself when none can.
    Player* TryMount(std::vector<Ref<Attachment>>& attachments, bool sendEvents);
    Player* ForceMount(InteractionTrigger& interactionTrigger, bool sendEvents);
    Player* ForceMount(PlayerSkierMountTrigger& mountTrigger, bool sendEvents);
    // Gives the body itself when it stays.
    Player* Mount(Player* playerPrefab, Vec3 position, const Quat& rotation, bool startIgnited, Vec2 velocityOverride,
                  Actor* sourceActor, bool sendEvents);

    // Leaders, and those behind them.
    using FollowerList = std::vector<Ref<Follower>>;
    const FollowerList& Followers() const { return m_followers; }
    Player* TryFollow(InteractionTrigger& interactionTrigger, const Transform& sourceTransform);
    Player* TryFollow(Player* leaderPrefab, const Transform& sourceTransform);
    // Without its leader the first follower is the hero's body again.
    Player* TryLoseLeader();
    void DropAllFollowers();
    FollowerList PopFollowers() { return std::exchange(m_followers, {}); }
    void PushFollowers(const FollowerList& followers);

    void OnDespawn() override;

protected:
    friend class PlayerManager;

    virtual bool OnFreeze() { return false; }
    virtual bool OnSnowball(SnowballTrigger&) { return false; }
    virtual void OnAbortedCollision(const Actor::ContactInfo& contact);
    virtual void OnCollided(const Actor::ContactInfo& contact);
    virtual void OnBurned();
    virtual bool OnHit(Hazard& hazard);
    virtual void OnDespawnAsLeader() {}
    virtual void OnPreMount() {}

    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnFrame() override;
    void OnLateFrame() override { UpdatePositionHistory(); }
    void OnDisabled() override;
    void PlaceFollowers();

    // A press that began before the hero mounted doesn't steer what he rides: a flip that ends on an eagle would rear
    // it up.
    float HeededInput(float liftInput)
    {
        m_life.isPressOld = m_life.isPressOld && liftInput != 0;
        return m_life.isPressOld ? 0 : liftInput;
    }
    // What belongs to one life of a pooled body.
    struct Life {
        // The jump control was held already on the body before, where it did something else.
        bool isPressOld = false;
        float invulnerabilityTimer = 0;
        float attachTimer = 0;
        float mountTimer = 0;
        bool isMounting = false;
        const Trick* trick = nullptr;
        Ref<Modifier> trickModifier;
        float trickTimer = 0;
        int positionHistoryIndex = 0;
        int positionHistoryCount = 0;
    };
    Life m_life;

private:
    using Seats = std::vector<AttachmentSeat>;
    struct FreeSeat {
        const AttachmentSeat* seat = nullptr;
        AttachNode* node = nullptr;
        AttachNode* existing = nullptr;
    };
    FreeSeat FindFreeSeat(const Attachment& attachment, const std::vector<const AttachmentSeat*>& ignoredSeats) const;
    static bool FindFreeSeat(const Attachment& attachment, const Seats& seats,
                             const std::vector<const AttachmentSeat*>& ignoredSeats, FreeSeat& free);
    void SyncAttachmentAnimations();
    void UpdateTrick();
    Player* MountThrough(const std::function<Player*()>& mount);

    // The trail of a leader: a ring of places, the newest at the index.
    void AddPositionToHistory(Vec3 position);
    Vec3 HistoryPosition(int age) const;
    void UpdatePositionHistory();
    void OnLocationOriginChanged(Vec3 offset);
    void ClimbOutOfGap();

    static inline PerGame<Ref<Player>> s_instance;
    mutable Ref<Actor> m_actor;
    Ref<ActorEffects> m_effects;
    Ref<FlamePowerup> m_flamePowerup;
    Quat m_initialModelRotation;

    FollowerList m_followers;
    Ref<Transform> m_harnessNode;
    std::vector<Vec3> m_positionHistory;
};

} // namespace vantrel
