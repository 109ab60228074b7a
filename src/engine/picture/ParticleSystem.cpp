#include "engine/picture/ParticleSystem.h"

#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
#include "engine/picture/DrawList.h"
#include "engine/system/Time.h"

namespace engine {

FIELDS(ParticleBurst, time, count)
FIELDS(ParticleSystem, rate, ratePerDistance, bursts, maxCount, duration, loops, playsAtStart, shape, shapeSize,
       coneAngle, speed, lifetime, startSize, startRotation, spin, startColor, otherStartColor, inheritsVelocity, force,
       gravity, drag, limitsVelocity, velocityLimit, sway, swayFrequency, sizeOverLife, colorOverLife, look, stretch,
       usesUnscaledTime, m_space, m_isEmitting)

namespace {

// Evenly spaced values over a life.
template <class T>
T ValueAt(const std::vector<T>& values, float share)
{
    if (values.size() < 2)
        return values.empty() ? T{} : values[0];
    float place = Clamp01(share) * float(values.size() - 1);
    size_t index = std::min(size_t(place), values.size() - 2);
    float t = place - float(index);
    return values[index] * (1 - t) + values[index + 1] * t;
}

// Effects never touch the chance that worlds are made of.
struct OwnChance {
    OwnChance() : kept(Random::GetState()) { Random::SetState(s_state); }
    ~OwnChance()
    {
        s_state = Random::GetState();
        Random::SetState(kept);
    }
    Random::State kept;
    static inline Random::State s_state;
};

} // namespace

void ParticleSystem::OnEnabled()
{
    Renderer::OnEnabled();
    GetTransform().AddFollower(*this);
    m_particles.clear();
    m_particles.reserve(size_t(std::max(maxCount, 0)));
    m_isPlaying = false;
    if (playsAtStart)
        Play();
}

void ParticleSystem::OnDisabled()
{
    GetTransform().RemoveFollower(*this);
    Renderer::OnDisabled();
}

void ParticleSystem::Play()
{
    if (std::exchange(m_isPlaying, true))
        return;
    m_time = 0;
    m_owed = 0;
    m_lastPosition = GetTransform().WorldPosition();
}

void ParticleSystem::Stop() { m_isPlaying = false; }

void ParticleSystem::Clear() { m_particles.clear(); }

void ParticleSystem::SetSpace(Space space)
{
    if (std::exchange(m_space, space) == space)
        return;
    Transform& transform = GetTransform();
    for (Particle& particle : m_particles) {
        bool toWorld = space == Space::World;
        particle.position = toWorld ? transform.ToWorld(particle.position) : transform.FromWorld(particle.position);
        particle.velocity =
            toWorld ? transform.DirectionToWorld(particle.velocity) : transform.DirectionFromWorld(particle.velocity);
    }
}

void ParticleSystem::OnMoved(Vec3 offset)
{
    m_lastPosition += offset;
    if (m_space == Space::World)
        for (Particle& particle : m_particles)
            particle.position += offset;
}

void ParticleSystem::Emit(int count) { Emit(count, {}); }

void ParticleSystem::Emit(int count, Vec3 way)
{
    OwnChance chance;
    Transform& transform = GetTransform();
    for (int i = 0; i < count && int(m_particles.size()) < maxCount; i++) {
        Vec3 place, direction = Vec3::Up;
        switch (shape) {
        case Shape::Point: break;
        case Shape::Box:
            place =
                Vec3{Random::Range(-0.5f, 0.5f), Random::Range(-0.5f, 0.5f), Random::Range(-0.5f, 0.5f)} * shapeSize;
            break;
        case Shape::Sphere:
            direction = Random::OnUnitSphere();
            place = direction * shapeSize * (0.5f * std::cbrt(Random::Value()));
            break;
        case Shape::Circle: {
            Vec2 flat = Random::InsideUnitCircle();
            place = Vec3{flat.x, 0, flat.y} * shapeSize * 0.5f;
            break;
        }
        case Shape::Cone: {
            Vec2 flat = Random::InsideUnitCircle();
            float slope = std::tan(std::min(coneAngle, 89.0f) * DegToRad);
            place = Vec3{flat.x, 0, flat.y} * shapeSize * 0.5f;
            direction = Vec3{flat.x * slope, 1, flat.y * slope}.Normalized();
            break;
        }
        }
        Particle particle;
        particle.position = place;
        particle.velocity = direction * speed.GetRandomValue();
        if (m_space == Space::World) {
            particle.position = transform.ToWorld(place) - way * (float(i) / float(count));
            particle.velocity = transform.DirectionToWorld(particle.velocity) + m_ownVelocity * inheritsVelocity;
        }
        particle.lifetime = std::max(lifetime.GetRandomValue(), 0.01f);
        particle.size = startSize.GetRandomValue();
        particle.rotation = startRotation.GetRandomValue();
        particle.spin = spin.GetRandomValue();
        particle.color = otherStartColor ? Lerp(startColor, *otherStartColor, Random::Value()) : startColor;
        m_particles.push_back(particle);
    }
}

void ParticleSystem::EmitFor(float seconds)
{
    Vec3 position = GetTransform().WorldPosition();
    Vec3 way = position - std::exchange(m_lastPosition, position);
    m_ownVelocity = seconds > 0 ? way / seconds : Vec3();
    if (!m_isPlaying)
        return;
    float before = m_time;
    m_time += seconds;
    if (m_isEmitting) {
        m_owed += rate * seconds + ratePerDistance * way.Length();
        int whole = int(m_owed);
        m_owed -= float(whole);
        Emit(whole, way);
        for (const ParticleBurst& burst : bursts)
            if (burst.time >= before && burst.time < m_time)
                Emit(burst.count.GetRandomValue());
    }
    float end = duration;
    for (const ParticleBurst& burst : bursts)
        end = std::max(end, std::nextafter(burst.time, INFINITY));
    if (m_time >= end) {
        if (loops)
            m_time = 0;
        else
            Stop();
    }
}

void ParticleSystem::Advance(float seconds)
{
    Vec3 pull = force + Vec3{0, -9.81f * gravity, 0};
    float now = float(std::fmod(usesUnscaledTime ? Time::UnscaledNow() : Time::Now(), 3600));
    for (Particle& particle : m_particles) {
        particle.age += seconds;
        particle.velocity += pull * seconds;
        particle.velocity *= 1 / (1 + drag * seconds);
        if (limitsVelocity && particle.velocity.Length() > velocityLimit)
            particle.velocity = particle.velocity.Normalized() * velocityLimit;
        particle.position += particle.velocity * seconds;
        // No two sway together: the phase comes from each one's lifetime.
        if (sway != Vec3())
            particle.position += sway * (std::sin(now * swayFrequency * 2 * Pi + particle.lifetime * 40) * seconds);
        particle.rotation += particle.spin * seconds;
    }
    std::erase_if(m_particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });
}

void ParticleSystem::OnFrame()
{
    float seconds = usesUnscaledTime ? Time::UnscaledDelta() : Time::Delta();
    Advance(seconds);
    EmitFor(seconds);
}

Bounds ParticleSystem::GetBounds() const
{
    Vec3 own = GetTransform().WorldPosition();
    Bounds bounds{own, own};
    // Particles reach half their diagonal beyond their places, and are taken at their largest.
    float growth = sizeOverLife.empty() ? 0 : *std::max_element(sizeOverLife.begin(), sizeOverLife.end());
    float reach = 0;
    for (const Particle& particle : m_particles) {
        bounds.Add(m_space == Space::World ? particle.position : GetTransform().ToWorld(particle.position));
        float length = look == Look::Stretched ? particle.velocity.Length() * stretch / 2 : 0;
        reach = std::max(reach, particle.size * growth * 0.71f + length);
    }
    return {bounds.min - Vec3::One * reach, bounds.max + Vec3::One * reach};
}

void ParticleSystem::Draw(DrawList& list, const Camera& camera) const
{
    const Material* material = SharedMaterial();
    if (!material || m_particles.empty())
        return;
    static std::vector<Vertex> vertices;
    static std::vector<uint32_t> triangles;
    vertices.clear();
    triangles.clear();
    const Transform& transform = GetTransform();
    Quat view = camera.GetTransform().WorldRotation();
    Vec3 screenRight = view * Vec3::Right, screenUp = view * Vec3::Up, forward = view * Vec3::Forward;
    Vec3 center;
    for (const Particle& particle : m_particles) {
        float share = particle.age / particle.lifetime;
        Vec3 at = m_space == Space::World ? particle.position : transform.ToWorld(particle.position);
        float half = particle.size * ValueAt(sizeOverLife, share) / 2;
        Vec3 right, up;
        if (look == Look::Stretched) {
            Vec3 velocity = m_space == Space::World ? particle.velocity : transform.DirectionToWorld(particle.velocity);
            up = velocity * (stretch / 2) + velocity.Normalized() * half;
            right = Cross(velocity, forward).Normalized() * half;
        } else {
            float sin = Sin(particle.rotation) * half, cos = Cos(particle.rotation) * half;
            Vec3 x = look == Look::Flat ? Vec3::Right : screenRight;
            Vec3 y = look == Look::Flat ? Vec3::Forward : screenUp;
            right = x * cos + y * sin;
            up = y * cos - x * sin;
        }
        Color32 tint = particle.color * ValueAt(colorOverLife, share) * color;
        auto first = uint32_t(vertices.size());
        vertices.push_back({at - right - up, {}, {0, 0}, tint});
        vertices.push_back({at - right + up, {}, {0, 1}, tint});
        vertices.push_back({at + right + up, {}, {1, 1}, tint});
        vertices.push_back({at + right - up, {}, {1, 0}, tint});
        triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
        center += at;
    }
    list.Add(vertices, triangles, *material, center / float(m_particles.size()));
}

} // namespace engine
