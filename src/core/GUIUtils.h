// Between the game and its interface.
#pragma once

#include "core/Common.h"
#include "engine/gui/Label.h"
#include "engine/gui/Panel.h"
#include "engine/picture/Camera.h"

namespace engine {
class WorldText;
}

namespace vantrel {

// Draws the renderers of an object right before or behind a widget.
class SetUIRenderQueue : public Component {
    COMPONENT(SetUIRenderQueue, Component)
public:
    enum class RenderType { FRONT, BACK };
    static constexpr int FrameOrder = Panel::FrameOrder + 1;

    Ref<Widget> m_target;
    RenderType m_type = RenderType::FRONT;
    // Of several models at one widget, the one with the higher number is farther from it.
    int offset = 1;

protected:
    void OnStarted() override;
    void OnLateFrame() override;

private:
    std::vector<Ref<Renderer>> m_renderers;
    int m_lastQueue = 0;
    bool m_hasWarnedMissingTarget = false;
};

struct GUIUtils {
    static std::string GetTermTranslation(std::string_view term) { return Language::Translate(term); }
    template <class... Args>
    static std::string GetTermTranslation(std::string_view term, const Args&... args)
    {
        return Language::Translate(term, args...);
    }
    // Follows the language from then on.
    template <class... Args>
    static void SetTerm(Label& label, std::string_view term, const Args&... args)
    {
        label.SetTerm(term, {FormatValue(args)...});
    }
    using RenderType = SetUIRenderQueue::RenderType;
    // A model in the interface, in front of a widget or behind it. Spawn takes it from the pool.
    static Object* Instantiate(Object* prefab, Widget* parent, RenderType side = RenderType::FRONT);
    static Object* Spawn(Object* prefab, Widget* parent, RenderType side = RenderType::FRONT);

    static int UIWidth();
    static int UIHeight();
    static Vec2 UISize();
    // Dots per inch, 100 when the screen doesn't tell.
    static float ScreenDPI();
    // Where something in the world is seen, in the space of an interface object.
    static Vec3 WorldToLocalPosition(const Camera& worldCamera, Vec3 worldPosition, const Transform& transform);
    static Vec3 WorldToLocalPosition(Vec3 worldPosition, const Transform& transform);
};

struct FontUtils {
    // Between thousands there is a gap of half a digit. Only for values above 0.
    static float GetNumericStringWidth(const WorldText& textMesh, int value);
};

struct CameraUtils {
    // The one that sees the world, if there is any.
    static inline PerGame<Ref<Camera>> WorldCamera;
    // Within the picture, however deep. False without a camera.
    static bool IsPointVisible(Vec3 position);
};

} // namespace vantrel
