// Making objects in their places, and moving them about.
#pragma once

#include "core/Common.h"
#include "engine/object/Object.h"

namespace vantrel {

struct TransformUtils {
    // Where the template's own place lies within the parent. Null for no template.
    static Object* Instantiate(Object* prefab, Transform* parent, bool linkParent = true, bool pooled = false);
    template <class T>
    static T* Instantiate(T* prefab, Transform* parent, bool linkParent = true, bool pooled = false)
    {
        Object* made = prefab ? Instantiate(&prefab->GetObject(), parent, linkParent, pooled) : nullptr;
        return made ? made->GetComponent<T>() : nullptr;
    }
    static Transform& CreateChild(std::string_view name, Transform* parent);
    // "World/Hero/Scarf"
    static std::string GetPath(const Transform& transform);
    static void SetLayerRecursively(Transform& transform, int layer) { transform.GetObject().SetLayer(layer, true); }
    // The parent stays where it is. Bodies below go along without being thrown.
    static void MoveChildren(Transform& parent, Vec3 offset);
};

struct GameObjectUtils {
    // What is below it first.
    static void SetActiveRecursively(Object& object, bool active);
};

} // namespace vantrel
