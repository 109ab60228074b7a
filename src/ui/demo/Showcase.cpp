#include "ui/demo/Showcase.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/gui/Widget.h"
#include "engine/object/App.h"
#include "engine/object/Game.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/run/HUDPieces.h"

namespace vantrel {

FIELDS(Showcase, camera, screens, turning)

void Showcase::OnStarted()
{
    const Object* shown = Content::Load<Object>(Game::Shown());
    if (!shown)
        return App::Quit(1);
    if (shown->GetComponentInChildren<Widget>(true))
        return ShowScreen(*shown);
    m_shown = Instantiate(shown, &GetObject());
    screens->GetObject().SetActive(true);
    turning->SetEnableTouch(true);
}

void Showcase::ShowScreen(const Object& screen)
{
    Object& canvas = screens->GetObject();
    Object* copy = Instantiate(&screen, &canvas);
    copy->SetLayer(canvas.Layer(), true);
    // Only a whole screen can be opened. A part of one lies on the empty sheet, which opens anyway.
    if (auto* opened = copy->GetComponent<GUIScreen>()) {
        screens->initialScreen = opened;
        for (const Ref<GUIPiece>& piece : opened->pieces)
            if (piece)
                Instantiate(&piece->GetObject(), &canvas);
    }
    canvas.SetActive(true);
}

void Showcase::OnLateFrame()
{
    if (!m_shown)
        return;
    // Everything has taken its place after a few frames.
    if (++m_framesSeen <= 3)
        Measure();
    if (m_distance == 0)
        return;
    GUITouchInteraction& touches = *turning->touchInteraction;
    Quat rotation = Quat::Euler(touches.DragY(), touches.DragX(), 0);
    float distance = m_distance * std::exp2(-touches.zoom);
    camera->GetTransform().SetWorldRotation(rotation);
    camera->GetTransform().SetWorldPosition(m_middle - rotation * Vec3(0, 0, distance));
}

void Showcase::Measure()
{
    Bounds bounds = Bounds::Nothing();
    for (const Renderer* renderer : m_shown->GetComponentsInChildren<Renderer>())
        bounds.Add(renderer->GetBounds());
    if (bounds.IsNothing())
        return;
    Vec3 size = bounds.max - bounds.min;
    float halfHeight = 0.55f * std::max({size.y, size.x / camera->Aspect(), 1.0f});
    m_middle = (bounds.min + bounds.max) / 2;
    m_distance = halfHeight / std::tan(camera->fieldOfView / 2 * DegToRad) + size.z / 2;
    camera->farPlane = 2 * (m_distance + size.Length()) + 100;
}

} // namespace vantrel
