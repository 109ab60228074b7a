// An egg that swims between the worlds of the map round Easter. Finding it brings some coins, once.
#pragma once

#include "core/ScreenEvents.h"
#include "ui/core/GUIButton.h"

namespace vantrel {

class GUIMap;

class GUIButton_MapEasterEgg : public GUIButton {
    COMPONENT(GUIButton_MapEasterEgg, GUIButton)
public:
    // The egg is there only while this flag is set.
    std::string onlineFlag = "easter";
    std::string transactionId = "easteregg_1234";
    int coins = 25;
    Ref<Object> collectEffect;

    static constexpr auto& Collected = ScreenEvents::MapEasterEggCollected;

    // Lies over the map's "egg" from now on, if there is one to be found.
    void Follow(GUIMap& map);

protected:
    void OnLateFrame() override;

private:
    void DoClick() override;
    void Show(bool isThere);

    Ref<GUIMap> m_map;
};

} // namespace vantrel
