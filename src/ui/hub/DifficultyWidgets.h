// Easy or hard, and how high the combo may climb.
#pragma once

#include "presentation/audio/SoundKinds.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIPiece.h"

namespace vantrel {

class GUIPiece_HubChooseDifficulty : public GUIPiece {
    COMPONENT(GUIPiece_HubChooseDifficulty, GUIPiece)
public:
    Needed<GUIButton> easyButton;
    Ref<Sound> easySound;
    Needed<GUIButton> hardButton;
    Ref<Sound> hardSound;
    Needed<Label> comboMaxLabel;
    std::vector<Ref<Widget>> comboFillRenderers;
    Color easyComboFillColour = Color::Hex(0xff7a2f);
    Color hardComboFillColour = Color::Hex(0xff3b5c);
    Ref<Object> hardComboAddonObject;
    Needed<Transform> comboPunchPivot;
    float comboPunchDuration = 0.35f;
    float comboPunchScale = 1.2f;

protected:
    void OnCreated() override;
    void OnShowing() override;

private:
    void UpdateDifficulty();
    void OnButtonClicked(GUIButton& button);
};

// Only shows which difficulty is chosen.
class GUIDifficultyWidget : public Component {
    COMPONENT(GUIDifficultyWidget, Component)
public:
    Needed<Sprite> sprite;
    std::string easySpriteName = "gui_icon_bw_easy";
    std::string hardSpriteName = "gui_icon_bw_hard";
    Needed<Label> label;
    std::string easyDifficultyTerm = "DIFFICULTY_EASY";
    std::string hardDifficultyTerm = "DIFFICULTY_HARD";

    void Refresh();

protected:
    void OnEnabled() override { Refresh(); }
};

} // namespace vantrel
