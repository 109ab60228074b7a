// Lets the picture of a surface flow.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace engine {
class Renderer;
}

namespace vantrel {

class UVScroller : public Component {
    COMPONENT(UVScroller, Component)
public:
    // Of the whole picture, a second.
    Vec2 speed;
    bool useRealTime = false;
    bool wrap = false;
    int materialIndex = 0;

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    Ref<Renderer> m_renderer;
    size_t m_index = 0;
};

} // namespace vantrel
