// Many small things that fly: snow, spray, sparks, smoke.
#pragma once

#include "engine/picture/Renderer.h"
#include "engine/system/Range.h"

namespace engine {

struct Particle {
    // In the space of the system.
    Vec3 position;
    Vec3 velocity;
    Color color;
    float size = 1;
    // Degrees, and degrees a second.
    float rotation = 0;
    float spin = 0;
    float age = 0;
    float lifetime = 1;
};

struct ParticleBurst {
    RECORD(ParticleBurst)
    // Seconds after the start, and again with every loop, which lasts until the last of them.
    float time = 0;
    IntRange count{10, 10};
};

class ParticleSystem : public Renderer, PoseFollower {
    COMPONENT(ParticleSystem, Renderer)
public:
    enum class Shape { Point, Box, Sphere, Circle, Cone };
    enum class Space { Local, World };
    enum class Look { FacesCamera, Stretched, Flat };

    // What is emitted.
    float rate = 10;
    // For each unit that the object moves.
    float ratePerDistance = 0;
    std::vector<ParticleBurst> bursts;
    int maxCount = 500;
    float duration = 5;
    bool loops = true;
    bool playsAtStart = true;

    // Where and how it starts. A cone opens along the object's up.
    Shape shape = Shape::Point;
    Vec3 shapeSize{1, 1, 1};
    float coneAngle = 25;
    FloatRange speed{1, 1};
    FloatRange lifetime{1, 1};
    FloatRange startSize{1, 1};
    FloatRange startRotation{0, 0};
    FloatRange spin{0, 0};
    Color startColor;
    // Each gets one between the two.
    std::optional<Color> otherStartColor;
    // Share of the object's own movement.
    float inheritsVelocity = 0;

    // How it goes on.
    Vec3 force;
    // In multiples of the world's gravity, 9.81 downwards.
    float gravity = 0;
    float drag = 0;
    bool limitsVelocity = false;
    float velocityLimit = 10;
    Vec3 sway;
    float swayFrequency = 1;
    std::vector<float> sizeOverLife{1};
    std::vector<Color> colorOverLife{{}};

    Look look = Look::FacesCamera;
    // Seconds of flight that a stretched one is long.
    float stretch = 0.05f;
    bool usesUnscaledTime = false;

    // Particles that fly already stay where they are seen.
    void SetSpace(Space space);

    // Emission can stop while the living fly on.
    bool IsEmitting() const { return m_isEmitting; }
    void SetEmitting(bool isEmitting) { m_isEmitting = isEmitting; }
    void Play();
    void Stop();
    void Clear();
    bool IsPlaying() const { return m_isPlaying; }
    int Count() const { return int(m_particles.size()); }
    void Emit(int count);
    // Free to be changed.
    std::vector<Particle>& Particles() { return m_particles; }

    Bounds GetBounds() const override;

protected:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void Draw(DrawList& list, const Camera& camera) const override;
    void OnPoseSet() override {}
    void OnMoved(Vec3 offset) override;
    // Evenly along the way that the object has come.
    void Emit(int count, Vec3 way);
    void EmitFor(float seconds);
    void Advance(float seconds);

    Space m_space = Space::World;
    bool m_isEmitting = true;
    bool m_isPlaying = false;
    float m_time = 0;
    float m_owed = 0;
    Vec3 m_lastPosition;
    Vec3 m_ownVelocity;
    std::vector<Particle> m_particles;
};

} // namespace engine
