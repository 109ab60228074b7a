// The base of managers of which one exists at a time. The newest counts; without any, Instance is null, and following
// it is an error that ends the callback, not the game. Overrides of OnCreated and OnDestroyed call the one above first.
#pragma once

#include "core/Common.h"
#include "core/Debug.h"

namespace vantrel {

template <class T>
class Singleton : public Component {
public:
    static Ref<T> Instance() { return *s_instance; }

protected:
    void OnCreated() override
    {
        if (Instance())
            Debug::Log("Singleton already instantiated: ", Name());
        s_instance = static_cast<T*>(this);
    }
    void OnDestroyed() override
    {
        if (Instance() == this)
            s_instance = nullptr;
    }

private:
    static inline PerGame<Ref<T>> s_instance;
};

} // namespace vantrel

namespace Quenlow {
template <class T>
using Singleton = vantrel::Singleton<T>;
}
