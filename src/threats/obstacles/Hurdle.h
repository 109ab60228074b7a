// Lines across the way that the hero is to pass.
#pragma once

#include "core/Common.h"
#include "core/WorldPoint.h"
#include "engine/system/Maths.h"

namespace vantrel {

// Flying through both lines is a jump over it. Goals watch for it.
class Hurdle : public Component {
    COMPONENT(Hurdle, Component)
public:
    std::string category;
    // Its first line counts only for a hero who is in a cave as the line is, or outside as it is.
    bool checkPlayerIsInsideCave = false;
    // All as the hurdle lies.
    Vec2 line1Start;
    Vec2 line1End{0, 10};
    bool useLine2 = true;
    Vec2 line2Start{10, 0};
    Vec2 line2End{10, 10};
    bool canHurdleMove = false;

    // Kept here for the goal that watches the hurdle.
    bool HasPlayerPerformedTrick = false;

    // In the order in which they were enabled.
    static const std::vector<Hurdle*>& Instances() { return *s_instances; }
    // Both ends of the first line, then of the second if there is one.
    const std::vector<WorldPoint>& GetWorldPoints();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static inline PerGame<std::vector<Hurdle*>> s_instances;
    std::vector<WorldPoint> m_worldPoints;
};

// Pays once for being passed, however high.
class Checkpoint : public Component {
    COMPONENT(Checkpoint, Component)
public:
    static constexpr int Score = 2500;

    static inline StaticEvent<> Passed;

protected:
    void OnEnabled() override { m_passed = false; }
    void OnFixedStep() override;

private:
    bool m_passed = false;
};

} // namespace vantrel
