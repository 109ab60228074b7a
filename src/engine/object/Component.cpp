#include "engine/object/Component.h"

#include "engine/object/Calls.h"
#include "engine/object/Life.h"
#include "engine/object/Routines.h"

namespace engine {

const Type& Component::StaticType()
{
    static const Type type({.name = "Component"}, {});
    return type;
}

const std::string& Component::Name() const { return m_object->Name(); }

void Component::SetEnabled(bool enabled)
{
    m_isEnabled = enabled;
    if (m_object)
        Life::RefreshComponent(*this);
}

void Component::AddCall(Delegate<void()> call, float delay, float repeatEvery)
{
    Calls::Add(std::move(call), delay, repeatEvery);
}

void Component::CancelCall(const Delegate<void()>& call) { Calls::Cancel(call); }

void Component::CancelInvokes() { Calls::CancelAll(*this); }

RoutineHandle Component::StartRoutine(Routine routine) { return Routines::Start(*this, std::move(routine)); }

void Component::StopRoutine(RoutineHandle handle) { Routines::Stop(handle); }

void Component::StopRoutines() { Routines::StopAll(*this); }

} // namespace engine
