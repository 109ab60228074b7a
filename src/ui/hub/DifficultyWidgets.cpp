#include "ui/hub/DifficultyWidgets.h"

#include "engine/content/Fields.h"
#include "presentation/audio/SoundManager.h"
#include "scoring/RankManager.h"
#include "ui/hub/HubPieces.h"
#include "ui/run/GUIMaxCombo.h"

namespace vantrel {

FIELDS(GUIPiece_HubChooseDifficulty, easyButton, easySound, hardButton, hardSound, comboMaxLabel, comboFillRenderers,
       easyComboFillColour, hardComboFillColour, hardComboAddonObject, comboPunchPivot, comboPunchDuration,
       comboPunchScale)
FIELDS(GUIDifficultyWidget, sprite, easySpriteName, hardSpriteName, label, easyDifficultyTerm, hardDifficultyTerm)

static bool IsEasy() { return RankManager::CurrentDifficulty() == Difficulty::Easy; }

void GUIPiece_HubChooseDifficulty::OnCreated()
{
    Super::OnCreated();
    ListenForLife(easyButton->Clicked, &GUIPiece_HubChooseDifficulty::OnButtonClicked);
    ListenForLife(hardButton->Clicked, &GUIPiece_HubChooseDifficulty::OnButtonClicked);
}

void GUIPiece_HubChooseDifficulty::OnShowing()
{
    UpdateDifficulty();
    Interface::Select(&(IsEasy() ? easyButton : hardButton)->GetObject());
}

void GUIPiece_HubChooseDifficulty::UpdateDifficulty()
{
    easyButton->SetSelected(IsEasy());
    hardButton->SetSelected(!IsEasy());
    ComboGauge::ShowMost(*comboMaxLabel, comboFillRenderers, easyComboFillColour, hardComboFillColour);
    if (hardComboAddonObject)
        hardComboAddonObject->SetActive(!IsEasy());
}

void GUIPiece_HubChooseDifficulty::OnButtonClicked(GUIButton& button)
{
    bool isEasy = &button == easyButton;
    RankManager::Instance()->SetCurrentDifficulty(isEasy ? Difficulty::Easy : Difficulty::Hard);
    UpdateDifficulty();
    SoundManager::PlaySound(isEasy ? easySound : hardSound, SoundGroup::UI);
    Punch(*comboPunchPivot, comboPunchScale, comboPunchDuration);
}

void GUIDifficultyWidget::Refresh()
{
    sprite->SetSpriteName(IsEasy() ? easySpriteName : hardSpriteName);
    label->SetTerm(IsEasy() ? easyDifficultyTerm : hardDifficultyTerm);
}

} // namespace vantrel
