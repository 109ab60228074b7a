// Another game. Nothing leads here yet.
#pragma once

#include "ui/core/GUIButton.h"

namespace vantrel {

class TextureResourceLoader;

class GUIScreen_PromoGame : public GUIScreen {
    COMPONENT(GUIScreen_PromoGame, GUIScreen)
public:
    static constexpr const char* HasBeenViewedKey = "promo_viewed_tw";

    // Shown once all pictures are loaded.
    GUITransitions mainTransitions;
    std::vector<Ref<TextureResourceLoader>> textureResourceLoaders;
    Needed<GUIButton> gameButton;

    static bool ShouldShow() { return false; }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnUpdate() override;
    void OnClosed() override;

private:
    bool m_isWaitingToShow = false;
};

} // namespace vantrel
