#include "ui/hub/DifficultyWidgets.h"

#include "engine/content/Fields.h"
#include "engine/tween/Tween.h"
#include "presentation/audio/SoundManager.h"
#include "scoring/RankManager.h"
#include "scoring/stunts/StuntManager.h"

namespace vantrel {

FIELDS(GUIPiece_HubChooseDifficulty, easyButton, easySound, hardButton, hardSound, comboMaxLabel, comboFillRenderers,
       easyComboFillTexture, hardComboFillTexture, hardComboAddonObject, comboPunchPivot, comboPunchDuration,
       comboPunchScale)
FIELDS(GUIDifficultyWidget, sprite, easySpriteName, hardSpriteName, label, easyDifficultyTerm, hardDifficultyTerm)

static bool IsEasy() { return RankManager::CurrentDifficulty() == Difficulty::Easy; }

void ComboGauge::Show(Label& maxLabel, const std::vector<Ref<Widget>>& fills, const Color& easyFill,
                      const Color& hardFill)
{
    Ref<StuntManager> stunts = StuntManager::Instance();
    if (!stunts)
        return;
    maxLabel.SetText(Concat(stunts->MaxCombo()));
    auto shown = size_t(stunts->MaxComboFillRatio() * float(fills.size() - 1));
    for (size_t i = 0; i < fills.size(); i++) {
        fills[i]->GetObject().SetActive(i == shown);
        fills[i]->SetColor(IsEasy() ? easyFill : hardFill);
    }
}

void ComboGauge::Punch(Transform& pivot, float scale, float duration)
{
    Tween::KillAll(pivot);
    pivot.SetScale(1);
    Tween::Scale(pivot, Vec3::One * scale, duration).SetEase(Ease::Punch);
}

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
    ComboGauge::Show(*comboMaxLabel, comboFillRenderers, easyComboFillTexture, hardComboFillTexture);
    if (hardComboAddonObject)
        hardComboAddonObject->SetActive(!IsEasy());
}

void GUIPiece_HubChooseDifficulty::OnButtonClicked(GUIButton& button)
{
    bool isEasy = &button == easyButton;
    RankManager::Instance()->SetCurrentDifficulty(isEasy ? Difficulty::Easy : Difficulty::Hard);
    UpdateDifficulty();
    SoundManager::PlaySound(isEasy ? easySound : hardSound, SoundGroup::UI);
    ComboGauge::Punch(*comboPunchPivot, comboPunchScale, comboPunchDuration);
}

void GUIDifficultyWidget::Refresh()
{
    sprite->SetSpriteName(IsEasy() ? easySpriteName : hardSpriteName);
    label->SetTerm(IsEasy() ? easyDifficultyTerm : hardDifficultyTerm);
}

} // namespace vantrel
