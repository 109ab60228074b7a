#include "engine/object/Object.h"

#include "engine/object/Life.h"
#include "engine/system/Log.h"

#include <cassert>

namespace engine {

const Type& Object::StaticType()
{
    static const Type type({.name = "Object"}, {});
    return type;
}

Object::Object(std::string_view name) : m_name(name), m_transform(new Transform(*this)) {}

Object::~Object()
{
    for (Component* component : m_components)
        delete component;
    for (Object* child : m_children)
        delete child;
}

Object& Object::Create(std::string_view name, Object* parent, bool active)
{
    Object& object = *new Object(name);
    object.m_isActive = active;
    if (parent) {
        object.m_layer = parent->m_layer;
        object.m_parent = parent;
        object.m_transform->m_parent = parent->m_transform.get();
        object.m_transform->m_isStale = true;
        parent->m_children.push_back(&object);
    } else {
        Life::Own(object);
    }
    Life::Refresh(object);
    return object;
}

std::string Object::Path() const { return Concat(m_parent ? m_parent->Path() : "", "/", m_name); }

void Object::SetLayer(int layer, bool withChildren)
{
    m_layer = layer;
    if (withChildren)
        for (Object* child : m_children)
            child->SetLayer(layer, true);
}

void Object::SetActive(bool active)
{
    m_isActive = active;
    Life::Refresh(*this);
}

void Object::SetParent(Object* parent, bool keepWorldPose)
{
    for (Object* above = parent; above; above = above->m_parent)
        if (above == this) {
            Log::Error(Path(), " can't be put below ", parent->Path(), ", which is itself or below it");
            return;
        }
    if (parent == m_parent || m_isDestroyed)
        return;
    Vec3 position = m_transform->WorldPosition();
    Quat rotation = m_transform->WorldRotation();
    Vec3 scale = m_transform->WorldScale();

    if (m_parent)
        std::erase(m_parent->m_children, this);
    else
        Life::Disown(*this);
    m_parent = parent;
    m_transform->m_parent = parent ? parent->m_transform.get() : nullptr;
    if (parent)
        parent->m_children.push_back(this);
    else
        Life::Own(*this);

    if (keepWorldPose) {
        Vec3 above = parent ? parent->m_transform->WorldScale() : Vec3::One;
        auto divide = [](float a, float b) { return b != 0 ? a / b : a; };
        m_transform->m_scale = {divide(scale.x, above.x), divide(scale.y, above.y), divide(scale.z, above.z)};
        m_transform->SetWorldPose(position, rotation);
    } else {
        m_transform->SetPosition(m_transform->Position());
    }
    Life::Refresh(*this);
}

Component& Object::AddComponent(const Type& type)
{
    assert(!type.IsAbstract());
    auto& component = static_cast<Component&>(*type.Create());
    Life::Add(*this, component);
    return component;
}

template <class Condition>
static Object* FindActive(const std::vector<Object*>& objects, const Condition& condition)
{
    for (Object* object : objects) {
        if (!object->IsActiveInHierarchy())
            continue;
        if (condition(*object))
            return object;
        if (Object* found = FindActive(object->Children(), condition))
            return found;
    }
    return nullptr;
}

Object* Object::Find(std::string_view name)
{
    return FindActive(Roots(), [&](const Object& object) { return object.m_name == name; });
}

Object* Object::FindByTag(std::string_view tag)
{
    return FindActive(Roots(), [&](const Object& object) { return object.m_tag == tag; });
}

} // namespace engine
