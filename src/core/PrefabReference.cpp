#include "core/PrefabReference.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(PrefabReference, prefab, instantiateMode)
FIELDS(ObjectReference, objects)

Object* PrefabReference::Instance()
{
    if (!m_instance.WasSet() && prefab)
        Instantiate();
    return m_instance;
}

Object* PrefabReference::Make(std::string_view name)
{
    Transform& place = GetTransform();
    Ref<Object> made = engine::Instantiate(prefab.Get(), place.WorldPosition(), place.WorldRotation(), &GetObject());
    if (!made)
        return nullptr;
    made->GetTransform().SetScale(1);
    made->SetName(name);
    return made;
}

void PrefabReference::Instantiate()
{
    bool replaces = instantiateMode == InstantiateMode::Replace;
    m_instance = Make(replaces ? std::string_view(prefab->Name()) : "Instance");
    if (replaces && m_instance) {
        m_instance->SetParent(GetObject().Parent());
        DestroyNow(&GetObject());
    }
}

Object* PrefabReference::SpawnDuplicate() { return prefab ? Make(prefab->Name() + "-Duplicate") : nullptr; }

} // namespace vantrel
