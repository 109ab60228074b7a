#include "ui/run/TokenRestart.h"

#include "engine/gui/Label.h"
#include "missions/Mission.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIButton.h"

namespace vantrel {

static bool CanPay(int cost) { return cost <= 0 || (SaveGameManager::IsLoaded() && SaveGameManager::Tokens() >= cost); }

void TokenRestart::ShowCost(GUIButton& button, Label& costLabel, Object& freeObject)
{
    int cost = Mission::Instance()->TokensToRestart();
    costLabel.SetText(cost > 0 ? Language::Number(cost) : "");
    freeObject.SetActive(cost == 0);
    button.SetDisabled(!CanPay(cost));
}

bool TokenRestart::Pay(const Sound* clickedSound)
{
    int cost = Mission::Instance()->TokensToRestart();
    if (!CanPay(cost))
        return false;
    SoundManager::PlaySound(clickedSound, SoundGroup::UI);
    Mission::Instance()->Purse().SetFare(cost);
    return true;
}

} // namespace vantrel
