#include "presentation/models/ModelRenderer.h"

#include "engine/content/Fields.h"
#include "engine/system/Meanwhile.h"
#include "presentation/audio/VOSource.h"
#include "presentation/models/Model.h"

namespace vantrel {

FIELDS(ModelRenderer, model, scale, otherEventHandlers, initialAnimation, initialBooleans, initialIntegers,
       initialEvents, disabledDecorations, hackResetScaleAtRuntime)

void ModelRenderer::OnCreated()
{
    if (!m_meshInstance)
        InstantiateMeshes();
}

void ModelRenderer::OnEnabled()
{
    RefreshMeshInstance();
    InitialiseAnimations();
    SendInitialEvents();
}

void ModelRenderer::InstantiateMeshes()
{
    if (!model || !model->mesh)
        return;
    m_meshInstance = model->mesh->Instantiate(GetTransform(), {}, {}, scale);
    m_meshPrefab = model->mesh;
    if (disabledDecorations != ModelDecorationCategoryMask::None)
        m_meshInstance->SetDecorationsEnabled(false, disabledDecorations);
    if (hackResetScaleAtRuntime)
        m_meshInstance->GetTransform().SetScale(1);
}

void ModelRenderer::RefreshMeshInstance()
{
    ModelMesh* wanted = model ? model->mesh.Get() : nullptr;
    bool had = m_meshInstance;
    if (had ? wanted && wanted == m_meshPrefab : !wanted)
        return;
    if (had) {
        PreMeshChange.Raise();
        DestroyMeshes();
    }
    InstantiateMeshes();
    InitialiseAnimations();
    SendInitialEvents();
    if (had)
        PostMeshChange.Raise();
}

void ModelRenderer::DestroyMeshes()
{
    if (m_meshInstance)
        Destroy(&m_meshInstance->GetObject());
    m_meshInstance = nullptr;
    m_meshPrefab = nullptr;
}

void ModelRenderer::InitialiseAnimations()
{
    if (m_meshInstance)
        m_meshInstance->InitialiseAnimation(initialAnimation, initialBooleans, initialIntegers);
}

Bounds ModelRenderer::Bounds() const
{
    Vec3 position = GetTransform().WorldPosition();
    return m_meshInstance ? m_meshInstance->Bounds() : engine::Bounds{position, position};
}

Transform* ModelRenderer::FindNode(std::string_view nodeName, bool allowNullReturn) const
{
    if (m_meshInstance)
        return m_meshInstance->FindNode(nodeName, allowNullReturn);
    return allowNullReturn ? nullptr : &GetTransform();
}

void ModelRenderer::StopAnimating()
{
    if (m_meshInstance)
        m_meshInstance->StopAnimating();
}
void ModelRenderer::ResumeAnimating()
{
    if (m_meshInstance)
        m_meshInstance->ResumeAnimating();
}
void ModelRenderer::SetLookAtEnabled(bool enabled)
{
    if (m_meshInstance)
        m_meshInstance->SetLookAtEnabled(enabled);
}
void ModelRenderer::SetBool(std::string_view parameter, bool value)
{
    if (m_meshInstance)
        m_meshInstance->SetBool(parameter, value);
}
bool ModelRenderer::GetBool(std::string_view parameter) const
{
    return m_meshInstance && m_meshInstance->GetBool(parameter);
}
void ModelRenderer::SetInteger(std::string_view parameter, int value)
{
    if (m_meshInstance)
        m_meshInstance->SetInteger(parameter, value);
}
int ModelRenderer::GetInteger(std::string_view parameter) const
{
    return m_meshInstance ? m_meshInstance->GetInteger(parameter) : 0;
}
bool ModelRenderer::HasFloat(std::string_view parameter) const
{
    return m_meshInstance && m_meshInstance->HasFloat(parameter);
}
void ModelRenderer::SetFloat(std::string_view parameter, float value)
{
    if (m_meshInstance)
        m_meshInstance->SetFloat(parameter, value);
}
float ModelRenderer::GetFloat(std::string_view parameter) const
{
    return m_meshInstance ? m_meshInstance->GetFloat(parameter) : 0;
}
void ModelRenderer::SetTrigger(std::string_view parameter)
{
    if (m_meshInstance)
        m_meshInstance->SetTrigger(parameter);
}
void ModelRenderer::SetDecorationsEnabled(bool enabled, ModelDecorationCategoryMask mask)
{
    if (m_meshInstance)
        m_meshInstance->SetDecorationsEnabled(enabled, mask);
}

void ModelRenderer::SendEvents(const ModelEvents& modelEvents)
{
    // Renderers that name each other must not send in circles.
    if (modelEvents.empty() || m_isSending)
        return;
    Meanwhile sending(m_isSending, true);
    for (const ModelMesh::ModelEvent& ev : modelEvents)
        if (m_meshInstance) {
            m_meshInstance->GetObject().Each<ModelEventReceiver>(
                [&](ModelEventReceiver& receiver) { receiver.OnModelEvent(ev); });
            if (m_meshInstance)
                m_meshInstance->EventSent.Raise(ev);
        }
    for (const Ref<ModelRenderer>& other : otherEventHandlers)
        if (other)
            other->SendEvents(modelEvents);
}

void ModelRenderer::SendVOEvent2D(VOEvent voEvent, bool ignoreChance) const
{
    if (const VOSource* voice = model && model->mesh ? model->mesh->GetComponent<VOSource>() : nullptr)
        voice->HandleVOEvent2D(voEvent, ignoreChance);
}

} // namespace vantrel
