#include "threats/Avalanche.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/picture/Camera.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "player/effects/ActorEffects.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/effects/TextureMovers.h"
#include "threats/ThreatDestroyable.h"
#include "threats/ThreatModifiers.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(Avalanche::DistanceModifier, distance, farSpeedIncrease, closeSpeedIncrease, trailHeightIncrease,
       effectsAnimDuration)
FIELDS(Avalanche, caveHelperSpeedRatio, gravity, rotationFilter, groundLayerMask, killGraceDistance, distanceModifiers,
       trailMaterial, trailHeight, trailHeadSegmentCount, trailSegmentCount, trailSegmentSeparation, trailSegmentDepth,
       trailOffsetZ, tailFallGrowthSpeed, uvScrollSpeed, uTileDistance, effectsPrefab, effectsRotationFilter,
       launchDestroyables, launchAngle, launchSpeed, launchSpinSpeed, launchEffect)

static Camera* MainEye() { return MainCamera::Instance() ? &MainCamera::Instance()->GetCamera() : nullptr; }
static Vec2 RotateLeft(Vec2 v) { return {-v.y, v.x}; }

LavaFlowDebris::LavaFlowDebris(ThreatDestroyable& target, Vec3 velocity, float spinSpeed)
    : m_target(&target), m_velocity(velocity), m_spinSpeed(spinSpeed)
{
    if (const Actor* actor = target.GetActor())
        if (auto* effects = actor->GetComponent<ActorEffects>())
            effects->SetBurnAmount(1);
}

bool LavaFlowDebris::Run()
{
    if (!m_target || !m_target->GetObject().IsActiveInHierarchy())
        return false;
    Transform& transform = m_target->GetTransform();
    Vec3 position = transform.WorldPosition() + m_velocity * Time::Delta();
    if (MainEye() && MainEye()->WorldToViewport(position).y > 1) {
        m_target->Despawn();
        return false;
    }
    transform.SetWorldPosition(position);
    transform.SetWorldRotation(Quat::Euler(0, 0, m_spinSpeed * Time::Delta()) * transform.WorldRotation());
    return true;
}

std::string Avalanche::FindFault() const
{
    if (std::string fault = FindStageFault(distanceModifiers); !fault.empty())
        return fault;
    if (rotationFilter <= 0)
        return "rotationFilter: above 0, or it never turns with the slope";
    return trailHeadSegmentCount > 1 && trailSegmentCount > trailHeadSegmentCount && trailSegmentSeparation > 0
               ? ""
               : "trailHeadSegmentCount: above 1, trailSegmentCount: above that, trailSegmentSeparation: above 0";
}

void Avalanche::OnCreated()
{
    Super::OnCreated();
    m_segments.resize(size_t(trailSegmentCount));
    m_body.Resize(m_segments.size(), 3);
    // In the world itself: its corners are places there.
    m_trail = &Object::Create("Avalanche Trail", GetObject().Parent());
    m_trail->SetLayer(GetObject().Layer());
    auto& renderer = m_trail->AddComponent<MeshRenderer>();
    renderer.mesh = &m_body.GetMesh();
    if (trailMaterial) {
        renderer.SetSharedMaterial(trailMaterial);
        auto& scroller = m_trail->AddComponent<UVScroller>();
        scroller.speed = uvScrollSpeed;
        scroller.wrap = true;
    }
    if (Object* effects = TransformUtils::Instantiate(effectsPrefab.Get(), &GetTransform())) {
        m_effectsNode = &effects->GetTransform();
        m_effectsAnim = effects->GetComponent<ClipPlayer>();
        effects->EachInChildren<ParticleSystem>([this](ParticleSystem& one) { m_effectEmitters.push_back(&one); });
    }
    m_audioSource = GetComponent<AudioSource>();
}

void Avalanche::OnStarted()
{
    Vec3 position = GetTransform().WorldPosition();
    for (Segment& segment : m_segments)
        segment.position = position;
    std::vector<Vec3>& corners = m_body.GetMesh().positions;
    std::fill(corners.begin(), corners.end(), position);
}

void Avalanche::OnDestroyed()
{
    if (m_trail)
        Destroy(m_trail.Get());
}

bool Avalanche::Contains(Vec3 position) const
{
    if (!m_body.GetMesh().bounds.Contains(position))
        return false;
    for (const Segment& segment : m_segments) {
        Vec3 from = position - segment.position;
        if (from.x < 0 || from.x > trailHeight || from.y < 0 || from.y > trailHeight)
            continue;
        float height = Dot(from, segment.dir);
        if (height > 0 && height <= trailHeight * segment.heightRatio - killGraceDistance)
            return true;
    }
    return false;
}

void Avalanche::OnFrame()
{
    if (Time::Delta() == 0)
        return;
    Grow();
    UpdateMovement();
    UpdateDestruction();
    UpdateTrail();
    UpdateAudio(m_audioSource);
}

void Avalanche::OnLateFrame()
{
    if (!m_effectsNode)
        return;
    m_lastEffectsNodeRotation =
        Lerp(m_lastEffectsNodeRotation, GetTransform().WorldRotation(), effectsRotationFilter * Time::Delta());
    m_effectsNode->SetWorldRotation(m_lastEffectsNodeRotation);
}

void Avalanche::Grow()
{
    if (distanceModifiers.empty())
        return;
    UpdateStage(distanceModifiers);
    trailHeight.GrowTo(Grown(trailHeight.Setting(), distanceModifiers, &DistanceModifier::trailHeightIncrease) +
                       Modifier_ThreatSpeed::CombinedHeightIncrease());
    if (m_effectsAnim && m_effectsAnim->Length() > 0) {
        float time = Grown(0, distanceModifiers, &DistanceModifier::effectsAnimDuration);
        m_effectsAnim->SetNormalisedTime(time / m_effectsAnim->Length());
        m_effectsAnim->Sample();
    }
}

void Avalanche::SetIsOffscreen(bool isOffScreen)
{
    if (std::exchange(m_isOffScreen, isOffScreen) == isOffScreen)
        return;
    for (const Ref<ParticleSystem>& emitter : m_effectEmitters)
        if (emitter)
            emitter->SetEmitting(!isOffScreen);
}

void Avalanche::UpdateMovement()
{
    const Camera* camera = MainEye();
    if (!camera)
        return SetIsOffscreen(true);
    // The place in the picture. Its x goes from 0 behind the hero to 1 ahead of him, also in a mirrored world.
    auto seen = [&](Vec3 place) {
        Vec3 point = camera->WorldToViewport(place);
        return Vec2{MainCamera::Instance()->FlipHorizontal() ? 1 - point.x : point.x, point.y};
    };
    // With nobody left to follow the picture stands still. The avalanche has rolled through it, and stops, too.
    const Segment& full = m_segments[size_t(trailHeadSegmentCount)];
    Vec2 top = seen(full.position + Vec3{0, trailHeight});
    if (top.x > 1 || (top.y < 0 && !Player::Instance()))
        return SetIsOffscreen(true);
    SetIsOffscreen(seen(full.position).x < -1);
    // It takes on the pace of a hero who flies above its middle: he comes down into its body, and not behind it.
    constexpr float SlowsAhead = 10;
    float pace = 1;
    if (const Player* player = Player::Instance(); player && player->CanDieByAvalanche())
        pace = Clamp01((player->GetTransform().WorldPosition().x - m_segments[m_segments.size() / 2].position.x) /
                       SlowsAhead);
    // In one long step it would pass below ground that rises before it, and never find the slope again.
    InSmallSteps([&](float seconds) { Move(*camera, pace * seconds); });
}

void Avalanche::Move(const Camera& camera, float seconds)
{
    Transform& transform = GetTransform();
    Vec3 position = transform.WorldPosition();
    const Player* player = Player::Instance();
    Vec3 target = player ? player->GetTransform().WorldPosition() : camera.GetTransform().WorldPosition();
    PhysicsManager* physics = PhysicsManager::Instance();
    bool isInCave =
        player && physics && physics->IsPositionInOrAboveCave(int(position.x)) && physics->IsPointAboveCave(target);
    float speed = isInCave ? closeSpeed * caveHelperSpeedRatio : PursuitSpeed(target.x - position.x);

    Vec2 velocity = transform.WorldRight().XY() * speed;
    Vec3 next = position + Vec3(velocity * seconds);
    Quat rotation = transform.WorldRotation();
    float ground = 0;
    Vec2 normal;
    if (Terrain::Instance() && Terrain::Instance()->IsPositionInBounds(next.x) && physics &&
        physics->GetDynamicHeightAndNormal(next.XY() + Vec2{0, 2}, groundLayerMask, ground, normal)) {
        if (next.y > ground) {
            // In the air it turns to where it will head after 1 / `rotationFilter` seconds, about as long as it takes
            // to turn: so it falls alike at any frame rate.
            velocity.y += gravity / rotationFilter;
            rotation = GeometryUtils::QuaternionFromUp(RotateLeft(velocity.Normalized()));
        } else {
            rotation = GeometryUtils::QuaternionFromUp(normal);
            next.y = ground;
        }
        m_lastTerrainHeight = ground;
    } else if (player && !player->IsCaught()) {
        rotation = GeometryUtils::QuaternionFromUp(RotateLeft((target - position).XY().Normalized()));
        m_lastTerrainHeight = next.y;
    } else {
        m_lastTerrainHeight = 0;
    }
    transform.SetWorldPose(next, Slerp(transform.WorldRotation(), rotation, rotationFilter * seconds));
}

void Avalanche::UpdateDestruction()
{
    if (RunDistance() <= 0)
        return;
    CatchProps([this](ThreatDestroyable& prop) {
        if (launchDestroyables && prop.allowLavaBurn)
            Launch(prop);
        else
            prop.Despawn();
    });
    std::erase_if(m_debrisList, [](LavaFlowDebris& debris) { return !debris.Run(); });
}

void Avalanche::Launch(ThreatDestroyable& prop)
{
    Vec2 direction = GeometryUtils::DirFromAngle(Random::Range(launchAngle.min, launchAngle.max));
    float speed = Random::Range(launchSpeed.min, launchSpeed.max);
    m_debrisList.emplace_back(prop, Vec3(direction * speed), Random::Range(launchSpinSpeed.min, launchSpinSpeed.max));
    Pool::Spawn(launchEffect.Get(), prop.TargetPos(), GeometryUtils::QuaternionFromUp(direction));
}

void Avalanche::UpdateTrail()
{
    for (Segment& segment : m_segments)
        if (segment.terrainOffset > 0)
            segment.fallHeight =
                std::min(segment.terrainOffset, segment.fallHeight + tailFallGrowthSpeed * Time::Delta());
    Vec3 front = GetTransform().WorldPosition();
    Vec3 way = front - m_segments[0].position;
    float distance = way.Length();
    // Evenly, however far it came in this frame: the shape of the front decides who is lost.
    for (; distance >= trailSegmentSeparation; distance -= trailSegmentSeparation)
        AddSegment(m_segments[0].position + way.Normalized() * trailSegmentSeparation);
    RaiseHead(distance / trailSegmentSeparation);
    Segment tip = m_segments[0];
    tip.position = front;
    tip.textureX += distance / uTileDistance;
    WriteRow(0, tip);
    for (size_t row = 1; row < m_segments.size(); row++)
        WriteRow(row, m_segments[row]);
    m_body.Finish();
}

// The oldest one becomes the newest.
void Avalanche::AddSegment(Vec3 position)
{
    float textureX = m_segments[0].textureX + trailSegmentSeparation / uTileDistance;
    std::rotate(m_segments.begin(), m_segments.end() - 1, m_segments.end());
    m_segments[0] = {position, GetTransform().WorldUp(), 0, position.y - m_lastTerrainHeight, 0, textureX};
}

// The front is a quarter of a circle, which slides on with every step.
void Avalanche::RaiseHead(float progress)
{
    int head = trailHeadSegmentCount;
    for (int i = 0; i < trailSegmentCount; i++) {
        float down = Clamp01((float(head - i) - progress) / float(head - 1));
        m_segments[size_t(i)].heightRatio = i == 0 ? 0 : std::sqrt(1 - down * down);
    }
}

void Avalanche::WriteRow(size_t row, const Segment& segment)
{
    // The front is round from above as well.
    Vec3 near{0, 0, trailOffsetZ - trailSegmentDepth};
    Vec3 far = near + Vec3{0, 0, 2 * trailSegmentDepth * std::pow(segment.heightRatio, 8.0f)};
    Vec3 top = segment.position + segment.dir * (segment.heightRatio * trailHeight);
    // The strip runs from the oldest to the front.
    size_t first = m_body.Corner(m_segments.size() - 1 - row, 0);
    Vec3* corners = &m_body.GetMesh().positions[first];
    corners[0] = segment.position + near - Vec3{0, segment.fallHeight};
    corners[1] = top + near;
    corners[2] = top + far;
    for (size_t i = 0; i < 3; i++)
        m_body.GetMesh().uvs[first + i] = {segment.textureX, float(i) / 2};
}

void Avalanche::OnLocationOriginChanged(Vec3 offset)
{
    Super::OnLocationOriginChanged(offset);
    for (Segment& segment : m_segments)
        segment.position += offset;
    for (Vec3& corner : m_body.GetMesh().positions)
        corner += offset;
    m_body.Finish();
}

} // namespace vantrel
