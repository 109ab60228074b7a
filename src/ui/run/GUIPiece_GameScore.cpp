#include "ui/run/GUIPiece_GameScore.h"

#include "core/GUIUtils.h"
#include "core/UnscaledTimeInvoker.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "presentation/audio/SoundManager.h"
#include "scoring/RankManager.h"
#include "scoring/stunts/StuntManager.h"
#include "ui/hub/HubPieces.h"
#include "ui/missions/Mission_Singleplayer.h"
#include "ui/run/GUIMaxCombo.h"

namespace vantrel {

FIELDS(GUIPiece_GameScore, pointsTransition, distanceTransition, timeTransition, pointsLabel, distanceLabel, timeLabel,
       pointsLabelPivot, pointsLabelHighlightColour, pointsLabelDifficultyOffset, difficultySprite, stuntPrefab,
       stuntNode, stuntDestination, stuntSpacing, maxActiveStunts, comboTransition, comboLabel, comboMaxLabel,
       comboMaxPulseColour, comboUpEffect, comboFillRenderers, easyComboFillColour, hardComboFillColour, comboShine,
       comboFillScrollSpeed, hardDifficultyObject, comboGlassObject, comboGlassBrokenObject, comboBreakDuration,
       comboBreakRotationAmount, breakComboSound)

static void Switch(const Ref<Object>& object, bool on)
{
    if (object)
        object->SetActive(on);
}

void GUIPiece_GameScore::OnCreated()
{
    Super::OnCreated();
    m_pointsLabelStartColor = pointsLabel->GetColor();
    m_pointsLabelStartPosition = pointsLabelPivot->Position();
    m_comboMaxStartColor = comboMaxLabel->GetColor();
    m_stuntPool.emplace(stuntPrefab.Get(), stuntNode.Get(), maxActiveStunts, [this](GUIGameScoreStunt& stunt) {
        stunt.Destination = stuntDestination;
        ListenForLife(stunt.FinishedAnimating, &GUIPiece_GameScore::OnStuntFinished);
    });
}

void GUIPiece_GameScore::SetScore(int score, bool highlight)
{
    LeaderboardUnits units = Mission::Instance() ? Mission::Instance()->Units() : LeaderboardUnits::Point;
    if (units == LeaderboardUnits::Metre)
        distanceLabel->SetText(Language::Number(score));
    else if (units == LeaderboardUnits::Second)
        timeLabel->SetText(Language::Number(score / 1000));
    else
        pointsLabel->SetText(Language::Number(score / 10 * 10));
    if (highlight)
        HighlightScore();
}

void GUIPiece_GameScore::HighlightScore()
{
    Tween::KillAll(*pointsLabel);
    pointsLabel->SetColor(pointsLabelHighlightColour);
    Tween::Value(*pointsLabel, &Label::GetColor, &Label::SetColor, m_pointsLabelStartColor, 0.5f)
        .SetDelay(1)
        .SetEase(Ease::QuintOut);
    Punch(*pointsLabelPivot, 1.5f, 0.5f);
}

void GUIPiece_GameScore::AddStuntPoints(int points, int combo, const std::string& stuntName, bool ignited,
                                        PointsAddedCallback pointsAddedCallback)
{
    combo = std::max(1, combo);
    // The combo also counts for coins and metres, and so is shown even if the stunt isn't.
    if (IsShowing())
        UpdateCombo(combo);
    bool isPaused = Mission::Instance() && Mission::Instance()->IsPaused();
    if (*SuppressStyleText || !IsShowing() || isPaused || !MakeRoomFor(points)) {
        pointsAddedCallback(points, combo);
        return;
    }
    GUIGameScoreStunt& stunt = *m_stuntPool->Spawn();
    stunt.Setup(points, combo, stuntName, ignited, std::move(pointsAddedCallback));
    int behind = m_stuntPool->Count() - 1;
    stunt.GetTransform().SetPosition({0, float(-stuntSpacing * behind), 0});
    if (behind == 0)
        stunt.AnimateAddPoints();
}

// Where no more fit, a stunt that is worth more than all that are shown takes the place of the last one: a narrow
// escape isn't passed over for two flips.
bool GUIPiece_GameScore::MakeRoomFor(int points)
{
    if (!m_stuntPool->IsFull())
        return true;
    for (const Ref<GUIGameScoreStunt>& one : *m_stuntPool)
        points -= one->Points();
    if (points <= 0)
        return false;
    m_stuntPool->Despawn((*m_stuntPool)[m_stuntPool->Count() - 1]);
    return true;
}

void GUIPiece_GameScore::OnStuntFinished(GUIGameScoreStunt& stunt)
{
    if (m_stuntPool->IndexOf(&stunt) != 0)
        Log::Error("Stunt was not expected to finish yet: ", stunt.nameText->GetText());
    m_stuntPool->Despawn(&stunt);
    for (const Ref<GUIGameScoreStunt>& one : *m_stuntPool)
        one->AnimateMoveUp(stuntSpacing);
    if (m_stuntPool->Count() == 0)
        return;
    GUIGameScoreStunt& next = *(*m_stuntPool)[0];
    if (m_stuntPool->Count() > 1)
        next.SetShortAndSweet();
    next.AnimateAddPoints();
}

void GUIPiece_GameScore::LetStuntsLeave()
{
    constexpr float lasts = 0.15f;
    if (m_leavingFor == 0)
        for (const Ref<GUIGameScoreStunt>& one : *m_stuntPool)
            one->Leave(lasts);
    m_leavingFor += Time::Delta();
    if (m_leavingFor > lasts)
        m_stuntPool->DespawnAll();
}

void GUIPiece_GameScore::ClearComboBreak()
{
    UnscaledTimeInvoker::Cancel({this, &GUIPiece_GameScore::FinishBreakCombo});
    Tween::KillAll(comboTransition->GetTransform());
    comboTransition->GetTransform().SetRotation({});
}

void GUIPiece_GameScore::UpdateCombo(int combo)
{
    const StuntManager* stunts = StuntManager::Instance();
    if (!stunts || combo < stunts->MinCombo()) {
        FinishBreakCombo();
        return;
    }
    comboLabel->SetText(Language::Number(combo));
    int stage = ComboGauge::Show(comboFillRenderers, stunts->ComboFillRatio());
    m_currentComboFillScrollSpeed =
        comboFillScrollSpeed.GetValue(float(stage) / float(std::max<size_t>(comboFillRenderers.size() - 1, 1)));
    bool isMost = combo == stunts->MaxCombo();
    if (isMost != m_maxComboShown) {
        Tween::KillAll(*comboMaxLabel);
        comboMaxLabel->SetColor(m_comboMaxStartColor);
        comboMaxLabel->GetObject().SetActive(isMost);
        if (isMost)
            Tween::Value(*comboMaxLabel, &Label::GetColor, &Label::SetColor, comboMaxPulseColour, 0.5f)
                .SetEase(Ease::SineInOut)
                .SetLoops(Tween::Endless, Loop::BackAndForth);
    }
    m_maxComboShown = isMost;
    Switch(comboGlassObject, true);
    Switch(comboGlassBrokenObject, false);
    ClearComboBreak();
    comboTransition->Show();
    if (std::exchange(m_shownCombo, combo) < combo) {
        Punch(comboLabel->GetTransform(), 1.6f, 0.5f);
        GUIUtils::Spawn(comboUpEffect, comboLabel, GUIUtils::RenderType::BACK);
    }
}

// Each piece of the gauge's glass flies off the way that its holder is turned, and falls.
void GUIPiece_GameScore::ShatterGlass()
{
    ComboGauge::Clear(comboFillRenderers);
    if (!comboGlassBrokenObject)
        return;
    Transform& glass = comboGlassBrokenObject->GetTransform();
    for (int i = 0; i < glass.ChildCount(); i++) {
        auto* piece = glass.Child(i)->GetObject().GetComponentInChildren<Widget>();
        if (!piece)
            continue;
        Vec3 fall = glass.Child(i)->Rotation().Inverse() * Vec3(0, -900, 0);
        float turn = i % 2 == 0 ? 160 : -220;
        Tween::KillAll(*piece);
        Tween::Custom(*piece, comboBreakDuration, [piece, fall, turn](float ratio) {
            piece->GetTransform().SetPosition(Vec3(0, 420 * ratio, 0) + fall * Square(ratio));
            piece->GetTransform().SetEulerAngles({0, 0, turn * ratio});
            piece->SetAlpha(1 - Square(ratio));
        }).SetEase(Ease::Linear);
    }
}

void GUIPiece_GameScore::BreakCombo()
{
    if (comboTransition->IsShowing())
        SoundManager::PlaySound(breakComboSound, SoundGroup::UI);
    m_shownCombo = 0;
    m_stuntPool->DespawnAll();
    Switch(comboGlassObject, false);
    Switch(comboGlassBrokenObject, true);
    ShatterGlass();
    comboMaxLabel->GetObject().SetActive(false);
    ClearComboBreak();
    Tween::Rotation(comboTransition->GetTransform(), {0, 0, comboBreakRotationAmount}, comboBreakDuration)
        .SetEase(Ease::Punch);
    // In real time, as the game's may have nearly stopped.
    UnscaledTimeInvoker::Invoke({this, &GUIPiece_GameScore::FinishBreakCombo}, comboBreakDuration);
}

void GUIPiece_GameScore::FinishBreakCombo()
{
    ComboGauge::Clear(comboFillRenderers);
    comboTransition->Hide();
    comboMaxLabel->GetObject().SetActive(false);
    m_maxComboShown = false;
    m_shownCombo = 0;
}

void GUIPiece_GameScore::OnShowing()
{
    Super::OnShowing();
    Ref<Mission> mission = Mission::Instance();
    LeaderboardUnits units = mission ? mission->Units() : LeaderboardUnits::Point;
    pointsTransition->SetVisible(units == LeaderboardUnits::Point);
    distanceTransition->SetVisible(units == LeaderboardUnits::Metre);
    timeTransition->SetVisible(units == LeaderboardUnits::Second);
    ShowDifficulty();
    // Not every ride sets a score, and the last ride's still stands there.
    if (mission)
        SetScore(mission->Score(), false);
    // Where stunts don't count nobody would say when a combo ends, so none is shown.
    const auto* run = mission ? mission->As<Mission_Singleplayer>() : nullptr;
    bool isCounted = !mission || (run && run->AllowStuntPoints());
    // A combo that the hero had before isn't seen to grow.
    m_shownCombo = isCounted ? StuntManager::CurrentCombo() : 0;
    UpdateCombo(m_shownCombo);
}

void GUIPiece_GameScore::ShowDifficulty()
{
    bool isHard = RankManager::CurrentDifficulty() == Difficulty::Hard;
    pointsLabelPivot->SetPosition(m_pointsLabelStartPosition +
                                  Vec3(isHard ? float(pointsLabelDifficultyOffset) : 0, 0, 0));
    if (difficultySprite)
        difficultySprite->GetObject().SetActive(isHard);
    Switch(hardDifficultyObject, isHard);
    ComboGauge::SetColour(comboFillRenderers, easyComboFillColour, hardComboFillColour);
}

void GUIPiece_GameScore::OnUpdate()
{
    Super::OnUpdate();
    if (Mission::Instance() && Mission::Instance()->IsPaused())
        m_stuntPool->DespawnAll();
    if (m_stuntPool->Count() == 0)
        m_leavingFor = 0;
    else if (*SuppressStyleText || m_leavingFor > 0)
        LetStuntsLeave();
    bool isWhole = !comboGlassObject || comboGlassObject->IsActive();
    if (comboShine && isWhole && comboTransition->IsShowing())
        comboShine->SetRotation(comboShine->Rotation() *
                                Quat::Euler(0, 0, -360 * m_currentComboFillScrollSpeed * Time::Delta()));
}

void GUIPiece_GameScore::OnHiding()
{
    Super::OnHiding();
    m_stuntPool->DespawnAll();
    Tween::KillAll(*comboMaxLabel);
    comboMaxLabel->GetObject().SetActive(false);
    m_maxComboShown = false;
    ClearComboBreak();
}

} // namespace vantrel
