// A named place in the world with components on it and other objects below it.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Object final : public Thing {
public:
    static Object& Create(std::string_view name, Object* parent = nullptr, bool active = true);
    ~Object() override;

    const Type& GetType() const override { return StaticType(); }
    static const Type& StaticType();

    const std::string& Name() const { return m_name; }
    void SetName(std::string_view name) { m_name = name; }
    // From the topmost parent: "/World/House/Door".
    std::string Path() const;
    const std::string& Tag() const { return m_tag; }
    void SetTag(std::string_view tag) { m_tag = tag; }
    int Layer() const { return m_layer; }
    void SetLayer(int layer, bool withChildren = false);
    bool IsStatic() const { return m_isStatic; }
    void SetStatic(bool isStatic) { m_isStatic = isStatic; }

    Transform& GetTransform() const { return *m_transform; }
    Vec3 WorldPosition() const { return m_transform->WorldPosition(); }

    // The object's own switch. Hooks of the whole tree run before SetActive returns.
    bool IsActive() const { return m_isActive; }
    void SetActive(bool active);
    // Every parent is switched on too. Never true for a template.
    bool IsActiveInHierarchy() const { return m_isActiveInHierarchy; }

    Object* Parent() const { return m_parent; }
    void SetParent(Object* parent, bool keepWorldPose = true);
    const std::vector<Object*>& Children() const { return m_children; }

    // In the order in which they were added. T may be an interface.
    const std::vector<Component*>& Components() const { return m_components; }
    template <class T>
    T* GetComponent() const;
    template <class T>
    T& AddComponent()
    {
        return static_cast<T&>(AddComponent(T::StaticType()));
    }
    Component& AddComponent(const Type& type);
    // On the object itself first, then below it, depth first.
    template <class T>
    T* GetComponentInChildren(bool withInactive = false) const;
    template <class T>
    T* GetComponentInParents(bool withInactive = false) const;
    template <class T>
    std::vector<T*> GetComponents() const;
    template <class T>
    std::vector<T*> GetComponentsInChildren(bool withInactive = false) const;
    // Calls every component on this object that is a T, disabled ones too. They may come and go meanwhile.
    template <class T, class Function>
    void Each(Function&& function);
    // The same for this object and everything below it.
    template <class T, class Function>
    void EachInChildren(Function&& function);

    // Active ones only.
    static Object* Find(std::string_view name);
    static Object* FindByTag(std::string_view tag);
    template <class T>
    static T* FindComponent();
    static const std::vector<Object*>& Roots();

private:
    friend class Cloning;
    friend class Component;
    friend class Content;
    friend class Game;
    friend class Life;
    friend class Routines;
    friend class Transform;

    explicit Object(std::string_view name);

    std::string m_name;
    std::string m_tag;
    std::vector<Component*> m_components;
    std::vector<Object*> m_children;
    Object* m_parent = nullptr;
    std::unique_ptr<Transform> m_transform;
    int m_layer = 0;
    bool m_isStatic = false;
    bool m_isActive = true;
    bool m_isActiveInHierarchy = false;
    bool m_isTemplate = false;
    bool m_isDestroyed = false;
    // Grows whenever the object is deactivated: routines begun before that are over.
    uint32_t m_activePeriod = 1;
};

// Copies the whole tree of a template, or of any object. References inside it lead to the copies. Under an active
// parent, or without one, the hooks Created and Enabled run before this returns.
Object* Instantiate(const Object* original, Object* parent = nullptr, bool active = true);
Object* Instantiate(const Object* original, Vec3 position, const Quat& rotation = {}, Object* parent = nullptr,
                    bool active = true);
// Gives the copy's component.
template <class T, class... Where>
requires std::is_base_of_v<Component, T> T* Instantiate(const T* original, const Where&... where);

// At the end of the frame, or at once. An object goes with everything below it.
void Destroy(Object* object);
void Destroy(Component* component);
void DestroyNow(Object* object);
void DestroyNow(Component* component);

} // namespace engine

#include "engine/object/Object.inl"
