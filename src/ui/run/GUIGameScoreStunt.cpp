#include "ui/run/GUIGameScoreStunt.h"

#include "core/GameManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "engine/tween/Tween.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "ui/core/LocManager.h"

namespace vantrel {

FIELDS(GUIGameScoreStunt, baseStartScale, nameText, nameTextColour, nameTextScalePivot, nameTextStartScale, scoreText,
       scoreTextColour, flameSprite, flameLevelSpriteNames, flameSpriteNameOffset, productDuration, flyDuration)

static std::string PlusNumber(int points) { return "+" + Language::Number(points); }

void GUIGameScoreStunt::OnEnabled() { Listen(Language::Changed, &GUIGameScoreStunt::OnLanguageChanged); }

void GUIGameScoreStunt::OnLanguageChanged()
{
    nameText->SetText(Language::Translate(m_stuntName));
    flameSprite->GetObject().SetActive(false);
}

void GUIGameScoreStunt::Setup(int points, int combo, const std::string& stuntName, bool ignited,
                              PointsAddedCallback callback)
{
    Tween::KillAll(GetTransform());
    GetTransform().SetScale(Vec3::One * baseStartScale);
    m_points = points;
    m_combo = combo;
    m_callback = std::move(callback);
    m_stuntName = stuntName;
    m_setupTime = Time::Now();
    m_shortAndSweet = false;
    m_hasMovedUp = false;
    nameText->SetText(Language::Translate(stuntName));
    nameText->SetColor(nameTextColour);
    nameTextScalePivot->SetScale(Vec3::One * nameTextStartScale);
    scoreText->SetText(PlusNumber(points));
    scoreText->SetColor(scoreTextColour);
    scoreText->GetTransform().SetPosition({});
    scoreText->GetTransform().SetScale(Vec3::One);
    flameSprite->GetObject().SetActive(ignited);
    if (ignited)
        ShowFlame();
    PunchName();
}

void GUIGameScoreStunt::ShowFlame()
{
    int level = Player::Instance() ? int(Player::Instance()->IgnitionLevel()) : 0;
    int last = int(flameLevelSpriteNames.size()) - 1;
    if (last >= 0)
        flameSprite->SetSpriteName(flameLevelSpriteNames[size_t(std::clamp(level - 1, 0, last))]);
    // Behind the name, on the side that the hero comes from.
    float x = float(flameSpriteNameOffset) - nameText->PrintedSize().x / 2;
    bool isMirrored = MainCamera::Instance() && MainCamera::Instance()->FlipHorizontal();
    flameSprite->GetTransform().SetPosition({isMirrored ? -x : x, 0, 0});
}

void GUIGameScoreStunt::PunchName()
{
    Tween::KillAll(*nameTextScalePivot);
    Tween::Scale(*nameTextScalePivot, Vec3::One * 1.25f, 0.5f).SetEase(Ease::Punch).UseGameTime();
}

Routine GUIGameScoreStunt::AddPoints()
{
    if (m_hasMovedUp) {
        Tween::Scale(GetTransform(), Vec3::One, 0.5f).SetEase(Ease::QuintOut).UseGameTime();
    } else {
        GetTransform().SetScale(Vec3::One);
        nameTextScalePivot->SetScale(Vec3::One);
        PunchName();
    }
    if (!m_shortAndSweet)
        co_await WaitForSeconds(1);
    // Shrunk, as letters with an outline turn grey when they fade.
    Tween::KillAll(*nameTextScalePivot);
    Tween::Scale(*nameTextScalePivot, {}, 0.25f).SetEase(Ease::BackIn).UseGameTime();
    if (m_combo > 1) {
        scoreText->SetText(PlusNumber(m_points * m_combo));
        Tween::Scale(scoreText->GetTransform(), Vec3::One * 1.35f, 0.4f).SetEase(Ease::Punch).UseGameTime();
        if (!m_shortAndSweet)
            co_await WaitForSeconds(productDuration);
    }
    FlyToScore();
    co_await WaitForSeconds(flyDuration);
    scoreText->SetAlpha(0);
    PointsAdded();
    co_await WaitForSeconds(0.1f);
    FinishedAnimating.Raise(*this);
}

void GUIGameScoreStunt::FlyToScore()
{
    Transform& score = scoreText->GetTransform();
    Tween::KillAll(score);
    if (Destination) {
        Tween::WorldPosition(score, Destination->WorldPosition(), flyDuration).SetEase(Ease::CubicIn).UseGameTime();
        Tween::Scale(score, Vec3::One * 0.7f, flyDuration).SetEase(Ease::CubicIn).UseGameTime();
    } else {
        Tween::MoveBy(score, {0, 80, 0}, flyDuration).SetEase(Ease::QuintOut).UseGameTime();
        Tween::Value(*scoreText, &Label::Alpha, &Label::SetAlpha, 0, flyDuration).UseGameTime();
    }
}

void GUIGameScoreStunt::AnimateMoveUp(int spacing)
{
    m_hasMovedUp = true;
    Tween::MoveBy(GetTransform(), {0, float(spacing), 0}, 0.4f).SetEase(Ease::QuintOut).UseGameTime();
}

void GUIGameScoreStunt::Leave(float duration)
{
    // A popup that has only just come goes at once: to see it shrink would be no more than a flicker.
    constexpr double leastAge = 0.1;
    StopRoutines();
    PointsAdded();
    Tween::KillAll(GetTransform());
    if (Time::Now() - m_setupTime < leastAge)
        GetTransform().SetScale(0);
    else
        Tween::Scale(GetTransform(), {}, duration).SetEase(Ease::BackIn).UseGameTime();
}

void GUIGameScoreStunt::PointsAdded()
{
    if (PointsAddedCallback callback = std::exchange(m_callback, {}))
        callback(m_points, m_combo);
}

void GUIGameScoreStunt::OnDisabled()
{
    if (!GameManager::HasApplicationQuit())
        PointsAdded();
    StopRoutines();
    for (Thing* thing :
         std::initializer_list<Thing*>{&GetTransform(), nameTextScalePivot.Get(), nameText.Get(), flameSprite.Get(),
                                       scoreText.Get(), scoreText ? &scoreText->GetTransform() : nullptr})
        if (thing)
            Tween::KillAll(*thing);
}

} // namespace vantrel
