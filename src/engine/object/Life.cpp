#include "engine/object/Life.h"

#include "engine/object/Frame.h"
#include "engine/system/PerGame.h"
#include "engine/system/Text.h"

namespace engine {

namespace {

struct Living {
    std::vector<Object*> roots;
    std::vector<Ref<Thing>> doomed;
    // Gone, but perhaps one of their hooks is still running.
    std::vector<Thing*> buried;
};

PerGame<Living> s_living;

// The components that a change of activity reaches, taken down before the first hook runs. Hooks change activity in
// turn, so this is used like a stack.
std::vector<Ref<Component>> s_reached;

template <class Function>
void ForReached(size_t first, size_t end, Function function)
{
    for (size_t i = first; i < end; i++)
        if (Component* component = s_reached[i])
            function(*component);
}

void Guarded(Component& component, void (Component::*hook)(), const char* name)
{
    try {
        (component.*hook)();
    } catch (...) {
        LogException(Concat(component.GetObject().Path(), " ", component.GetType().Name(), ".", name).c_str(),
                     std::current_exception());
    }
}

} // namespace

const std::vector<Object*>& Object::Roots() { return s_living->roots; }

void Life::Own(Object& root) { s_living->roots.push_back(&root); }

void Life::Disown(Object& root)
{
    auto& roots = s_living->roots;
    for (size_t i = roots.size(); i-- > 0;)
        if (roots[i] == &root) {
            roots.erase(roots.begin() + ptrdiff_t(i));
            return;
        }
}

void Life::Refresh(Object& object)
{
    bool active = object.m_isActive && !object.m_isTemplate && !object.m_isDestroyed &&
                  (!object.m_parent || object.m_parent->m_isActiveInHierarchy);
    if (active != object.m_isActiveInHierarchy)
        active ? Activate(object) : Deactivate(object);
}

void Life::Activate(Object& object)
{
    size_t first = s_reached.size();
    auto reach = [](auto& self, Object& reached) -> void {
        reached.m_isActiveInHierarchy = true;
        s_reached.insert(s_reached.end(), reached.m_components.begin(), reached.m_components.end());
        for (Object* child : reached.m_children)
            if (child->m_isActive && !child->m_isDestroyed)
                self(self, *child);
    };
    reach(reach, object);
    size_t end = s_reached.size();
    ForReached(first, end, [](Component& c) { Create(c); });
    ForReached(first, end, [](Component& c) { Enable(c); });
    s_reached.resize(first);
}

void Life::Deactivate(Object& object)
{
    size_t first = s_reached.size();
    auto reach = [](auto& self, Object& reached) -> void {
        reached.m_isActiveInHierarchy = false;
        reached.m_activePeriod++;
        s_reached.insert(s_reached.end(), reached.m_components.begin(), reached.m_components.end());
        for (Object* child : reached.m_children)
            if (child->m_isActiveInHierarchy)
                self(self, *child);
    };
    reach(reach, object);
    ForReached(first, s_reached.size(), [](Component& c) { Disable(c); });
    s_reached.resize(first);
}

void Life::Create(Component& component)
{
    if (component.m_wasCreated || !component.m_object->m_isActiveInHierarchy)
        return;
    component.m_wasCreated = true;
    if (component.GetType().Overrides(HookCreated))
        Guarded(component, &Component::OnCreated, "OnCreated");
}

void Life::Enable(Component& component)
{
    // The hook before may have switched this one off again.
    if (component.m_isRunning || !component.m_wasCreated || !component.m_isEnabled || component.m_isDestroyed ||
        !component.m_object->m_isActiveInHierarchy)
        return;
    component.m_isRunning = true;
    Frame::Add(component);
    if (component.GetType().Overrides(HookEnabled))
        Guarded(component, &Component::OnEnabled, "OnEnabled");
}

void Life::Disable(Component& component)
{
    bool stays = component.m_isEnabled && !component.m_isDestroyed && component.m_object->m_isActiveInHierarchy;
    if (!component.m_isRunning || stays)
        return;
    component.m_isRunning = false;
    component.BeginPeriod();
    Frame::Remove(component);
    if (component.GetType().Overrides(HookDisabled))
        Guarded(component, &Component::OnDisabled, "OnDisabled");
}

void Life::RefreshComponent(Component& component)
{
    if (component.m_isRunning)
        Disable(component);
    else
        Enable(component);
}

void Life::Add(Object& object, Component& component)
{
    component.m_object = &object;
    component.m_transform = &object.GetTransform();
    object.m_components.push_back(&component);
    Ref<Component> added(&component);
    Create(component);
    if (added)
        Enable(component);
}

void Life::DestroyLater(Thing& thing) { s_living->doomed.push_back(&thing); }

void Life::DestroyNow(Object& object)
{
    if (object.m_isDestroyed)
        return;
    object.m_isDestroyed = true;
    Refresh(object);
    TellDestroyed(object);
    if (Object* parent = std::exchange(object.m_parent, nullptr))
        std::erase(parent->m_children, &object);
    else
        Disown(object);
    EndIdentities(object);
    s_living->buried.push_back(&object);
}

void Life::TellDestroyed(Object& object)
{
    // By index, as hooks may still add and take away.
    for (size_t i = 0; i < object.m_components.size(); i++) {
        Component& component = *object.m_components[i];
        if (component.m_wasCreated && !component.m_isDestroyed) {
            component.m_isDestroyed = true;
            if (component.GetType().Overrides(HookDestroyed))
                Guarded(component, &Component::OnDestroyed, "OnDestroyed");
        }
    }
    for (size_t i = 0; i < object.m_children.size(); i++) {
        object.m_children[i]->m_isDestroyed = true;
        TellDestroyed(*object.m_children[i]);
    }
}

void Life::EndIdentities(Object& object)
{
    object.EndIdentity();
    object.m_transform->EndIdentity();
    for (Component* component : object.m_components)
        component->EndIdentity();
    for (Object* child : object.m_children)
        EndIdentities(*child);
}

void Life::DestroyNow(Component& component)
{
    if (component.m_isDestroyed)
        return;
    component.m_isDestroyed = true;
    Disable(component);
    if (component.m_wasCreated && component.GetType().Overrides(HookDestroyed))
        Guarded(component, &Component::OnDestroyed, "OnDestroyed");
    std::erase(component.m_object->m_components, &component);
    component.EndIdentity();
    s_living->buried.push_back(&component);
}

void Life::DestroyDoomed()
{
    auto& doomed = s_living->doomed;
    for (size_t i = 0; i < doomed.size(); i++) {
        Thing* thing = doomed[i];
        if (auto* object = dynamic_cast<Object*>(thing))
            DestroyNow(*object);
        else if (auto* component = dynamic_cast<Component*>(thing))
            DestroyNow(*component);
    }
    doomed.clear();

    // Destructors may bury more.
    auto& buried = s_living->buried;
    for (size_t i = 0; i < buried.size(); i++)
        delete buried[i];
    buried.clear();
}

void Life::EndGame()
{
    while (!s_living->roots.empty())
        DestroyNow(*s_living->roots.back());
    DestroyDoomed();
}

void Destroy(Object* object)
{
    if (object)
        Life::DestroyLater(*object);
}
void Destroy(Component* component)
{
    if (component)
        Life::DestroyLater(*component);
}
void DestroyNow(Object* object)
{
    if (object)
        Life::DestroyNow(*object);
}
void DestroyNow(Component* component)
{
    if (component)
        Life::DestroyNow(*component);
}

} // namespace engine
