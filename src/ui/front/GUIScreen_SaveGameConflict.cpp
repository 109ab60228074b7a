#include "ui/front/GUIScreen_SaveGameConflict.h"

#include "engine/content/Fields.h"
#include "missions/Mission.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIPiece_ScreenOverlay.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/front/GUIScreen_TitleLoad.h"

namespace vantrel {

FIELDS(GUIScreen_SaveGameConflict, delayBeforeResolve, infoLabelTerm, infoLabelShowDuration)

bool GUIScreen_SaveGameConflict::ShouldShow() { return SaveGameManager::IsLoaded() && SaveGameManager::HasConflict(); }

void GUIScreen_SaveGameConflict::OnOpening()
{
    Super::OnOpening();
    if (auto* overlay = GUIPiece::Get<GUIPiece_ScreenOverlay>())
        overlay->SetupInfoLabel(infoLabelTerm, infoLabelShowDuration);
    m_hasFadedOut = m_hasLoadedNewSaveGame = false;
    ScreenTransitionManager::FadeOut({this, [this] { m_hasFadedOut = true; }},
                                     Mission::Instance() ? Mission::Instance()->transitionName : "");
}

void GUIScreen_SaveGameConflict::OnUpdate()
{
    if (!m_hasFadedOut || IsTransitioning() || TimeSinceOpen() <= delayBeforeResolve)
        return;
    if (!std::exchange(m_hasLoadedNewSaveGame, true))
        SaveGameManager::ResolveConflict();
    // Whichever copy stays, GUIScreen_TitleLoad decides how to go on, and has the cover go.
    GUIScreenManager::SetScreen<GUIScreen_TitleLoad>();
}

} // namespace vantrel
