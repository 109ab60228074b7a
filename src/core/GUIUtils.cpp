#include "core/GUIUtils.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "engine/gui/WorldText.h"
#include "engine/picture/Screen.h"
#include "engine/system/Log.h"

namespace vantrel {

FIELDS(SetUIRenderQueue, m_target, m_type, offset)

void SetUIRenderQueue::OnStarted()
{
    m_renderers.clear();
    m_lastQueue = 0;
    for (Renderer* renderer : GetObject().GetComponentsInChildren<Renderer>(true))
        m_renderers.push_back(renderer);
}

void SetUIRenderQueue::OnLateFrame()
{
    if (m_target)
        m_target->MakeRoomForModels();
    int drawn = m_target ? m_target->DrawQueue() : 0;
    if (drawn == 0) {
        if (!std::exchange(m_hasWarnedMissingTarget, true))
            Log::Warning("No target or draw call for SetUIRenderQueue: ", TransformUtils::GetPath(GetTransform()));
        return;
    }
    // A figure that has changed its clothes has new meshes.
    if (std::any_of(m_renderers.begin(), m_renderers.end(), [](const auto& one) { return !one; }))
        OnStarted();
    int queue = drawn + (m_type == RenderType::FRONT ? offset : -offset);
    if (std::exchange(m_lastQueue, queue) == queue)
        return;
    // Their own materials: the same model may stand in the world.
    for (const Ref<Renderer>& renderer : m_renderers)
        for (size_t i = 0; renderer && i < renderer->MaterialCount(); i++)
            if (renderer->SharedMaterial(i))
                renderer->OwnMaterial(i).queue = queue;
}

static Object* PutBeside(Widget* widget, const Object* prefab, Object* model, GUIUtils::RenderType side)
{
    if (!model)
        return nullptr;
    model->GetTransform().SetScale(1);
    // A template may know a place of its own.
    if (widget && !prefab->GetComponent<SetUIRenderQueue>()) {
        // What comes out of the pool still has the one of its last widget.
        auto* queue = model->GetComponent<SetUIRenderQueue>();
        if (!queue)
            queue = &model->AddComponent<SetUIRenderQueue>();
        queue->m_target = widget;
        queue->m_type = side;
    }
    return model;
}

static Transform* PlaceOf(Widget* widget) { return widget ? &widget->GetTransform() : nullptr; }

Object* GUIUtils::Instantiate(Object* prefab, Widget* parent, RenderType side)
{
    return PutBeside(parent, prefab, TransformUtils::Instantiate(prefab, PlaceOf(parent)), side);
}

Object* GUIUtils::Spawn(Object* prefab, Widget* parent, RenderType side)
{
    return PutBeside(parent, prefab, TransformUtils::Spawn(prefab, PlaceOf(parent)), side);
}

Vec2 GUIUtils::UISize()
{
    return Vec2{float(Screen::Width()), float(Screen::Height())} * Interface::PixelSizeAdjustment();
}
int GUIUtils::UIWidth() { return int(UISize().x); }
int GUIUtils::UIHeight() { return int(UISize().y); }
float GUIUtils::ScreenDPI() { return Screen::Dpi() > 0 ? Screen::Dpi() : 100; }

Vec3 GUIUtils::WorldToLocalPosition(const Camera& worldCamera, Vec3 worldPosition, const Transform& transform)
{
    const Camera* interface = Interface::GetCamera();
    if (!interface)
        return {};
    Vec3 place = worldCamera.WorldToViewport(worldPosition);
    place.z = std::fabs(interface->GetTransform().WorldPosition().z);
    Vec3 local = transform.FromWorld(interface->ViewportToWorld(place));
    return {local.x, local.y, 0};
}

Vec3 GUIUtils::WorldToLocalPosition(Vec3 worldPosition, const Transform& transform)
{
    const Camera* camera = *CameraUtils::WorldCamera;
    return camera ? WorldToLocalPosition(*camera, worldPosition, transform) : Vec3();
}

float FontUtils::GetNumericStringWidth(const WorldText& textMesh, int value)
{
    float digitWidth = 5 * textMesh.size;
    auto digits = int(Concat(value).size());
    return digitWidth * float(digits) + digitWidth / 2 * float((digits - 1) / 3);
}

bool CameraUtils::IsPointVisible(Vec3 position)
{
    const Camera* camera = *CameraUtils::WorldCamera;
    if (!camera)
        return false;
    Vec3 place = camera->WorldToViewport(position);
    return place.x >= 0 && place.x <= 1 && place.y >= 0 && place.y <= 1;
}

} // namespace vantrel
