// Something that loads while the game goes on:
//
//     Loading<Object> rock = Content::LoadLater<Object>("props/Rock");
//     co_await rock;
//     if (rock.HasSucceeded())
//         Instantiate(rock.Result());
#pragma once

#include "engine/object/Asset.h"
#include "engine/object/Object.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

// What was loaded as T: an asset, a template, or the component on a template's root.
template <class T>
T* ThingAs(Thing* thing)
{
    if constexpr (std::is_same_v<T, Object> || std::is_base_of_v<Asset, T>)
        return dynamic_cast<T*>(thing);
    else if (auto* object = dynamic_cast<Object*>(thing))
        return object->GetComponent<T>();
    else
        return nullptr;
}

struct LoadingState {
    std::string address;
    bool isDone = false;
    Ref<Thing> result;
    std::vector<Delegate<void()>> onDone;
};

template <class T>
class Loading {
public:
    Loading() = default;

    // False for one that was never begun or that was released.
    bool IsValid() const { return m_state != nullptr; }
    bool IsDone() const { return m_state && m_state->isDone; }
    bool HasSucceeded() const { return Result() != nullptr; }
    // Null until it is there, and when it failed.
    T* Result() const { return IsDone() ? ThingAs<T>(m_state->result) : nullptr; }
    const std::string& Address() const { return m_state->address; }

    // Called once: in a later frame, or at once when it is already there.
    void OnDone(Delegate<void()> callback)
    {
        if (IsDone())
            callback();
        else if (m_state)
            m_state->onDone.push_back(std::move(callback));
    }
    // Gives up this claim. Others keep theirs.
    void Release() { m_state.reset(); }

private:
    friend class Content;
    explicit Loading(std::shared_ptr<LoadingState> state) : m_state(std::move(state)) {}

    std::shared_ptr<LoadingState> m_state;
};

} // namespace engine
