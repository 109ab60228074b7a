#include "ui/front/SplashLoader.h"

#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(SplashLoader, coverRenderer, managerAssetRefs)

static bool IsFirstScreenOpen()
{
    GUIScreen* screen = GUIScreenManager::CurrentScreen();
    return screen && screen->IsOpen();
}

Routine SplashLoader::Start()
{
    App::SetTargetFrameRate(App::DisplayRefresh());
    Time::SetScale(1);
    if (coverRenderer)
        coverRenderer->SetEnabled(false);
    co_await NextFrame();

    std::vector<Loading<Object>> managers;
    for (const AssetReference& reference : managerAssetRefs)
        managers.push_back(Content::LoadLater<Object>(reference.AssetGUID));
    for (const Loading<Object>& manager : managers)
        co_await manager;
    co_await NextFrame();

    for (const Loading<Object>& manager : managers) {
        if (manager.HasSucceeded()) {
            Log::Info("Starting ", manager.Result()->Name());
            Instantiate(manager.Result());
        } else {
            Log::Error("The game starts without ", manager.Address(), ", which could not be loaded");
        }
    }
    if (!GUIScreenManager::Instance()) {
        Log::Error("The game can't start without a screen manager");
        App::Quit(1);
        co_return;
    }

    while (!IsFirstScreenOpen())
        co_await NextFrame();
    Log::Info("Started: ", GUIScreenManager::CurrentScreen()->Name(), " is open");
    co_await NextFrame();
    Destroy(&GetObject());
}

} // namespace vantrel
