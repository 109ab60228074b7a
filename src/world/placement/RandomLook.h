// Things that look a little different each time they are switched on. What is spawned draws from the stream of what
// spawns it, so that a run's things come again with its chance.
#pragma once

#include "core/Common.h"
#include "engine/system/Range.h"

namespace engine {
class Texture;
}

namespace vantrel {

// All of them start from the pose that the template gave.
class RandomOffset : public Component {
    COMPONENT(RandomOffset, Component)
public:
    Vector3Range offsetRange;

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    Vec3 m_initialPosition;
};

class RandomRotation : public Component {
    COMPONENT(RandomRotation, Component)
public:
    Vec3 axis = Vec3::Up;
    float minRotation = 0;
    float maxRotation = 360;

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    Quat m_initialRotation;
};

class RandomEulerRotation : public Component {
    COMPONENT(RandomEulerRotation, Component)
public:
    Vector3Range rotationRange{{0, -180, 0}, {0, 180, 0}};

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    Quat m_initialRotation;
};

class RandomScale : public Component {
    COMPONENT(RandomScale, Component)
public:
    FloatRange scale{1, 1.25f};

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    Vec3 m_initialScale;
};

class RandomTexture : public Component {
    COMPONENT(RandomTexture, Component)
public:
    std::vector<Ref<Texture>> textures;

    std::string FindFault() const override;

protected:
    void OnEnabled() override;
};

} // namespace vantrel
