// Making objects in their places, and moving them about.
#pragma once

#include "core/Common.h"
#include "engine/object/Object.h"

namespace vantrel {

struct TransformUtils {
    // A copy below the parent, where the template's own place lies within it; null for no template. Spawn takes
    // it from the pool.
    static Object* Instantiate(Object* prefab, Transform* parent);
    static Object* Spawn(Object* prefab, Transform* parent);
    // A copy in the same place, but not below it.
    static Object* InstantiateAt(Object* prefab, const Transform* place);
    static Object* SpawnAt(Object* prefab, const Transform* place);
    // Give the copy's component.
    template <class T>
    static T* Instantiate(T* prefab, Transform* parent)
    {
        Object* made = prefab ? Instantiate(&prefab->GetObject(), parent) : nullptr;
        return made ? made->GetComponent<T>() : nullptr;
    }
    template <class T>
    static T* Spawn(T* prefab, Transform* parent)
    {
        Object* made = prefab ? Spawn(&prefab->GetObject(), parent) : nullptr;
        return made ? made->GetComponent<T>() : nullptr;
    }
    static Transform& CreateChild(std::string_view name, Transform* parent);
    // "World/Hero/Scarf"
    static std::string GetPath(const Transform& transform);
    static void SetLayerRecursively(Transform& transform, int layer) { transform.GetObject().SetLayer(layer, true); }
    // Moves all that is below the parent, but not the parent. Physics bodies don't gain speed by it.
    static void MoveChildren(Transform& parent, Vec3 offset);
};

struct GameObjectUtils {
    // Children first, the object last.
    static void SetActiveRecursively(Object& object, bool active);
};

} // namespace vantrel
