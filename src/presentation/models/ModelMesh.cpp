#include "presentation/models/ModelMesh.h"

#include "engine/content/Fields.h"
#include "engine/figures/Animator.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/picture/Renderer.h"
#include "presentation/audio/VOSource.h"
#include "presentation/models/AnimatorEventHandler.h"
#include "presentation/models/Model.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(Model, mesh)
FIELDS(ModelDecoration)
FIELDS(ModelMesh::FloatParam, name, defaultValue)
FIELDS(ModelMesh::Node, name, transform)
FIELDS(ModelMesh::VariantPiece, model, node, localPosition, localRotation)
FIELDS(ModelMesh::Variant, name, pieces)
FIELDS(ModelMesh::InitialBoolean, name, value)
FIELDS(ModelMesh::InitialInteger, name, value)
FIELDS(ModelMesh::ModelEvent, name)
FIELDS(ModelMesh, category, iconName, anim, animator, floatParams, nodes, variants)

void ModelMesh::OnCreated()
{
    for (ModelDecoration* decoration : GetObject().GetComponents<ModelDecoration>())
        m_decorations.push_back(decoration);
    if (animator)
        m_animatorEventHandler = animator->GetComponent<AnimatorEventHandler>();
    if (!variants.empty())
        SetVariant(variants[Id() % variants.size()].name);
}

ModelMesh* ModelMesh::WearerOf(const Object& worn)
{
    return worn.Parent() ? worn.Parent()->GetComponentInParents<ModelMesh>(true) : nullptr;
}

AnimatorEventHandler* ModelMesh::AnimEventHandler() const { return m_animatorEventHandler; }

VOSource* ModelMesh::VO() const
{
    if (!m_voSource)
        m_voSource = GetComponent<VOSource>();
    return m_voSource;
}

const Bounds& ModelMesh::Bounds() const
{
    if (!m_bounds) {
        Vec3 position = GetTransform().WorldPosition();
        m_bounds = engine::Bounds{position, position};
        for (const Renderer* renderer : GetObject().GetComponentsInChildren<Renderer>()) {
            m_bounds->Add(renderer->GetBounds().min);
            m_bounds->Add(renderer->GetBounds().max);
        }
    }
    return *m_bounds;
}

Transform* ModelMesh::FindNode(std::string_view nodeName, bool allowNullReturn) const
{
    for (const Node& node : nodes)
        if (!nodeName.empty() && node.name == nodeName)
            return node.transform;
    return nodeName.empty() || !allowNullReturn ? &GetTransform() : nullptr;
}

void ModelMesh::StopAnimating()
{
    if (anim)
        anim->Stop();
    else if (animator)
        animator->SetEnabled(false);
}

void ModelMesh::ResumeAnimating()
{
    if (anim)
        anim->Play();
    else if (animator)
        animator->SetEnabled(true);
}

void ModelMesh::SetBool(std::string_view parameter, bool value)
{
    if (animator)
        animator->SetBool(parameter, value);
}
bool ModelMesh::GetBool(std::string_view parameter) const { return animator && animator->GetBool(parameter); }
void ModelMesh::SetInteger(std::string_view parameter, int value)
{
    if (animator)
        animator->SetInteger(parameter, value);
}
int ModelMesh::GetInteger(std::string_view parameter) const { return animator ? animator->GetInteger(parameter) : 0; }
void ModelMesh::SetFloat(std::string_view parameter, float value)
{
    if (animator)
        animator->SetFloat(parameter, value);
}
float ModelMesh::GetFloat(std::string_view parameter) const { return animator ? animator->GetFloat(parameter) : 0; }
void ModelMesh::SetTrigger(std::string_view parameter)
{
    if (animator)
        animator->SetTrigger(parameter);
}

bool ModelMesh::HasFloat(std::string_view parameter) const
{
    return std::any_of(floatParams.begin(), floatParams.end(), [&](auto& one) { return one.name == parameter; });
}

void ModelMesh::SetVariant(std::string_view variantName)
{
    for (const Ref<ModelMesh>& piece : std::exchange(m_variantMeshes, {}))
        if (piece)
            Destroy(&piece->GetObject());
    m_bounds.reset();
    for (const Variant& variant : variants)
        if (variant.name == variantName) {
            for (const VariantPiece& piece : variant.pieces)
                if (piece.model && piece.model->mesh)
                    m_variantMeshes.push_back(piece.model->mesh->Instantiate(
                        *FindNode(piece.node, false), piece.localPosition, piece.localRotation, 1));
            return;
        }
}

void ModelMesh::SetDecorationsEnabled(bool enabled, ModelDecorationCategoryMask decorationCategoryMask)
{
    for (const Ref<ModelDecoration>& decoration : m_decorations)
        if (decoration && int(decorationCategoryMask) >> int(decoration->Category()) & 1)
            decoration->SetEnabled(enabled);
}

ModelMesh* ModelMesh::Instantiate(Transform& parent, Vec3 localPosition, Vec3 localRotation, float scale) const
{
    // Inactive at first, so that its hooks run only once it is where it belongs.
    Object* copy = engine::Instantiate(&GetObject(), &parent.GetObject(), false);
    Transform& transform = copy->GetTransform();
    transform.SetPosition(GetTransform().Position() + localPosition);
    transform.SetRotation(Quat::Euler(localRotation) * GetTransform().Rotation());
    transform.SetScale(GetTransform().Scale() * scale);
    copy->SetLayer(parent.GetObject().Layer(), true);
    copy->SetActive(true);
    return copy->GetComponent<ModelMesh>();
}

void ModelMesh::InitialiseAnimation(const std::string& initialAnimation,
                                    const std::vector<InitialBoolean>& initialBooleans,
                                    const std::vector<InitialInteger>& initialIntegers)
{
    if (anim && anim->HasClip(initialAnimation)) {
        anim->Play(initialAnimation);
    } else if (animator) {
        for (const InitialBoolean& initial : initialBooleans)
            animator->SetBool(initial.name, initial.value);
        for (const InitialInteger& initial : initialIntegers)
            animator->SetInteger(initial.name, initial.value);
    }
}

} // namespace vantrel
