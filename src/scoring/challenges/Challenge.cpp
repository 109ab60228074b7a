#include "scoring/challenges/Challenge.h"

#include "core/GUIUtils.h"
#include "core/PhysicsManager.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "player/Modifier.h"
#include "player/Player.h"
#include "player/contacts/PlayerTrigger.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/comments/CommentManager.h"
#include "world/life/GhostBehaviour.h"

namespace vantrel {

FIELDS(Challenge::BaseRequirements, rank, items, missions, missionStars)
FIELDS(Challenge::MultiplayerRequirements, startTime, activeDuration, failOnComplete)
FIELDS(Challenge::TipMessages, playerCategories, isBurning, ghostCount, lastContactMaterial, displayAfterTime, messages)
FIELDS(Challenge, description, iconName, baseRequirements, multiplayerRequirements, rewardStars, hideRepeatProgress,
       modifiers, completionMessages, tipMessages, mirrorMode)

void Challenge::OnCreated()
{
    for (const Ref<Modifier>& modifier : modifiers)
        TransformUtils::Instantiate(modifier.Get(), &GetTransform());
}

void Challenge::OnEnabled()
{
    m_isAwaitingTip = tipMessages.displayAfterTime > 0;
    m_tipDisplayTime = Time::Now() + tipMessages.displayAfterTime;
}

void Challenge::OnFrame()
{
    if (!m_isAwaitingTip || !IsTimeForTip())
        return;
    m_isAwaitingTip = false;
    if (BestCompletionRatio() <= 0)
        CommentManager::ShowFreshMessages(tipMessages.messages);
}

bool Challenge::IsTimeForTip() const
{
    Ref<Player> player = Player::Instance();
    if (Time::Now() < m_tipDisplayTime || !player)
        return false;
    const TipMessages& tip = tipMessages;
    return (tip.playerCategories.empty() || Contains(tip.playerCategories, player->category)) &&
           (!tip.isBurning || player->GetActor().IsBurning()) &&
           int(GhostBehaviour::Instances().size()) >= tip.ghostCount &&
           (!tip.lastContactMaterial || player->GetActor().LastGroundContactMaterial() == tip.lastContactMaterial);
}

std::string Challenge::Description() const { return GUIUtils::GetTermTranslation(description); }

std::string Challenge::DescribeWith(int target) const
{
    std::string text = GUIUtils::GetTermTranslation(description, target);
    // A number shares its line with what it counts.
    for (size_t i = 1; i < text.size(); i++)
        if (text[i] == ' ' && text[i - 1] >= '0' && text[i - 1] <= '9')
            text.replace(i, 1, "\u00a0");
    return text;
}

bool Challenge::IsNew() const { return rewardStars > 0 && SaveGameManager::GetChallengeIsNew(Name()); }
void Challenge::SetIsNew(bool isNew)
{
    if (rewardStars > 0)
        SaveGameManager::SetChallengeIsNew(Name(), isNew);
}

bool Challenge::IsFinalised() const { return rewardStars <= 0 || SaveGameManager::GetChallengeIsFinalised(Name()); }
void Challenge::SetIsFinalised(bool isFinalised)
{
    if (rewardStars > 0)
        SaveGameManager::SetChallengeIsFinalised(Name(), isFinalised);
}

bool Challenge::HasBasicRequirements() const
{
    const BaseRequirements& needed = baseRequirements;
    if (RankManager::Rank() < needed.rank)
        return false;
    for (const Ref<Item>& item : needed.items)
        if (!ItemManager::Instance()->IsItemEquipped(item))
            return false;
    if (needed.missions.empty())
        return true;
    Ref<Mission> current = Mission::Instance();
    return current && std::any_of(needed.missions.begin(), needed.missions.end(), [&](const Ref<Mission>& mission) {
               return mission->MissionId() == current->MissionId() &&
                      (needed.missionStars <= 0 || mission->CurrentStars() > needed.missionStars);
           });
}

int Challenge::SavedValue() const { return SaveGameManager::GetChallengeValue(Name()); }
void Challenge::SaveValue(int value) { SaveGameManager::SetChallengeValue(Name(), value); }

int Challenge::StoredValue() const { return m_beginsAnew ? m_newValue : SavedValue(); }
void Challenge::StoreValue(int value)
{
    m_newValue = value;
    SaveValue(m_beginsAnew ? std::max(SavedValue(), value) : value);
}

void Challenge::Load() { OnLoad(); }

void Challenge::Save()
{
    SetIsNew(false);
    OnSave();
}

void Challenge::Complete()
{
    OnComplete();
    Save();
    CommentManager::ShowFreshMessages(completionMessages);
    // It counts no more in this run, and its modifiers end with it.
    if (GetObject().IsActiveInHierarchy())
        GetObject().SetActive(false);
    OnChallengeComplete.Raise(*this);
}

bool Challenge::Accepts(const Categories& required, const std::string& category)
{
    return required.empty() || Contains(required, category);
}

bool Challenge::CheckPlayerCategory(const Player& player, const std::string& requiredPlayerCategory)
{
    // Once caught, the hero fits nothing: the threat still rolls him on, lifts him and carries him through caves.
    return !player.IsCaught() && Accepts(requiredPlayerCategory, player.category);
}

bool Challenge::CheckPlayerCategories(const Player& player, const Categories& requiredPlayerCategories)
{
    return requiredPlayerCategories.empty() ||
           (!player.category.empty() && Contains(requiredPlayerCategories, player.category));
}

bool Challenge::CheckPlayerSubCategory(const Player& player, const std::string& requiredPlayerSubCategory)
{
    return Accepts(requiredPlayerSubCategory, player.subCategory);
}

bool Challenge::CheckPlayerCategory(const PlayerSkierMountTrigger& mountTrigger,
                                    const std::string& requiredMountCategory)
{
    return Accepts(requiredMountCategory, mountTrigger.mountCategory);
}

bool Challenge::CheckAttachmentCategory(const Player& player, const std::string& requiredAttachmentCategory)
{
    return requiredAttachmentCategory.empty() || player.HasAttachment(requiredAttachmentCategory);
}

bool Challenge::CheckAttachmentCategories(const Player& player, const Categories& requiredAttachmentCategories)
{
    return std::all_of(requiredAttachmentCategories.begin(), requiredAttachmentCategories.end(),
                       [&](const std::string& category) { return CheckAttachmentCategory(player, category); });
}

bool Challenge::CheckMountAndAttachment(const Player& player, const std::string& requiredPlayerCategory,
                                        const std::string& requiredAttachmentCategory, bool eitherIsEnough)
{
    bool isRightMount = CheckPlayerCategory(player, requiredPlayerCategory);
    bool hasRider = CheckAttachmentCategory(player, requiredAttachmentCategory);
    return eitherIsEnough ? isRightMount || hasRider : isRightMount && hasRider;
}

std::string Challenge::FaultOfTarget(const char* field, int target)
{
    return target >= 1 ? std::string() : Concat(field, ": expected at least 1, found ", target);
}

bool Challenge::IsInCave(const Component& thing)
{
    return PhysicsManager::Instance()->IsPointInCave(thing.GetTransform().WorldPosition().XY());
}

bool Challenge::HasRidden(int distance)
{
    return Mission::Instance() && Mission::Instance()->CurrentDistance() >= distance;
}

} // namespace vantrel
