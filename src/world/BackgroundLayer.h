// Far scenery that goes round and round behind the ride: what lies below an object slides by at a share of the camera's
// pace, and sinks a little when he rises.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class BackgroundLayer : public Component {
    COMPONENT(BackgroundLayer, Component)
public:
    // Once the camera is where it will be drawn from.
    static constexpr int FrameOrder = 110;

    float pace = 0.1f;
    float altitudePace = 0.1f;
    // Each thing comes again after so many units.
    float width = 600;
    // By itself, as clouds do.
    float drift = 0;

protected:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    struct Piece {
        Ref<Transform> transform;
        Vec3 position;
    };
    std::vector<Piece> m_pieces;
};

} // namespace vantrel
