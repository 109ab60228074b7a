#include "core/TransformUtils.h"

#include "core/Pool.h"

namespace vantrel {

static std::pair<Vec3, Quat> PoseWithin(const Transform* place, const Object& prefab)
{
    const Transform& own = prefab.GetTransform();
    if (!place)
        return {};
    return {place->ToWorld(own.Position()), place->WorldRotation() * own.Rotation()};
}

// Null when the hooks of the new object have destroyed it at once.
static Object* Bind(Ref<Object> made, const Transform* parent)
{
    if (made)
        made->SetParent(parent ? &parent->GetObject() : nullptr);
    return made;
}

Object* TransformUtils::InstantiateAt(Object* prefab, const Transform* place)
{
    if (!prefab)
        return nullptr;
    auto [position, rotation] = PoseWithin(place, *prefab);
    return engine::Instantiate(prefab, position, rotation);
}

Object* TransformUtils::SpawnAt(Object* prefab, const Transform* place)
{
    if (!prefab)
        return nullptr;
    auto [position, rotation] = PoseWithin(place, *prefab);
    return Pool::Spawn(prefab, position, rotation);
}

Object* TransformUtils::Instantiate(Object* prefab, Transform* parent)
{
    return Bind(InstantiateAt(prefab, parent), parent);
}

Object* TransformUtils::Spawn(Object* prefab, Transform* parent) { return Bind(SpawnAt(prefab, parent), parent); }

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
