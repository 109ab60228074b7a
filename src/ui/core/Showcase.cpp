#include "ui/core/Showcase.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/gui/Widget.h"
#include "engine/object/App.h"
#include "engine/object/Game.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(Showcase, camera, screens)

void Showcase::OnStarted()
{
    const Object* shown = Content::Load<Object>(Game::Shown());
    if (!shown)
        return App::Quit(1);
    if (shown->GetComponentInChildren<Widget>(true))
        return ShowScreen(*shown);
    m_shown = Instantiate(shown, &GetObject());
}

void Showcase::ShowScreen(const Object& screen)
{
    Object& canvas = screens->GetObject();
    Object* copy = Instantiate(&screen, &canvas);
    copy->SetLayer(canvas.Layer(), true);
    // A part of a screen lies on the empty one that stands there.
    if (auto* opened = copy->GetComponent<GUIScreen>()) {
        screens->initialScreen = opened;
        for (const Ref<GUIPiece>& piece : opened->pieces)
            if (piece)
                Instantiate(&piece->GetObject(), &canvas);
    }
    canvas.SetActive(true);
}

// Everything has taken its place after a few frames.
void Showcase::OnLateFrame()
{
    if (!m_shown || ++m_framesSeen > 3)
        return;
    Bounds bounds = Bounds::Nothing();
    for (const Renderer* renderer : m_shown->GetComponentsInChildren<Renderer>())
        bounds.Add(renderer->GetBounds());
    if (bounds.IsNothing())
        return;
    Vec3 size = bounds.max - bounds.min;
    float halfHeight = 0.55f * std::max({size.y, size.x / camera->Aspect(), 1.0f});
    float distance = halfHeight / std::tan(camera->fieldOfView / 2 * DegToRad);
    Vec3 middle = (bounds.min + bounds.max) / 2;
    camera->GetTransform().SetWorldPosition({middle.x, middle.y, bounds.min.z - distance});
    camera->farPlane = 2 * distance + size.z + 100;
}

} // namespace vantrel
