#include "engine/object/Cloning.h"

#include "engine/object/Life.h"

namespace engine {

Object& Cloning::CopyObjects(const Object& original)
{
    Object& copy = *new Object(original.m_name);
    copy.m_tag = original.m_tag;
    copy.m_layer = original.m_layer;
    copy.m_isStatic = original.m_isStatic;
    copy.m_isActive = original.m_isActive;
    Transform& transform = *copy.m_transform;
    transform.m_position = original.m_transform->m_position;
    transform.m_rotation = original.m_transform->m_rotation;
    transform.m_scale = original.m_transform->m_scale;
    transform.m_isStale = true;
    const_cast<Object&>(original).m_copy = &copy;
    original.m_transform->m_copy = &transform;

    copy.m_components.reserve(original.m_components.size());
    for (Component* component : original.m_components) {
        auto& made = static_cast<Component&>(*component->GetType().Create());
        made.m_object = &copy;
        made.m_transform = &transform;
        made.m_isEnabled = component->m_isEnabled;
        component->m_copy = &made;
        copy.m_components.push_back(&made);
    }
    copy.m_children.reserve(original.m_children.size());
    for (const Object* child : original.m_children) {
        Object& made = CopyObjects(*child);
        made.m_parent = &copy;
        made.m_transform->m_parent = &transform;
        copy.m_children.push_back(&made);
    }
    return copy;
}

void Cloning::CopyFields(const Object& original)
{
    for (Component* component : original.m_components) {
        char* from = reinterpret_cast<char*>(component);
        char* to = reinterpret_cast<char*>(component->m_copy);
        for (const Field& field : component->GetType().Fields())
            if (field.kind->copy)
                field.kind->copy(to + field.offset, from + field.offset);
            else
                std::memcpy(to + field.offset, from + field.offset, field.kind->size);
    }
    for (const Object* child : original.m_children)
        CopyFields(*child);
}

void Cloning::Forget(const Object& original)
{
    const_cast<Object&>(original).m_copy = nullptr;
    original.m_transform->m_copy = nullptr;
    for (Component* component : original.m_components)
        component->m_copy = nullptr;
    for (const Object* child : original.m_children)
        Forget(*child);
}

Object& Cloning::CopyTree(const Object& original, Object* parent)
{
    Object& copy = CopyObjects(original);
    CopyFields(original);
    Forget(original);
    if (parent) {
        copy.m_parent = parent;
        copy.m_transform->m_parent = parent->m_transform.get();
        parent->m_children.push_back(&copy);
    } else {
        Life::Own(copy);
    }
    return copy;
}

static Object* Instantiate(const Object* original, const Vec3* position, const Quat& rotation, Object* parent,
                           bool active)
{
    if (!original)
        return nullptr;
    Ref<Object> copy = &Cloning::CopyTree(*original, parent);
    if (position)
        copy->GetTransform().SetWorldPose(*position, rotation);
    if (!active)
        copy->SetActive(false);
    Life::Refresh(*copy);
    // Also when a hook has destroyed it already: it stays readable until the frame ends.
    return copy.Unchecked();
}

Object* Instantiate(const Object* original, Object* parent, bool active)
{
    return Instantiate(original, nullptr, {}, parent, active);
}

Object* Instantiate(const Object* original, Vec3 position, const Quat& rotation, Object* parent, bool active)
{
    return Instantiate(original, &position, rotation, parent, active);
}

} // namespace engine
