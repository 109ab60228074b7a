#include "threats/chasers/Tornado.h"

#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Time.h"
#include "player/Actor.h"
#include "presentation/camera/MainCamera.h"
#include "threats/ThreatDestroyable.h"

namespace vantrel {

FIELDS(TornadoWhirl, spinSpeedMin, spinSpeedMax, tiltMin, tiltMax, mesh, textureOffsetStart, textureOffsetEnd,
       lifetimeMin, lifetimeMax, movePower)
FIELDS(Tornado::SpineNode, position, size)
FIELDS(Tornado, destroyDistanceTolerance, destroyHeightBelowTolerance, destroyHeightAboveTolerance, liftAxisRadiusSpeed,
       liftVerticalSpeedRange, liftVerticalAlignmentFilter, liftAxisAngularSpeedRange, liftSelfAngularVelocityRange,
       liftLaunchAxisAngle, launchConeHeightRatio, launchDespawnCameraOffsetZ, launchDespawnBackgroundOffsetZ,
       windMinHeightAboveGround, windParticles, windPushAcceleration, cone, coneHeightMin, coneHeightDefault,
       coneHeightMax, coneHeightAcceleration, coneVisualHeight, coneGroundEffects, spineNodes, rotationSpeed,
       coneRenderer, coneTextureSpeed, whirlPrefab, whirlIntervalMin, whirlIntervalMax)

TornadoDebris::TornadoDebris(ThreatDestroyable& destroyable, const Tornado& tornado)
    : LiftedProp(destroyable),
      m_liftAxisRadiusSpeed(tornado.liftAxisRadiusSpeed.GetRandomValue()),
      m_liftAxisAngularSpeedRad(tornado.liftAxisAngularSpeedRange.GetRandomValue() * DegToRad),
      m_liftVerticalSpeed(tornado.liftVerticalSpeedRange.GetRandomValue()),
      m_liftSelfAngularVelocity(tornado.liftSelfAngularVelocityRange.GetRandomValue())
{
    Vec3 from = destroyable.TargetPos() - tornado.GetTransform().WorldPosition();
    m_liftAxisRadius = std::max(std::fabs(from.x), tornado.destroyDistanceTolerance);
    m_liftAxisAngleRad = from.x > 0 ? 0 : Pi;
    m_liftVerticalOffset = from.y;
}

Vec3 TornadoDebris::Circle(const Tornado& tornado)
{
    float seconds = Time::Delta();
    m_liftVerticalOffset += m_liftVerticalSpeed * seconds;
    m_liftAxisRadius += m_liftAxisRadiusSpeed * seconds;
    m_liftAxisAngleRad += m_liftAxisAngularSpeedRad * seconds;
    float y = Lerp(m_target->WorldPosition().y, tornado.cone->WorldPosition().y + m_liftVerticalOffset,
                   tornado.liftVerticalAlignmentFilter * seconds);
    Vec3 middle = tornado.GetSpineIntersectPosition(y);
    float sin = std::sin(m_liftAxisAngleRad), cos = std::cos(m_liftAxisAngleRad);
    if (m_liftVerticalOffset > tornado.ConeHeight() + tornado.launchConeHeightRatio &&
        tornado.liftLaunchAxisAngle.IsInRange(DeltaAngle(m_liftAxisAngleRad * RadToDeg, 180))) {
        float speed = m_liftAxisAngularSpeedRad * m_liftAxisRadius;
        m_launchVelocity = {-speed * sin, m_liftVerticalSpeed, speed * cos};
        m_liftSelfAngularVelocity = m_liftSelfAngularVelocity * 2;
        m_hasLaunched = true;
    }
    return {middle.x + cos * m_liftAxisRadius, y, middle.z + sin * m_liftAxisRadius};
}

bool TornadoDebris::Run(const Tornado& tornado)
{
    if (!IsHeld())
        return false;
    Vec3 position;
    if (m_hasLaunched) {
        position = m_target->WorldPosition() + m_launchVelocity * Time::Delta();
        const MainCamera* camera = MainCamera::Instance();
        if ((camera && position.z <= camera->GetTransform().WorldPosition().z + tornado.launchDespawnCameraOffsetZ) ||
            position.z >= tornado.launchDespawnBackgroundOffsetZ) {
            m_destroyable->Despawn();
            return false;
        }
    } else {
        position = Circle(tornado);
    }
    m_target->SetWorldPose(position,
                           m_target->WorldRotation() * Quat::Euler(m_liftSelfAngularVelocity * Time::Delta()));
    return true;
}

std::string TornadoWhirl::FindFault() const
{
    return lifetimeMin > 0 && lifetimeMax > 0 ? "" : "lifetimeMin, lifetimeMax: above 0";
}

void TornadoWhirl::OnEnabled()
{
    m_life = {};
    m_life.spinSpeed = Random::Range(spinSpeedMin, spinSpeedMax);
    m_life.tilt = Random::Range(tiltMin, tiltMax);
    m_life.lifetime = Random::Range(lifetimeMin, lifetimeMax);
}

bool TornadoWhirl::Run(const Tornado& tornado)
{
    m_life.timer += Time::Delta();
    float progress = m_life.timer / m_life.lifetime;
    if (progress >= 1)
        return false;
    if (mesh && mesh->MaterialCount() > 0)
        mesh->OwnMaterial().textureOffset = Lerp(textureOffsetStart, textureOffsetEnd, progress);
    m_life.spin += m_life.spinSpeed * Time::Delta();
    Vec3 position;
    float size = 1;
    tornado.GetSpineLocalPositionAndSize(std::pow(progress, movePower), position, size);
    GetTransform().SetRotation(Quat::Euler(0, m_life.spin, m_life.tilt));
    GetTransform().SetPosition(position);
    GetTransform().SetScale(size);
    return true;
}

std::string Tornado::FindFault() const
{
    if (spineNodes.empty())
        return "spineNodes: at least one";
    for (size_t i = 1; i < spineNodes.size(); i++)
        if (spineNodes[i].position.y <= spineNodes[i - 1].position.y)
            return "spineNodes: each higher than the one before";
    if (coneVisualHeight <= 0)
        return "coneVisualHeight: above 0";
    return Super::FindFault();
}

void Tornado::OnCreated()
{
    Super::OnCreated();
    s_instance = this;
    m_spineWorldPositions.resize(spineNodes.size());
    m_coneHeight = coneHeightDefault;
}

void Tornado::OnDestroyed()
{
    for (const Ref<TornadoWhirl>& whirl : m_whirls)
        Pool::Despawn(whirl.Get());
}

bool Tornado::Contains(Vec3 position) const
{
    Vec3 from = position - GetTransform().WorldPosition();
    return std::fabs(from.x) <= destroyDistanceTolerance && from.y >= -destroyHeightBelowTolerance &&
           from.y <= m_coneHeight + destroyHeightAboveTolerance;
}

Vec3 Tornado::GetCameraTarget() const { return cone->WorldPosition(); }

void Tornado::OnLiftDestroyable(ThreatDestroyable& prop)
{
    // One that the pool has brought back flies anew.
    std::erase_if(m_debrisList, [&](const TornadoDebris& debris) { return debris.Destroyable() == &prop; });
    m_debrisList.emplace_back(prop, *this);
}

void Tornado::OnUpdate()
{
    Super::OnUpdate();
    if (Time::Delta() == 0)
        return;
    UpdateCone();
    UpdateWhirls();
    for (size_t i = 0; i < m_spineWorldPositions.size(); i++)
        m_spineWorldPositions[i] = cone->ToWorld(spineNodes[i].position);
    UpdateWind();
    std::erase_if(m_debrisList, [this](TornadoDebris& debris) { return !debris.Run(*this); });
}

// As it travels on, the funnel is pressed down, and rises again like a spring.
void Tornado::UpdateCone()
{
    float seconds = Time::Delta();
    m_coneHeight -= m_lastHeightDelta;
    if (m_coneHeight < coneHeightMin) {
        m_coneHeight = coneHeightMin;
        m_coneHeightSpeed = std::max(m_coneHeightSpeed, 0.0f);
    } else if (m_coneHeight > coneHeightMax) {
        m_coneHeight = coneHeightMax;
        m_coneHeightSpeed = std::min(m_coneHeightSpeed, 0.0f);
    }
    if (m_coneHeight != coneHeightDefault) {
        m_coneHeightSpeed += Sign(coneHeightDefault - m_coneHeight) * coneHeightAcceleration * seconds;
        m_coneHeight += m_coneHeightSpeed * seconds;
        if (m_coneHeightSpeed < 0 ? m_coneHeight <= coneHeightDefault : m_coneHeight >= coneHeightDefault)
            m_coneHeight = coneHeightDefault;
    }
    if (m_coneHeight == coneHeightDefault)
        m_coneHeightSpeed = 0;
    Vec3 position = GetTransform().WorldPosition();
    cone->SetWorldPosition(position);
    if (coneGroundEffects)
        coneGroundEffects->SetWorldPosition(position);
    cone->SetScale({1, m_coneHeight / coneVisualHeight, 1});
    cone->Rotate({0, rotationSpeed * seconds, 0});
}

void Tornado::UpdateWhirls()
{
    m_timeToNextWhirl -= Time::Delta();
    if (m_timeToNextWhirl > 0)
        return;
    if (TornadoWhirl* whirl = TransformUtils::Spawn(whirlPrefab.Get(), cone.Get()))
        m_whirls.push_back(whirl);
    m_timeToNextWhirl = Random::Range(whirlIntervalMin, whirlIntervalMax);
}

void Tornado::UpdateWind()
{
    if (!windParticles)
        return;
    Vec3 position = GetTransform().WorldPosition();
    PhysicsManager* physics = PhysicsManager::Instance();
    float height =
        position.y - (physics ? physics->GetLowestDynamicHeight(position.x) : std::nullopt).value_or(position.y);
    bool isInAir = height > windMinHeightAboveGround;
    windParticles->SetEmitting(isInAir);
    if (isInAir) {
        windParticles->GetTransform().SetPosition({0, -height / 2, 0});
        windParticles->GetTransform().SetScale({1, height, 1});
    }
}

void Tornado::OnLateUpdate()
{
    if (coneRenderer && coneRenderer->MaterialCount() > 0)
        coneRenderer->OwnMaterial().textureOffset += coneTextureSpeed * Time::Delta();
    std::erase_if(m_whirls, [this](const Ref<TornadoWhirl>& whirl) {
        bool isOver = !whirl || !whirl->Run(*this);
        if (isOver)
            Pool::Despawn(whirl.Get());
        return isOver;
    });
}

void Tornado::OnFixedUpdate()
{
    Super::OnFixedUpdate();
    Vec3 position = GetTransform().WorldPosition();
    for (Actor* actor : Actor::AllActors()) {
        Vec3 from = actor->GetTransform().WorldPosition() - position;
        if (from.x < 0 && from.y < m_coneHeight)
            actor->SetVelocity(actor->Velocity() + Vec2{windPushAcceleration * Time::Delta(), 0});
    }
}

void Tornado::GetSpineLocalPositionAndSize(float progress, Vec3& position, float& size) const
{
    float place = std::max(0.0f, progress) * float(spineNodes.size() - 1);
    size_t i = size_t(place);
    if (i + 1 >= spineNodes.size()) {
        position = spineNodes.back().position;
        size = spineNodes.back().size;
        return;
    }
    float share = place - float(i);
    position = Lerp(spineNodes[i].position, spineNodes[i + 1].position, share);
    size = Lerp(spineNodes[i].size, spineNodes[i + 1].size, share);
}

Vec3 Tornado::GetSpineIntersectPosition(float y) const
{
    const std::vector<Vec3>& points = m_spineWorldPositions;
    for (size_t i = 1; i < points.size(); i++)
        if (points[i].y >= y)
            return Lerp(points[i - 1], points[i], (y - points[i - 1].y) / (points[i].y - points[i - 1].y));
    return {points.back().x, y, points.back().z};
}

} // namespace vantrel
