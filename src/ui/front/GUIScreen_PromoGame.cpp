#include "ui/front/GUIScreen_PromoGame.h"

#include "core/AnalyticsManager.h"
#include "core/AssetManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "save/SaveGameManager.h"

namespace vantrel {

FIELDS(GUIScreen_PromoGame, mainTransitions, textureResourceLoaders, gameButton)

void GUIScreen_PromoGame::OnCreated()
{
    Super::OnCreated();
    ListenForLife(gameButton->Clicked, [](GUIButton&) {
        AnalyticsManager::SendEvent("promo_game_clicked", "game", "Tarnwick");
        Log::Info("Not supported on this device");
    });
}

void GUIScreen_PromoGame::OnOpening()
{
    Super::OnOpening();
    m_isWaitingToShow = true;
}

void GUIScreen_PromoGame::OnUpdate()
{
    if (!m_isWaitingToShow || !std::all_of(textureResourceLoaders.begin(), textureResourceLoaders.end(),
                                           [](const auto& loader) { return loader->IsLoaded(); }))
        return;
    m_isWaitingToShow = false;
    GUITransitionUtils::ShowAll(mainTransitions);
}

void GUIScreen_PromoGame::OnClosed()
{
    Super::OnClosed();
    SaveGameManager::SetProperty(HasBeenViewedKey, 1);
    SaveGameManager::Save();
}

} // namespace vantrel
