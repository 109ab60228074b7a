// Clouds far behind everything. They drift to the left and come again on the right. The plane spans -0.5..0.5 of its
// own size, which is also the measure of all its distances.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class SkyPlane : public Component {
    COMPONENT(SkyPlane, Component)
public:
    // After the sea or the ground that it hangs on has moved.
    static constexpr int FrameOrder = 125;

    struct CloudLayer {
        RECORD(CloudLayer)
        std::vector<Ref<Object>> prefabs;
        float minSeparation = 100;
        float maxSeparation = 200;
        // From its lower edge to its upper one.
        float minHeight = 0.75f;
        float maxHeight = 0.75f;
        float moveSpeed = 100;
        float depthOffset = -200;
        float scale = 1;

    private:
        friend class SkyPlane;
        std::vector<Ref<Transform>> m_instances;
        float m_minPosX = 0;
        float m_maxPosX = 0;
    };

    static Ref<SkyPlane> Instance() { return *s_instance; }

    std::vector<CloudLayer> cloudLayers;

    std::string FindFault() const override;

protected:
    void OnCreated() override { s_instance = this; }
    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override;

private:
    void GenerateLayer(CloudLayer& layer);

    static inline PerGame<Ref<SkyPlane>> s_instance;
};

} // namespace vantrel
