#include "ui/core/GUIModel.h"

#include "core/GUIUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/Ribbon.h"
#include "engine/figures/Skin.h"
#include "presentation/effects/Hover.h"
#include "presentation/effects/TextureMovers.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(GUIModel, effects, cameraDepthOffset, localBounds, pivotOffset)

const std::vector<ModelRenderer*>& GUIModel::Renderers()
{
    // What a figure wears follows the mesh of its wearer, and is told everything through it.
    if (m_modelRenderers.empty())
        for (ModelRenderer* renderer : GetObject().GetComponentsInChildren<ModelRenderer>(true))
            if (!ModelMesh::WearerOf(renderer->GetObject()))
                m_modelRenderers.push_back(renderer);
    return m_modelRenderers;
}

void GUIModel::SetEffectsEnabled(bool value)
{
    for (const Ref<Object>& effect : effects)
        effect->SetActive(value);
    for (UVScroller* scroller : GetObject().GetComponentsInChildren<UVScroller>())
        scroller->SetEnabled(value);
    for (Hover* hover : GetObject().GetComponentsInChildren<Hover>())
        hover->SetEnabled(value);
    for (ModelRenderer* renderer : Renderers())
        renderer->SetDecorationsEnabled(value, ModelDecorationCategoryMask::Effects);
}

void GUIModel::SetBasicAnimationEnabled(bool value)
{
    for (ModelRenderer* renderer : Renderers())
        value ? renderer->ResumeAnimating() : renderer->StopAnimating();
}

void GUIModel::SetFrozen(bool isFrozen)
{
    CancelInvoke(&GUIModel::HoldPose);
    if (isFrozen)
        Invoke(&GUIModel::HoldPose, 0);
    else
        SetBasicAnimationEnabled(true);
    for (const HangingRibbon& hanging : std::exchange(m_hangingRibbons, {})) {
        hanging.ribbon->wind = hanging.wind;
        hanging.ribbon->flutter = hanging.flutter;
        hanging.ribbon->length = hanging.length;
    }
    if (!isFrozen)
        return;
    for (Ribbon* ribbon : GetObject().GetComponentsInChildren<Ribbon>()) {
        m_hangingRibbons.push_back({ribbon, ribbon->wind, ribbon->flutter, ribbon->length});
        ribbon->wind = {-0.5f, 0, 0};
        ribbon->flutter = 0;
        ribbon->length = std::min(ribbon->length / 2, 1.0f);
    }
}

void GUIModel::SetLookAtEnabled(bool value)
{
    for (ModelRenderer* renderer : Renderers())
        renderer->SetLookAtEnabled(value);
}

void GUIModel::SetBool(std::string_view parameter, bool value)
{
    for (ModelRenderer* renderer : Renderers())
        renderer->SetBool(parameter, value);
}

void GUIModel::SetInteger(std::string_view parameter, int value)
{
    for (ModelRenderer* renderer : Renderers())
        renderer->SetInteger(parameter, value);
}

void GUIModel::SendEvents(const ModelRenderer::ModelEvents& modelEvents)
{
    for (ModelRenderer* renderer : Renderers())
        renderer->SendEvents(modelEvents);
}

void GUIModel::SendVOEvent2D(VOEvent voEvent, bool ignoreChance)
{
    for (ModelRenderer* renderer : Renderers())
        renderer->SendVOEvent2D(voEvent, ignoreChance);
}

Bounds GUIModel::CalculateBounds() const
{
    Vec3 position = GetTransform().WorldPosition();
    Bounds bounds{position, position};
    for (const ModelRenderer* renderer : GetObject().GetComponentsInChildren<ModelRenderer>())
        bounds.Add(renderer->Bounds());
    return bounds;
}

Bounds GUIModel::LocalBounds() const
{
    if (localBounds != Vector3Range{})
        return {localBounds.min, localBounds.max};
    // Measured without its rotation, as boxes in the world grow with every turn of what is in them.
    Quat rotation = GetTransform().Rotation();
    GetTransform().SetWorldRotation({});
    Bounds bounds = Bounds::Nothing();
    Mat4 toLocal = GetTransform().Matrix().Inverse();
    // Scarves and sparks don't count.
    for (const Renderer* renderer : GetObject().GetComponentsInChildren<Renderer>())
        if (renderer->As<MeshRenderer>() || renderer->As<Skin>())
            bounds.Add(renderer->GetBounds().Transformed(toLocal));
    GetTransform().SetRotation(rotation);
    return bounds.IsNothing() ? Bounds() : bounds;
}

GUIModel* GUIModel::Instantiate(Widget* modelNode) const
{
    Object* copy = GUIUtils::Instantiate(&GetObject(), modelNode);
    auto* model = copy->GetComponent<GUIModel>();
    model->GetTransform().SetScale(Vec3::One);
    model->AdjustPositionForCamera();
    return model;
}

GUIModel* GUIModel::InstantiateAt(Transform& node) const
{
    auto* model = TransformUtils::Instantiate(const_cast<GUIModel*>(this), &node);
    model->GetObject().SetLayer(node.GetObject().Layer(), true);
    if (auto* above = node.GetObject().GetComponentInParents<SetUIRenderQueue>(true)) {
        auto& queue = model->GetObject().AddComponent<SetUIRenderQueue>();
        queue.m_target = above->m_target;
        queue.m_type = above->m_type;
        queue.offset = above->offset;
    }
    return model;
}

void GUIModel::AdjustPositionForCamera()
{
    if (!UseCameraDepthOffset)
        return;
    const Camera& camera = *GUIScreenManager::Instance()->uiCamera;
    Vec3 parent = GetTransform().Parent()->WorldPosition();
    Vec3 view = camera.WorldToViewport(parent);
    Vec3 nearer = camera.ViewportToWorld(view - Vec3{0, 0, cameraDepthOffset});
    GetTransform().SetPosition({nearer.x - parent.x, nearer.y - parent.y, -parent.z});
}

} // namespace vantrel
