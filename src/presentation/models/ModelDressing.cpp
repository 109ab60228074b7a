#include "presentation/models/ModelDressing.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/picture/Renderer.h"
#include "presentation/models/Model.h"

namespace vantrel {

FIELDS(ModelFixture, objects, startEnabled, enableEventName, disableEventName)
FIELDS(ModelEffectSpawner, eventName, effectPrefab, inheritRotation)
FIELDS(ModelEffects, particleSystems)
FIELDS(ModelPart, model, part)
FIELDS(ModelMakeup::Variant, name, objects, materials)
FIELDS(ModelMakeup, category, variants, renderers)

static void SetActive(const std::vector<Ref<Object>>& objects, bool isActive)
{
    for (const Ref<Object>& object : objects)
        if (object)
            object->SetActive(isActive);
}

void ModelFixture::Show(bool isShown)
{
    m_shouldEnable = isShown;
    SetActive(objects, isShown);
}

void ModelFixture::OnModelEvent(const ModelMesh::ModelEvent& ev)
{
    if (ev.name == enableEventName)
        Show(true);
    else if (ev.name == disableEventName)
        Show(false);
}

void ModelEffectSpawner::OnModelEvent(const ModelMesh::ModelEvent& ev)
{
    if (ev.name == eventName && effectPrefab)
        Pool::Spawn(effectPrefab.Get(), GetTransform().WorldPosition(),
                    inheritRotation ? GetTransform().WorldRotation() : Quat());
}

void ModelEffects::SetEmitting(bool isEmitting)
{
    for (const Ref<ParticleSystem>& particles : particleSystems)
        if (particles)
            particles->SetEmitting(isEmitting);
}

void ModelPart::OnEnabled()
{
    const Transform* worn = model->mesh ? model->mesh->GetTransform().Find(part) : nullptr;
    const auto* look = worn ? worn->GetObject().GetComponent<MeshRenderer>() : nullptr;
    if (auto* shown = GetComponent<MeshRenderer>(); shown && look)
        shown->mesh = look->mesh;
}

std::string ModelMakeup::FindFault() const
{
    if (variants.empty())
        return "variants: at least one";
    for (const Variant& variant : variants)
        if (variant.materials.size() < renderers.size())
            return Concat("variants: ", variant.name, " needs a material for each of the renderers");
    return "";
}

void ModelMakeup::OnEnabled()
{
    if (!variants.empty())
        SetVariant(variants[0].name);
    Enabled.Raise(*this);
}

void ModelMakeup::SetVariant(const std::string& variantName)
{
    m_currentVariantName = variantName;
    for (const Variant& variant : variants) {
        bool isWanted = variant.name == variantName;
        SetActive(variant.objects, isWanted);
        for (size_t i = 0; isWanted && i < std::min(renderers.size(), variant.materials.size()); i++)
            if (renderers[i])
                renderers[i]->SetSharedMaterial(variant.materials[i]);
    }
}

} // namespace vantrel
