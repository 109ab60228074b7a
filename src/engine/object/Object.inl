// The look-ups of Object.h.
#pragma once

namespace engine {

template <class T>
T* Object::GetComponent() const
{
    for (Component* component : m_components)
        if (T* found = component->As<T>())
            return found;
    return nullptr;
}

template <class T>
T* Object::GetComponentInChildren(bool withInactive) const
{
    if (!withInactive && !m_isActiveInHierarchy)
        return nullptr;
    if (T* found = GetComponent<T>())
        return found;
    for (Object* child : m_children)
        if (T* found = child->GetComponentInChildren<T>(withInactive))
            return found;
    return nullptr;
}

template <class T>
T* Object::GetComponentInParents(bool withInactive) const
{
    for (const Object* object = this; object; object = object->m_parent)
        if (withInactive || object->m_isActiveInHierarchy)
            if (T* found = object->GetComponent<T>())
                return found;
    return nullptr;
}

template <class T>
std::vector<T*> Object::GetComponents() const
{
    std::vector<T*> found;
    for (Component* component : m_components)
        if (T* one = component->As<T>())
            found.push_back(one);
    return found;
}

template <class T>
std::vector<T*> Object::GetComponentsInChildren(bool withInactive) const
{
    std::vector<T*> found;
    auto collect = [&](auto& self, const Object& object) -> void {
        if (!withInactive && !object.m_isActiveInHierarchy)
            return;
        for (Component* component : object.m_components)
            if (T* one = component->As<T>())
                found.push_back(one);
        for (Object* child : object.m_children)
            self(self, *child);
    };
    collect(collect, *this);
    return found;
}

template <class T, class Function>
void Object::Each(Function&& function)
{
    Ref<Object> self(this);
    for (size_t i = 0; self && i < m_components.size(); i++)
        if (T* one = m_components[i]->As<T>())
            function(*one);
}

template <class T, class Function>
void Object::EachInChildren(Function&& function)
{
    Ref<Object> self(this);
    Each<T>(function);
    for (size_t i = 0; self && i < m_children.size(); i++)
        m_children[i]->EachInChildren<T>(function);
}

template <class T>
T* Object::FindComponent()
{
    for (Object* root : Roots())
        if (T* found = root->GetComponentInChildren<T>())
            return found;
    return nullptr;
}

template <class T>
T* Component::GetComponent() const
{
    return m_object->GetComponent<T>();
}

template <class T>
T* Component::GetComponentInChildren(bool withInactive) const
{
    return m_object->GetComponentInChildren<T>(withInactive);
}

template <class T>
T* Component::GetComponentInParents(bool withInactive) const
{
    return m_object->GetComponentInParents<T>(withInactive);
}

template <class T, class... Where>
requires std::is_base_of_v<Component, T> T* Instantiate(const T* original, const Where&... where)
{
    // The copy has the same components in the same places.
    if (!original)
        return nullptr;
    const std::vector<Component*>& components = original->GetObject().Components();
    size_t index = 0;
    while (components[index] != original)
        index++;
    Object* copy = Instantiate(&original->GetObject(), where...);
    return copy && index < copy->Components().size() ? copy->Components()[index]->template As<T>() : nullptr;
}

} // namespace engine
