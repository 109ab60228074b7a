#include "scoring/comments/FeatComments.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "missions/Boosters.h"
#include "player/contacts/CollisionHandler.h"
#include "scoring/stunts/Stunts.h"
#include "threats/Collectable.h"

namespace vantrel {

FIELDS(Comment_Backflip, requiredConsecutiveCount)
FIELDS(Comment_Glide, requiredLevel)
FIELDS(Comment_HeightAboveGround, requiredHeight, checkHeightPeriod)
FIELDS(Comment_LineSlide, playerCategories, collisionHandlerCategories, chance)
FIELDS(Comment_Booster, booster)
FIELDS(Comment_Collect, collectableCategory, chance)

void Comment_Backflip::OnEnabled() { Listen(Stunt_Backflip::OnBackflipLanded, &Comment_Backflip::OnBackflipLanded); }

void Comment_Backflip::OnBackflipLanded(int consecutiveCount, const std::string&)
{
    if (consecutiveCount >= requiredConsecutiveCount)
        ShowMessagesAndComplete();
}

void Comment_Glide::OnEnabled() { Listen(Stunt_Glide::Ignited, &Comment_Glide::OnIgnited); }

void Comment_Glide::OnIgnited(Player&, FlamePowerup::Level level)
{
    if (level >= requiredLevel)
        ShowMessagesAndComplete();
}

std::string Comment_HeightAboveGround::FindFault() const
{
    return checkHeightPeriod > 0 ? std::string() : "checkHeightPeriod: expected more than 0";
}

void Comment_HeightAboveGround::OnEnabled()
{
    Invoke(&Comment_HeightAboveGround::CheckHeight, checkHeightPeriod, checkHeightPeriod);
}

void Comment_HeightAboveGround::OnDisabled() { CancelInvoke(&Comment_HeightAboveGround::CheckHeight); }

void Comment_HeightAboveGround::CheckHeight()
{
    Ref<Player> player = Player::Instance();
    if (!player)
        return;
    Vec3 position = player->GetTransform().WorldPosition();
    // Over a gap there is no height.
    std::optional<float> ground = PhysicsManager::Instance()->GetGroundHeight(position.x);
    if (ground && position.y - *ground >= requiredHeight)
        ShowMessagesAndComplete();
}

void Comment_LineSlide::OnEnabled() { Listen(Stunt_LineSlide::OnLineSlide, &Comment_LineSlide::OnLineSlide); }

void Comment_LineSlide::OnLineSlide(Player& player, CollisionHandler& line)
{
    if (Accepts(playerCategories, player.category) && Accepts(collisionHandlerCategories, line.category))
        SpeakByChance(chance);
}

void Comment_Booster::OnEnabled() { Listen(Item_Booster::Used, &Comment_Booster::OnUsed); }

void Comment_Booster::OnUsed(Item_Booster& usedBooster)
{
    if (!booster || booster == &usedBooster)
        ShowMessagesAndComplete();
}

void Comment_Collect::OnEnabled() { Listen(Collectable::OnPlayerCollect, &Comment_Collect::OnCollect); }

void Comment_Collect::OnCollect(Player&, Collectable& collectable)
{
    if (Accepts(collectableCategory, collectable.category))
        SpeakByChance(chance);
}

} // namespace vantrel
