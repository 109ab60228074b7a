#include "core/TransformUtils.h"

#include "core/Pool.h"

namespace vantrel {

Object* TransformUtils::Instantiate(Object* prefab, Transform* parent, bool linkParent, bool pooled)
{
    if (!prefab)
        return nullptr;
    const Transform& own = prefab->GetTransform();
    Vec3 position = parent ? parent->ToWorld(own.Position()) : Vec3();
    Quat rotation = parent ? parent->WorldRotation() * own.Rotation() : Quat();
    Ref<Object> made =
        pooled ? Pool::Spawn(prefab, position, rotation) : engine::Instantiate(prefab, position, rotation);
    if (made && linkParent)
        made->SetParent(parent ? &parent->GetObject() : nullptr);
    return made;
}

Transform& TransformUtils::CreateChild(std::string_view name, Transform* parent)
{
    return Object::Create(name, parent ? &parent->GetObject() : nullptr).GetTransform();
}

std::string TransformUtils::GetPath(const Transform& transform) { return transform.GetObject().Path().substr(1); }

void TransformUtils::MoveChildren(Transform& parent, Vec3 offset)
{
    for (Object* child : parent.GetObject().Children())
        child->GetTransform().Move(offset);
}

void GameObjectUtils::SetActiveRecursively(Object& object, bool active)
{
    // Each is looked at again, as hooks may take it away.
    std::vector<Ref<Object>> children(object.Children().begin(), object.Children().end());
    for (const Ref<Object>& child : children)
        if (child)
            SetActiveRecursively(*child, active);
    object.SetActive(active);
}

} // namespace vantrel
