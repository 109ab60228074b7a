#include "core/GameManager.h"

#include "core/Debug.h"
#include "core/RandomUtils.h"
#include "core/TimeScaleManager.h"
#include "core/WorldEvents.h"
#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/sound/Mixing.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(GameManager, managerPrefabs)
FIELDS(PlatformManager::PlatformDescriptor, managers)
FIELDS(PlatformManager, editor, iOS, tvOS, googlePlay, amazon, nook, unknown)

void CreateManagers(const std::vector<Ref<Object>>& templates, Object* parent)
{
    for (const Ref<Object>& one : templates) {
        if (!one || Object::Find(one->Name()))
            continue;
        Log::Info("Starting ", one->Name());
        if (Ref<Object> manager = Instantiate(one))
            manager->SetParent(parent);
    }
}

void GameManager::OnCreated()
{
    Super::OnCreated();
    s_hasFocus = true;
    ListenForLife(App::FocusChanged, &GameManager::OnFocusChanged);
    ListenForLife(App::Quitting, &GameManager::OnQuitting);
    ListenForLife(WorldEvents::Loaded, &GameManager::OnWorldLoaded);
    ListenForLife(WorldEvents::Unloaded, &GameManager::OnWorldUnloaded);
    CreateManagers(managerPrefabs, GetObject().Parent());
    RandomUtils::Init();
}

void GameManager::OnQuitting()
{
    s_hasQuit = true;
    Debug::Log(Time::FrameCount(), " frames in ", Time::RealSinceStart(), " s");
}

void GameManager::OnEnabled()
{
    TimeScaleManager::Reset();
    Mixing::Get().SetVolume(1);
    SetState(State::Initialising);
}

void GameManager::OnFrame()
{
    if (Initialising() && m_hasWorld)
        Initialise();
    double hour = std::floor(Time::WallClock() / 3600);
    if (std::exchange(m_hour, hour) != hour)
        HourChanged.Raise();
}

void GameManager::SetState(State state)
{
    if (std::exchange(m_state, state) != state)
        OnStateChanged.Raise(state);
}

void PlatformManager::OnCreated()
{
    Super::OnCreated();
    CreateManagers(googlePlay.managers, &GetObject());
}

} // namespace vantrel
