// What stands or lies along the ground of a piece, again and again: firs, fences, lanterns, rows of coins. Where they
// are is the same each time; what varies draws for itself.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "engine/system/Range.h"

namespace vantrel {

class Clearings;
class GroundLine;

class PropRows : public Component {
    COMPONENT(PropRows, Component)
public:
    // Upright, or turned with the slope.
    enum class Along { Up, Ground };

    struct Row {
        RECORD(Row)
        // By turns.
        std::vector<Ref<Object>> prefabs;
        // Units between two of them. Between two bounds they seem to stand as they like.
        FloatRange every{10, 10};
        // Where along the ground the row begins and ends. 0 for `to` is the end of the ground.
        float from = 0;
        float to = 0;
        float height = 0;
        float depth = 0;
        Along along = Along::Up;
        // Side by side from end to end, each widened or narrowed from `every` until they fit.
        bool fill = false;
        // For things below the ground: how wide they are. Where a cliff would lay one open there is none.
        float buriedWidth = 0;
        // With `fill`: each is made this many times as high.
        FloatRange heights{1, 1};
    };

    std::vector<Row> rows;
    // Stand at the two ends of the ground and round it off.
    Ref<Object> beginPrefab, endPrefab;

    std::string FindFault() const override;
    // Takes away what grows into it, until the piece is used again.
    void Clear(const Bounds& room);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void SetUp(const Row& row, const GroundLine& ground, Clearings& clearings);
    void Fill(const Row& row, const GroundLine& ground, float end);
    // At a point of the ground, with this direction up.
    Transform& Place(Object* prefab, Vec2 at, Vec2 up, const Row& row);
    void SetDown(float share);

    Ref<Object> m_props;
};

// For huts, trains and the like that come by chance where firs stand already: none grows through them.
class PropRowGap : public Component {
    COMPONENT(PropRowGap, Component)
protected:
    void OnEnabled() override;
};

} // namespace vantrel
