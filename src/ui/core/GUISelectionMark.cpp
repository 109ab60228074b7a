#include "ui/core/GUISelectionMark.h"

#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "engine/picture/Screen.h"
#include "engine/system/Time.h"
#include "engine/tween/Ease.h"
#include "ui/core/GUIInput.h"
#include "ui/core/ScreenTransitionManager.h"

namespace vantrel {

FIELDS(GUISelectionMark, margin, breath, glideDuration)

void GUISelectionMark::OnCreated()
{
    m_sprite = GetComponent<Sprite>();
    m_sprite->SetAlpha(0);
}

// From pixels to the canvas: there the frame lies, even around something that stands in the world.
static Rect Around(Rect onScreen, float margin)
{
    float units = Interface::PixelSizeAdjustment();
    return {(onScreen.x - float(Screen::Width()) / 2) * units - margin,
            (onScreen.y - float(Screen::Height()) / 2) * units - margin, onScreen.width * units + margin * 2,
            onScreen.height * units + margin * 2};
}

void GUISelectionMark::OnLateFrame()
{
    float seconds = Time::UnscaledDelta();
    // What is chosen may lie under the cover, and the mark is in front of that.
    Object* selected = ScreenTransitionManager::IsRunning() ? nullptr : GUICustomInput::Framed();
    auto area = selected ? Interface::AreaOf(*selected) : std::nullopt;
    if (!area || area->width <= 0) {
        if (m_selected)
            m_lastSelected = std::exchange(m_selected, nullptr);
        m_sprite->SetAlpha(std::max(m_sprite->Alpha() - seconds * 8, 0.0f));
        // What slides away takes it along.
        if (auto last = m_lastSelected && m_sprite->Alpha() > 0 ? Interface::AreaOf(*m_lastSelected) : std::nullopt)
            Surround(Around(*last, margin));
        return;
    }
    if (m_selected.Get() != selected) {
        // On the first one it closes in from outside.
        m_from = m_selected ? m_place : Around(*area, 100);
        m_selected = selected;
        m_time = 0;
    }
    m_time += seconds;
    Rect wanted = Around(*area, margin + breath * Sin(float(Time::UnscaledNow()) * 300));
    float ratio = EaseRatio(Ease::QuadOut, m_time, glideDuration);
    m_sprite->SetAlpha(std::min(m_sprite->Alpha() + seconds * 8, 1.0f));
    Surround({Lerp(m_from.x, wanted.x, ratio), Lerp(m_from.y, wanted.y, ratio), Lerp(m_from.width, wanted.width, ratio),
              Lerp(m_from.height, wanted.height, ratio)});
}

void GUISelectionMark::Surround(Rect place)
{
    m_place = place;
    m_sprite->SetSize(int(place.width), int(place.height));
    GetTransform().SetWorldPosition({place.x + place.width / 2, place.y + place.height / 2, 0});
}

} // namespace vantrel
