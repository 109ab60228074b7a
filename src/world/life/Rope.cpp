#include "world/life/Rope.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "world/Terrain.h"
#include "world/life/RopeGuests.h"
#include "world/life/RopeHardpoints.h"

namespace vantrel {

FIELDS(Rope::RopeNPCConfig, prefab, spawnCount, spawnChance)
FIELDS(Rope, distanceBetweenPoints, minSlackness, maxSlackness, thicknessAtEdge, thicknessAtCentre, thicknessEaseType,
       maxRestingHeight, deformStrength, deformSpeed, heightTestLayerMask, clearanceAbove, clearanceBelow,
       clearanceStartDistance, clearanceEndDistance, collisionDepth, attachmentPrefabs, minAttachmentDensity,
       maxAttachmentDensity, attachmentStartEndPadding, evenlySpaceAttachments, attachmentTouchMinContactTime,
       npcConfigs, physicsMaterial, ropeMaterial)

// Seconds without a contact after which nobody presses any more.
static constexpr double WeightLifetime = 0.1;
// Seconds and speed of somebody who has come to a stand.
static constexpr float StandTime = 1;
static constexpr float StandSpeed = 1;

std::string Rope::FindFault() const { return distanceBetweenPoints > 0 ? "" : "distanceBetweenPoints: above 0"; }

void Rope::OnCreated()
{
    m_edgeCollider = &GetObject().AddComponent<EdgeCollider2D>();
    m_edgeCollider->material = physicsMaterial;
    m_visuals = &TransformUtils::CreateChild("Rope Mesh", &GetTransform()).GetObject().AddComponent<MeshRenderer>();
    m_visuals->GetObject().SetLayer(GetObject().Layer());
    m_visuals->SetSharedMaterial(ropeMaterial);
    m_visuals->mesh = &m_strip.GetMesh();
    m_strip.isLit = true;
    Super::OnCreated();
}

void Rope::OnEnabled()
{
    m_master = nullptr;
    m_ropePoints.clear();
    m_weights.clear();
}

void Rope::OnDisabled() { DespawnGuests(); }

void Rope::DespawnGuests()
{
    for (const Ref<RopeAttachment>& attachment : std::exchange(m_attachments, {}))
        Pool::Despawn(attachment.Get());
    for (const Ref<RopeNPC>& npc : std::exchange(m_attachedNpcs, {}))
        Pool::Despawn(npc.Get());
}

// Half a wave: nothing at the ends, all of it in the middle.
Vec3 Rope::CalculatePointLocalPosition(Vec3 startToEnd, int segmentIndex, int segmentCount, float appliedSlackness)
{
    float t = float(segmentIndex) / float(segmentCount - 1);
    return startToEnd * t - Vec3::Up * (Sin(180 * t) * appliedSlackness);
}

bool Rope::Attach(RopeHardpointMaster& master, RopeHardpointSlave& slave)
{
    Vec3 startToEnd = master.GetTransform().WorldPosition() - slave.GetTransform().WorldPosition();
    int pointCount = CalculatePointCount(startToEnd.x);
    if (pointCount <= 1) {
        Log::Error("Rope requires at least 2 points");
        return false;
    }
    m_appliedSlackness = startToEnd.x * Random::Range(minSlackness, maxSlackness) / 100;
    float greatestHeight = std::min(maxRestingHeight, m_appliedSlackness);
    std::vector<Vec2> line;
    m_ropePoints.clear();
    for (int i = 0; i < pointCount; i++) {
        Vec2 p = CalculatePointLocalPosition(startToEnd, i, pointCount, m_appliedSlackness).XY();
        float restingHeight = Sin(180 * float(i) / float(pointCount - 1)) * greatestHeight;
        m_ropePoints.push_back({p, p + Vec2{0, restingHeight}, restingHeight});
        line.push_back(p);
    }
    m_edgeCollider->SetPoints(std::move(line));
    m_master = &master;
    m_slavePositionRelative = -startToEnd;
    UpdateMesh(true);
    Vec3 position = GetTransform().WorldPosition();
    GetTransform().SetWorldPosition({position.x, position.y, collisionDepth});
    slave.OnAttached();
    CreateTrigger();
    CreateAttachments();
    CreateNPCs();
    return true;
}

bool Rope::WouldCollide(Vec3 masterPos, Vec3 slavePos) const
{
    if (!Terrain::Instance() || !PhysicsManager::Instance()) {
        Log::Warning("No terrain exists, cannot check rope collision");
        return false;
    }
    Vec3 startToEnd = masterPos - slavePos;
    int segments = CalculateSegmentCount(startToEnd.x);
    float deepest = startToEnd.x * maxSlackness / 100;
    for (int i = 1; i < segments - 1; i++) {
        Vec3 p = CalculatePointLocalPosition(startToEnd, i, segments, deepest);
        if (p.x <= clearanceStartDistance || p.x >= startToEnd.x - clearanceEndDistance)
            continue;
        Vec2 from = (slavePos + p).XY() + Vec2{0, clearanceAbove};
        auto height = PhysicsManager::Instance()->GetDynamicHeightBelow(from, heightTestLayerMask);
        if (height && from.y - *height <= clearanceAbove + clearanceBelow)
            return true;
    }
    return false;
}

bool Rope::AddWeight(Actor& actor)
{
    for (const Weight& weight : m_weights)
        if (weight.actor == &actor)
            return false;
    m_weights.push_back({&actor, {}, Time::Now(), Time::Now(), 0});
    return true;
}

void Rope::CollisionEnter(Actor& actor, const Actor::ContactInfo& contact)
{
    if (contact.isGroundContact && AddWeight(actor) && actor.GetComponent<Player>())
        PlayerHitRope.Raise();
}

void Rope::CollisionStay(Actor& actor, const Actor::ContactInfo& contact)
{
    if (!contact.isGroundContact || AddWeight(actor))
        return;
    for (Weight& weight : m_weights)
        if (weight.actor == &actor)
            weight.contactLastTime = Time::Now();
}

void Rope::OnFixedStep()
{
    std::erase_if(m_weights, [](const Weight& weight) {
        return !weight.actor || Time::Now() - weight.contactLastTime > WeightLifetime;
    });
    // Somebody who stands still on the rope falls through it: in the dip, or before a wall, nothing else would ever
    // take him off.
    for (const Weight& weight : m_weights)
        if (weight.contactDuration > StandTime && weight.actor->SettledSpeed() < StandSpeed)
            weight.actor->IgnoreCollision(GetCollider(), true);
}

void Rope::OnLateFrame()
{
    if (!m_master)
        return;
    UpdateWeights();
    UpdateMesh(false);
    UpdateAttachments();
    UpdateAttachedNPCs();
}

void Rope::UpdateWeights()
{
    std::erase_if(m_weights, [](const Weight& weight) { return !weight.actor; });
    for (Weight& weight : m_weights) {
        float x = weight.actor->GetTransform().WorldPosition().x - GetTransform().WorldPosition().x;
        weight.interpolatedLocalPos = {x, InterpolateColliderHeightLocal(x / TotalWidth())};
        weight.contactDuration = float(Time::Now() - weight.contactStartTime);
    }
}

// Above what is touched, or pulled down to the nearest one who presses.
Vec2 Rope::TargetOf(const RopePoint& point) const
{
    Vec2 rest = point.colliderPos + Vec2{0, point.restingHeightAboveCollider};
    const Weight* nearest = nullptr;
    float nearestSqr = Infinity;
    for (const Weight& weight : m_weights)
        if (float sqr = (weight.interpolatedLocalPos - rest).SqrLength(); sqr < nearestSqr) {
            nearest = &weight;
            nearestSqr = sqr;
        }
    if (!nearest)
        return rest;
    return LerpUnclamped(rest, nearest->interpolatedLocalPos,
                         std::min(0.96f, deformStrength / std::max(nearestSqr, 1.0f)));
}

void Rope::UpdateMesh(bool forceUpdateMesh)
{
    // Beyond 2 it would swing further with every frame.
    float step = deformSpeed * Time::Delta();
    if (step > 2)
        step = 1;
    bool hasMoved = forceUpdateMesh;
    for (size_t i = 1; i + 1 < m_ropePoints.size(); i++) {
        RopePoint& point = m_ropePoints[i];
        Vec2 way = TargetOf(point) - point.dynamicLocalPos;
        if (way.SqrLength() <= 0.005f)
            continue;
        point.dynamicLocalPos += way * step;
        hasMoved = true;
    }
    if (!hasMoved)
        return;
    WriteMesh();
    m_lastModifiedTime = Time::Now();
}

void Rope::WriteMesh()
{
    m_strip.Resize(m_ropePoints.size(), 2);
    Mesh& mesh = m_strip.GetMesh();
    for (size_t i = 0; i < m_ropePoints.size(); i++) {
        Vec2 top = m_ropePoints[i].dynamicLocalPos;
        float share = top.x / std::max(TotalWidth(), 1.0f);
        float thickness =
            MathUtils::Ease(thicknessAtEdge, thicknessAtCentre, thicknessEaseType, std::min(share, 1 - share), 0.5f);
        mesh.positions[m_strip.Corner(i, 0)] = Vec3(top - Vec2{0, thickness});
        mesh.positions[m_strip.Corner(i, 1)] = Vec3(top);
        // The texture comes once between two points.
        mesh.uvs[m_strip.Corner(i, 0)] = {float(i), 0};
        mesh.uvs[m_strip.Corner(i, 1)] = {float(i), 1};
    }
    m_strip.Finish();
}

float Rope::TotalWidth() const { return m_master ? -m_slavePositionRelative.x : 0; }

float Rope::InterpolateDynamicHeightLocal(float xPercent) const
{
    if (m_ropePoints.size() < 2)
        return 0;
    float x = TotalWidth() * xPercent;
    size_t i = 0;
    while (i + 1 < m_ropePoints.size() && m_ropePoints[i].dynamicLocalPos.x < x)
        i++;
    Vec2 from = m_ropePoints[i > 0 ? i - 1 : 0].dynamicLocalPos, to = m_ropePoints[i].dynamicLocalPos;
    return Lerp(from.y, to.y, (x - from.x) / std::max(0.01f, to.x - from.x));
}

float Rope::InterpolateColliderHeightLocal(float xPercent) const
{
    if (m_ropePoints.size() < 2)
        return 0;
    int segments = int(m_ropePoints.size()) - 1;
    auto i = size_t(Clamp(int(std::floor(xPercent * float(segments))), 0, segments - 1));
    Vec2 from = m_ropePoints[i].colliderPos, to = m_ropePoints[i + 1].colliderPos;
    return Lerp(from.y, to.y, (TotalWidth() * xPercent - from.x) / std::max(0.01f, to.x - from.x));
}

// The middle of the rope's thickness at this place.
Vec3 Rope::CalculateAttachmentPosition(float xPercent) const
{
    if (!m_master)
        return GetTransform().WorldPosition();
    Vec3 left = m_master->GetTransform().WorldPosition() + m_slavePositionRelative;
    return {left.x + TotalWidth() * Clamp01(xPercent),
            left.y + InterpolateDynamicHeightLocal(xPercent) - thicknessAtCentre * 0.5f,
            GetTransform().WorldPosition().z};
}

Quat Rope::CalculateAttachmentRotation(float xPercent, float attachmentRadius) const
{
    float delta = std::max(0.01f, attachmentRadius / std::max(TotalWidth(), 1.0f));
    Vec3 left = CalculateAttachmentPosition(xPercent - delta), right = CalculateAttachmentPosition(xPercent + delta);
    return GeometryUtils::QuaternionFromUp(GeometryUtils::CalculateNormal(left.XY(), right.XY()));
}

void Rope::CreateAttachments()
{
    if (attachmentPrefabs.empty())
        return;
    float width = TotalWidth();
    int count = int(std::floor(Random::Range(minAttachmentDensity, maxAttachmentDensity) * width / 100));
    float padding = attachmentStartEndPadding / width;
    for (int i = 0; i < count; i++) {
        float place = !evenlySpaceAttachments ? Random::Value()
                      : count == 1            ? padding
                                              : padding + (1 - 2 * padding) * float(i) / float(count - 1);
        auto* attachment = TransformUtils::Spawn(Random::Pick(attachmentPrefabs).Get(), GetTransform().Parent());
        if (!attachment)
            continue;
        attachment->AttachToRope(*this, place);
        m_attachments.push_back(attachment);
    }
}

void Rope::CreateNPCs()
{
    for (const RopeNPCConfig& config : npcConfigs) {
        if (Random::Value() > config.spawnChance)
            continue;
        for (int count = config.spawnCount.GetRandomValue(); count > 0; count--)
            if (auto* npc = TransformUtils::Spawn(config.prefab.Get(), GetTransform().Parent())) {
                npc->AssignRope(*this, Random::Value());
                m_attachedNpcs.push_back(npc);
            }
    }
}

bool Rope::IsTouched(const RopeAttachment& attachment) const
{
    float x = attachment.GetTransform().WorldPosition().x - GetTransform().WorldPosition().x;
    return std::any_of(m_weights.begin(), m_weights.end(), [&](const Weight& weight) {
        // In a slow frame somebody may cover more than the attachment is wide: his whole way counts.
        float half = weight.actor->Velocity().x * Time::Delta() / 2;
        return weight.contactDuration >= attachmentTouchMinContactTime &&
               std::fabs(weight.interpolatedLocalPos.x - half - x) <= attachment.attachmentRadius + std::fabs(half);
    });
}

void Rope::UpdateAttachments()
{
    std::erase_if(m_attachments, [this](const Ref<RopeAttachment>& attachment) {
        if (!attachment)
            return true;
        attachment->OnRopeUpdate();
        if (!attachment->CanDetach() || !IsTouched(*attachment))
            return false;
        attachment->DetachFromRope();
        return true;
    });
}

void Rope::UpdateAttachedNPCs()
{
    // Those that have flown away look after themselves.
    std::erase_if(m_attachedNpcs, [](const Ref<RopeNPC>& npc) { return !npc || !npc->IsAttachedToRope(); });
    for (const Ref<RopeNPC>& npc : m_attachedNpcs)
        npc->OnRopeUpdate();
}

} // namespace vantrel
