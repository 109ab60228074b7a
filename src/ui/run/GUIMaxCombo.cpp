#include "ui/run/GUIMaxCombo.h"

#include "core/Debug.h"
#include "engine/content/Fields.h"
#include "engine/system/EnumNames.h"
#include "scoring/RankManager.h"
#include "scoring/stunts/StuntManager.h"

namespace vantrel {

FIELDS(GUIMaxCombo, comboMaxLabel, comboFillRenderers, easyComboFillColour, hardComboFillColour, hardComboAddonObject)

static void ShowStage(const std::vector<Ref<Widget>>& stages, int shown)
{
    for (size_t i = 0; i < stages.size(); i++)
        stages[i]->GetObject().SetActive(int(i) == shown);
}

int ComboGauge::Show(const std::vector<Ref<Widget>>& stages, float ratio)
{
    int stage = int(ratio * float(stages.size() - 1));
    ShowStage(stages, stage);
    return stage;
}

void ComboGauge::Clear(const std::vector<Ref<Widget>>& stages) { ShowStage(stages, -1); }

void ComboGauge::SetColour(const std::vector<Ref<Widget>>& stages, Color easy, Color hard)
{
    for (const Ref<Widget>& stage : stages)
        stage->SetColor(RankManager::CurrentDifficulty() == Difficulty::Easy ? easy : hard);
}

void ComboGauge::ShowMost(Label& label, const std::vector<Ref<Widget>>& stages, Color easy, Color hard)
{
    const StuntManager* stunts = StuntManager::Instance();
    int most = stunts ? stunts->MaxCombo() : 0;
    float ratio = stunts ? stunts->MaxComboFillRatio() : 0;
    label.SetText(Language::Number(most));
    int stage = Show(stages, ratio);
    Debug::Log("Max combo: ", most, ", dif: ", EnumName(RankManager::CurrentDifficulty()), ", index: ", stage,
               ", ratio: ", ratio);
    SetColour(stages, easy, hard);
}

void GUIMaxCombo::Refresh()
{
    ComboGauge::ShowMost(*comboMaxLabel, comboFillRenderers, easyComboFillColour, hardComboFillColour);
    if (hardComboAddonObject)
        hardComboAddonObject->SetActive(RankManager::CurrentDifficulty() == Difficulty::Hard);
}

} // namespace vantrel
