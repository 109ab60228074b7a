// The highest combo that the player can reach, on the gauge of the ride.
#pragma once

#include "core/Common.h"
#include "engine/gui/Label.h"

namespace vantrel {

// Its stages go from the lowest combo to the highest, and one is shown at a time.
struct ComboGauge {
    // Gives the index of the stage that it shows.
    static int Show(const std::vector<Ref<Widget>>& stages, float ratio);
    static void Clear(const std::vector<Ref<Widget>>& stages);
    static void SetColour(const std::vector<Ref<Widget>>& stages, Color easy, Color hard);
    // What the player can reach, with its number.
    static void ShowMost(Label& label, const std::vector<Ref<Widget>>& stages, Color easy, Color hard);
};

class GUIMaxCombo : public Component {
    COMPONENT(GUIMaxCombo, Component)
public:
    Needed<Label> comboMaxLabel;
    std::vector<Ref<Widget>> comboFillRenderers;
    Color easyComboFillColour, hardComboFillColour;
    Ref<Object> hardComboAddonObject;

    void Refresh();

protected:
    void OnEnabled() override { Refresh(); }
};

} // namespace vantrel
