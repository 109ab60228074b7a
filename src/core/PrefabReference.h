// Placeholders in scenes.
#pragma once

#include "core/Common.h"
#include "engine/content/Unused.h"
#include "engine/object/Object.h"

namespace vantrel {

// Makes its template in its own place, below itself or instead of itself.
class PrefabReference : public Component {
    COMPONENT(PrefabReference, Component)
public:
    enum class InstantiateMode { Replace, Nest };

    Ref<Object> prefab;
    InstantiateMode instantiateMode = InstantiateMode::Nest;

    Object* Instance();
    template <class T>
    T* GetInstance()
    {
        Object* instance = Instance();
        return instance ? instance->GetComponent<T>() : nullptr;
    }
    void Instantiate();
    // One more, which is the caller's.
    Object* SpawnDuplicate();

protected:
    void OnCreated() override { Instance(); }

private:
    Object* Make(std::string_view name);

    Ref<Object> m_instance;
};

class ObjectReference : public Component {
    COMPONENT(ObjectReference, Component)
public:
    Unused<std::vector<Ref<Object>>> objects;
};

} // namespace vantrel
