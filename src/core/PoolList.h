// A small pool that one owner keeps for its own components: labels of a list, arcs of an effect.
#pragma once

#include "core/Debug.h"
#include "core/TransformUtils.h"
#include "engine/object/Object.h"

#include <algorithm>
#include <functional>

namespace vantrel {

template <class T>
class PoolList {
public:
    PoolList(T* prefab, Transform* parent, int count, std::function<void(T&)> initObject = {})
        : m_prefab(prefab), m_parent(parent), m_initObject(std::move(initObject))
    {
        m_free.reserve(size_t(count));
        m_used.reserve(size_t(count));
        for (int i = 0; i < count; i++)
            Allocate();
    }

    void Allocate()
    {
        Ref<T> made = TransformUtils::Instantiate<T>(m_prefab, m_parent);
        made->GetObject().SetActive(false);
        if (m_initObject)
            m_initObject(*made);
        m_free.push_back(made);
    }

    // The one that was freed last.
    T* Spawn()
    {
        if (m_free.empty())
            Allocate();
        Ref<T> spawned = m_free.back();
        m_free.pop_back();
        m_used.push_back(spawned);
        spawned->GetObject().SetActive(true);
        return spawned;
    }
    void Despawn(T* object)
    {
        if (Remove(object))
            Free(object);
        else
            Debug::Log("Object was not in pool list used list: ", object ? object->Name() : "");
    }
    void DespawnAll()
    {
        for (const Ref<T>& object : std::exchange(m_used, {}))
            Free(object);
    }
    void Clear() { DespawnAll(); }
    // No free one is left: the next Spawn has to make one.
    bool IsFull() const { return m_free.empty(); }

    // Those in use, in the order in which they were handed out. Insert and Remove change only this list: what is taken
    // out by them isn't free again.
    int Count() const { return int(m_used.size()); }
    Ref<T>& operator[](int index) { return m_used.at(size_t(index)); }
    T* operator[](int index) const { return m_used.at(size_t(index)); }
    int IndexOf(const T* object) const
    {
        return FindIndex([&](const T* one) { return one == object; });
    }
    bool Contains(const T* object) const { return IndexOf(object) >= 0; }
    void Insert(int index, T* object) { m_used.insert(m_used.begin() + index, object); }
    void RemoveAt(int index) { m_used.erase(m_used.begin() + index); }
    bool Remove(T* object)
    {
        int index = IndexOf(object);
        if (index >= 0)
            RemoveAt(index);
        return index >= 0;
    }
    template <class Predicate>
    int FindIndex(Predicate predicate) const
    {
        auto found = std::find_if(m_used.begin(), m_used.end(), predicate);
        return found == m_used.end() ? -1 : int(found - m_used.begin());
    }
    // Negative when the first comes before the second.
    template <class Comparison>
    void Sort(Comparison comparison)
    {
        std::stable_sort(m_used.begin(), m_used.end(), [&](T* a, T* b) { return comparison(a, b) < 0; });
    }
    void Reverse() { std::reverse(m_used.begin(), m_used.end()); }
    auto begin() const { return m_used.begin(); }
    auto end() const { return m_used.end(); }

private:
    void Free(T* object)
    {
        // What died with something else is no longer handed out.
        if (!object)
            return;
        object->GetObject().SetActive(false);
        m_free.push_back(object);
    }

    Ref<T> m_prefab;
    Ref<Transform> m_parent;
    std::function<void(T&)> m_initObject;
    std::vector<Ref<T>> m_free;
    std::vector<Ref<T>> m_used;
};

} // namespace vantrel
