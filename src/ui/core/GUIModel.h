// A figure in the interface: what is sold, given or ridden.
#pragma once

#include "engine/system/Range.h"
#include "presentation/models/ModelRenderer.h"

namespace engine {
class Ribbon;
class Widget;
} // namespace engine

namespace vantrel {

class GUIModel : public Component {
    COMPONENT(GUIModel, Component)
public:
    // After its widget has moved.
    static constexpr int FrameOrder = 250;

    // Decorations that SetEffectsEnabled switches.
    std::vector<Ref<Object>> effects;
    // How much nearer to the interface's camera it is drawn, with UseCameraDepthOffset.
    float cameraDepthOffset = 100;
    // In its own space: what a pedestal fits ice and shadow to.
    Vector3Range localBounds;
    // Moves it so that it stands in the middle.
    Vec3 pivotOffset;
    bool UseCameraDepthOffset = false;

    void SetEffectsEnabled(bool value);
    void SetBasicAnimationEnabled(bool value);
    // In a block of ice nothing moves, and scarves hang, short enough to stay in it.
    void SetFrozen(bool isFrozen);
    void SetLookAtEnabled(bool value);
    void SetBool(std::string_view parameter, bool value);
    void SetInteger(std::string_view parameter, int value);
    void SendEvents(const ModelRenderer::ModelEvents& modelEvents);
    void SendVOEvent2D(VOEvent voEvent, bool ignoreChance);
    // In the world.
    Bounds CalculateBounds() const;
    // What `localBounds` says, or measured where content leaves it empty.
    Bounds LocalBounds() const;
    // Called on a template: makes a copy below the widget, in front of it.
    GUIModel* Instantiate(Widget* modelNode) const;
    // Makes a copy below a node that isn't a widget, and draws it in the node's layer and order.
    GUIModel* InstantiateAt(Transform& node) const;
    void AdjustPositionForCamera();

protected:
    void OnLateFrame() override { AdjustPositionForCamera(); }

private:
    const std::vector<ModelRenderer*>& Renderers();
    // Not at once: a new figure has its first pose after a frame.
    void HoldPose() { SetBasicAnimationEnabled(false); }

    struct HangingRibbon {
        Ref<Ribbon> ribbon;
        Vec3 wind;
        float flutter;
        float length;
    };

    std::vector<ModelRenderer*> m_modelRenderers;
    // How the scarves were before they were frozen.
    std::vector<HangingRibbon> m_hangingRibbons;
};

} // namespace vantrel
