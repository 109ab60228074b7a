// The first thing in the first scene. Sets the pace of the game, makes the managers, and goes when the first screen is
// open.
#pragma once

#include "core/AssetManager.h"

namespace vantrel {

class SplashLoader : public Component {
    COMPONENT(SplashLoader, Component)
public:
    // Hides the screen until the managers begin to load.
    Ref<Renderer> coverRenderer;
    // In the order in which they are made. The screen manager must be one of them.
    std::vector<AssetReference> managerAssetRefs;

protected:
    void OnStarted() override { StartRoutine(Start()); }

private:
    Routine Start();
};

} // namespace vantrel
