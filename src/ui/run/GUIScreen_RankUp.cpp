// What flies on the rank screen: stars into their row, presents into their boxes, full rows into the next rank.
#include "core/AnalyticsManager.h"
#include "core/GUIUtils.h"
#include "core/Pool.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Random.h"
#include "missions/IObjective.h"
#include "missions/Item.h"
#include "missions/Rewards.h"
#include "presentation/audio/SoundManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/ChallengeManager.h"
#include "ui/hub/GUIElement_CommonStar.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/hub/ObjectiveRows.h"
#include "ui/run/GUIScreen_Rank.h"

namespace vantrel {

namespace {

Object* Spawn(const Ref<Object>& effect, Widget& on) { return GUIUtils::Instantiate(effect, &on); }

// Whole numbers, the upper one excluded.
float Jolt(int most) { return float(Random::Range(-most, most)); }

} // namespace

Routine GUIScreen_Rank::AnimateObjectiveCompletion(GUIElement_RankUpObjective& row)
{
    IObjective& objective = *row.Objective();
    ChallengeManager::FinaliseObjective(objective);
    if (objective.RewardStars() > 0)
        co_await AnimateObjectiveStar(row);
    else if (objective.GetReward() && ChallengeManager::Instance()->IsUnopened(objective.UniqueId()))
        co_await AnimateObjectiveReward(row);
}

Routine GUIScreen_Rank::AnimateObjectiveStar(GUIElement_RankUpObjective& row)
{
    Widget& star = *row.starSprite;
    Transform& place = star.GetTransform();
    Effects effects{Spawn(addStarPreDetachEffect, star)};
    row.starGlowSprite->GetObject().SetActive(true);
    row.starGlowSprite->SetAlpha(0);
    Tween::Value(*row.starGlowSprite, &Widget::Alpha, &Widget::SetAlpha, 1, 0.5f).SetEase(Ease::QuintOut);
    co_await WaitForSeconds(0.5f);

    RankManager& ranks = *RankManager::Instance();
    GUIElement_RankUpObjective::MoveWidget(star, currentStarsList->GetTransform(), true);
    star.SetDepth(100);
    effects.push_back(Spawn(addStarDetachEffect, star));
    Ref<Object> hover = Spawn(addStarHoverEffect, star);
    effects.push_back(hover);
    row.starBackgroundSprite->GetObject().SetActive(false);
    row.starGlowSprite->GetObject().SetActive(false);
    SoundManager::PlaySound(addStarMoveSound, SoundGroup::UI);

    // With more stars than places in the row the rest land on the last one.
    int target = std::min(ranks.StarsForCurrentRank(), currentStarsList->ElementCount() - 1);
    if (auto* element = currentStarsList->GetElementAt<GUIElement_CommonStar>(target)) {
        place.SetScale(1.35f);
        place.SetEulerAngles({0, 0, Random::Range(-15.0f, 15.0f)});
        Tween flight = Tween::WorldPosition(place, element->GetTransform().WorldPosition(), 0.6f).SetEase(Ease::QuadIn);
        Tween turn = Tween::Rotation(place, {}, 0.6f).SetEase(Ease::QuadOut);
        effects.push_back(Spawn(addStarSpinEffect, star));
        if (hover)
            for (ParticleSystem* particles : hover->GetComponentsInChildren<ParticleSystem>())
                particles->SetEmitting(false);
        co_await WaitUntil([&] { return !flight.IsRunning() && !turn.IsRunning(); });
        UpdateStarDisplay(ranks.CurrentRankDescriptor()->starsToComplete, target + 1);
        m_activeMainWindowEffects.push_back(Spawn(addStarLandEffect, *element->filledSprite));
    }
    star.GetObject().SetActive(false);
    for (const Ref<Object>& effect : effects)
        Pool::Despawn(effect.Get());
    ranks.SetStarsForCurrentRank(ranks.StarsForCurrentRank() + 1);
    if (ranks.StarsForCurrentRank() >= ranks.CurrentRankDescriptor()->starsToComplete)
        co_await AnimateRankUp();
}

Routine GUIScreen_Rank::AnimateObjectiveReward(GUIElement_RankUpObjective& row)
{
    Widget& icon = *row.rewardIconSprite;
    Transform& place = icon.GetTransform();
    Effects effects{Spawn(addStarPreDetachEffect, icon)};
    co_await WaitForSeconds(0.6f);

    GUIElement_RankUpObjective::MoveWidget(icon, GetTransform(), true);
    SoundManager::PlaySound(rewardMoveSound, SoundGroup::UI);
    co_await NextFrame();
    row.rewardIconBackgroundSprite->GetObject().SetActive(false);
    place.SetScale(1);
    effects.push_back(Spawn(addStarDetachEffect, icon));
    Tween::Position(place, {}, 0.5f).SetEase(Ease::CubicOut);
    Tween::Scale(place, Vec3::One * 1.5f, 0.4f).SetEase(Ease::CubicOut);
    mainWindowTransition->Hide();
    objectivesWindowTransition->Hide();
    co_await WaitForSeconds(0.5f);
    Tween::Scale(place, Vec3::One * 0.01f, 0.4f).SetEase(Ease::BackIn);
    co_await WaitForSeconds(0.3f);
    m_activeMainWindowEffects.push_back(Spawn(giftSwapEffect, icon));
    co_await WaitForSeconds(0.1f);
    for (const Ref<Object>& effect : effects)
        Pool::Despawn(effect.Get());

    auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
    if (!gifts)
        co_return;
    m_finishedShowingGifts = false;
    gifts->ShowGift(*row.Objective()->GetReward(), row.Objective()->UniqueId(), row.Objective()->Description());
    co_await WaitUntil([this] { return m_finishedShowingGifts; });
    icon.GetObject().SetActive(false);
}

// Only where the stars that the player has lead to another rank: at the highest one the row stays full.
Routine GUIScreen_Rank::AnimateRankUp()
{
    RankManager& ranks = *RankManager::Instance();
    int rankBefore = ranks.CurrentRank();
    ranks.Load();
    if (ranks.CurrentRank() <= rankBefore)
        co_return;
    for (const Ref<Object>& effect : std::exchange(m_activeRankUpEffects, {}))
        Pool::Despawn(effect.Get());
    co_await WaitForSeconds(1);
    co_await AnimateStarsIntoNumber();
    co_await AnimateNewRank();
    for (int rank = rankBefore + 1; rank <= ranks.CurrentRank(); rank++)
        AnalyticsManager::SendEvent("rank_up", "rank", Concat("Rank", rank < 10 ? "0" : "", rank));
    co_await WaitForSeconds(1);
    co_await ShowUnopenedRewards();
}

Routine GUIScreen_Rank::AnimateStarsIntoNumber()
{
    int count = currentStarsList->ElementCount();
    for (int i = 0; i < count; i++) {
        auto* star = currentStarsList->GetElementAt<GUIElement_CommonStar>(i);
        Transform& place = star->GetTransform();
        Tween::Rotation(place, {0, 0, Jolt(45)}, 0.25f).SetEase(Ease::QuintIn);
        Tween flight =
            Tween::WorldPosition(place, rankNumberLabel->GetTransform().WorldPosition(), 0.25f).SetEase(Ease::QuintIn);
        co_await WaitUntil([&] { return !flight.IsRunning(); });
        m_activeMainWindowEffects.push_back(Spawn(rankUpStarLandEffect, *rankNumberLabel));
        star->GetObject().SetActive(false);
        SoundManager::PlaySound(changeRankSound, SoundGroup::UI);
        rankNameLabel->SetColor(Lerp(rankNameNormalColour, rankNameHighlightColour, float(i + 1) / float(count)));
        ShakeBadge();
    }
}

void GUIScreen_Rank::ShakeBadge()
{
    RestBadge();
    Transform& badge = rankWidget->GetTransform();
    Tween::MoveBy(badge, {Jolt(50), Jolt(50), 0}, 0.25f).SetEase(Ease::Punch);
    Tween::Rotation(badge, {0, 0, Jolt(10)}, 0.25f).SetEase(Ease::Punch);
    Tween::Scale(badge, Vec3::One * 1.1f, 0.25f).SetEase(Ease::Punch);
}

Routine GUIScreen_Rank::AnimateNewRank()
{
    auto fadeTo = [this](float alpha, float duration) {
        Tween::Value(*rankDetails, &Panel::Alpha, &Panel::SetAlpha, alpha, duration).SetEase(Ease::CubicOut);
        return Tween::Value(*rankWidget, &Panel::Alpha, &Panel::SetAlpha, alpha, duration).SetEase(Ease::CubicOut);
    };
    currentStarsList->ClearElements();
    Tween going = fadeTo(0, 0.35f);
    co_await WaitUntil([&] { return !going.IsRunning(); });

    ShowRank();
    rankNameLabel->SetColor(rankNameNormalColour);
    m_activeRankUpEffects.push_back(Spawn(changeRankEffect, *rankNumberLabel));
    SoundManager::PlaySound(RankManager::Instance()->CurrentRankDescriptor()->rankUpSound, SoundGroup::UI);
    RestBadge();
    rankWidget->GetTransform().SetScale(1.25f);
    Tween::Scale(rankWidget->GetTransform(), Vec3::One, 0.5f).SetEase(Ease::CubicOut);
    Tween coming = fadeTo(1, 0.5f);
    co_await WaitUntil([&] { return !coming.IsRunning(); });
    SoundManager::PlaySound(changeRankCheerSound, SoundGroup::UI);
    objectivesWindowTransition->Hide();
}

// The player has had these presents since the goal was ticked off, or they came with stars from another of his
// computers: the boxes only show them.
Routine GUIScreen_Rank::ShowUnopenedRewards()
{
    auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
    std::vector<PendingReward> rewards = RankManager::Instance()->UnopenedRewards();
    if (!gifts || rewards.empty())
        co_return;
    m_finishedShowingGifts = false;
    gifts->ShowGiftsForPendingRewards(rewards);
    mainWindowTransition->Hide();
    co_await WaitUntil([this] { return m_finishedShowingGifts; });
    mainWindowTransition->Show();
}

} // namespace vantrel
