// Brings content/demo/Lists to life: fills its lists, turns its pages, and tells its small parts what to do, in turns.
#pragma once

#include "core/Common.h"
#include "engine/object/Object.h"

namespace engine {
class Widget;
}

namespace vantrel {

class GUICoverFlow;
class GUIElementList;
class GUIMirrorFlip;
class GUINewSticker;
class GUINotificationIndicator;

class GUIWidgetDemo : public Component {
    COMPONENT(GUIWidgetDemo, Component)
public:
    // Each row has a list of marks in it.
    Ref<GUIElementList> rows;
    Ref<GUICoverFlow> pageFlow;
    std::vector<Ref<Object>> pages;
    Ref<GUIMirrorFlip> mirrored;
    Ref<GUINewSticker> sticker;
    Ref<GUINotificationIndicator> indicator;
    // Comes and goes, and grows wider and narrower.
    Ref<Widget> changing;
    float interval = 2.5f;

protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    void TakeTurn();
    void FillRows(int count);

    int m_turn = 0;
};

} // namespace vantrel
