// A stretch of ground along a line: what bodies ride on, and what is seen of it. Pieces of terrain are made of these.
#pragma once

#include "core/Common.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/Material.h"
#include "engine/picture/Strip.h"
#include "engine/system/Range.h"

namespace vantrel {

class GroundLine : public Component {
    COMPONENT(GroundLine, Component)
public:
    // The ground lies below the line; a roof lies above it.
    enum class Side { Below, Above };

    // From left to right; the line runs smoothly through them.
    std::vector<Vec2> nodes{{0, 0}, {100, -27}};
    // Rise for each unit of x at its two ends: what pieces agree on to join without a kink.
    float startSlope = -0.27f;
    float endSlope = -0.27f;
    // Metres from point to point. Wide segments leave corners in it, as rock has.
    float segmentWidth = 2;
    Side side = Side::Below;
    Ref<PhysicsMaterial2D> physicsMaterial;

    Ref<Material> material;
    // How far the surface reaches towards the viewer and away from him.
    float nearDepth = 2.5f;
    float farDepth = 16;
    float thickness = 100;
    // Height of the sea, as the object lies. Close above it the surface sinks towards it behind the line, as
    // shaders/coast/Shore.shader draws it. By default there is no sea.
    float seaLevel = -1000;

    // Points of the line, evenly spaced in x. Templates answer too.
    const std::vector<Vec2>& Points() const;
    // Height of the line at this x, as the object lies. Beyond an end it stays as it is there.
    float HeightAt(float x) const;
    // How much lower than the line the surface is this far behind it.
    float SinksBy(float x, float depth) const;
    std::string FindFault() const override;

protected:
    void OnCreated() override;

private:
    void MakeCollider();
    void MakeMesh();
    void SetPropsDown();

    mutable std::vector<Vec2> m_points;
    Strip m_surface;
};

} // namespace vantrel
