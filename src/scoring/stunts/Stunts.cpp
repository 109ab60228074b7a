#include "scoring/stunts/Stunts.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "player/Player_Frozen.h"
#include "player/Player_Skier.h"
#include "player/Player_Tumble.h"
#include "player/contacts/CollisionHandler.h"
#include "presentation/audio/SoundManager.h"
#include "threats/Threat.h"

namespace vantrel {

FIELDS(Stunt_Trick::ConsecutiveTrickConfig, sound, effect, ignitionLevel, comboIncrease)
FIELDS(Stunt_Trick, scoreMultiplier, consecutiveTricks)
FIELDS(Stunt_Backflip::MountDescriptor, modelCategory, descriptions, multiDescription, score)
FIELDS(Stunt_Backflip, mountDescriptors, defaultDescriptor)
FIELDS(Stunt_Glide::GlideLevel, description, minGlideDuration, score)
FIELDS(Stunt_Glide::GlideDescriptor, category, glideLevels)
FIELDS(Stunt_Glide, descriptors, glideMissToleranceDuration)
FIELDS(Stunt_LineSlide::MountDescriptor, modelCategory, description, score)
FIELDS(Stunt_LineSlide::LineDescriptor, colliderCategory, minSpeed, allowTakeoff, mountDescriptors, defaultDescriptor)
FIELDS(Stunt_LineSlide, lineDescriptors)
FIELDS(Stunt_RailSlide::PlayerDescriptor, playerCategory, description, baseScore, scorePerMetre)
FIELDS(Stunt_RailSlide::LineDescriptor, lineCategory, playerDescriptors)
FIELDS(Stunt_RailSlide, lineDescriptors)
FIELDS(Stunt_NarrowEscape::ThreatDescriptor, threatCategory, score, description)
FIELDS(Stunt_NarrowEscape, rideDistance, escapeDistance, minRideDuration, effect, threatDescriptors)

namespace {

int Round(float score) { return int(std::nearbyint(score)); }

} // namespace

void Stunt_Trick::OnEnabled()
{
    Listen(Player::Landed, &Stunt_Trick::OnLanded);
    Listen(Player::DamageTaken, &Stunt_Trick::OnDamageTaken);
    Listen(Player::Mounted, &Stunt_Trick::OnMounted);
    Listen(Player::TrickFinished, &Stunt_Trick::OnTrickFinished);
}

// A hero who jumps onto a mount in mid-air goes on with the same row of tricks.
void Stunt_Trick::OnMounted(Player&, Player& now, Actor*, bool)
{
    if (now.GetActor().OnGround())
        OnReset();
}

void Stunt_Trick::OnTrickFinished(Player& rider, const Player::Trick& trick, bool success)
{
    if (!success)
        return OnReset();
    const auto& config =
        consecutiveTricks.at(size_t(std::min(int(consecutiveTricks.size()) - 1, m_consecutiveAirTricks++)));
    SoundManager::PlaySound(config.sound, SoundGroup::UI);
    Player* player = Player::Instance();
    bool ignited = false;
    if (player) {
        Pool::Spawn(config.effect.Get(), player->GetTransform().WorldPosition());
        if (config.ignitionLevel != FlamePowerup::Level::None && player->CanIgniteToLevel(config.ignitionLevel))
            ignited = player->Ignite(config.ignitionLevel);
    }
    if (trick.score > 0)
        Manager->AddScore(Round(trick.score * scoreMultiplier), trick.description, config.comboIncrease, ignited);
    // One that ended on the ground isn't the first of the next jump.
    if (rider.GetActor().OnGround() || rider.GetActor().InWater())
        OnReset();
}

void Stunt_Backflip::OnEnabled()
{
    Listen(Player::Backflipped, &Stunt_Backflip::OnBackflipped);
    Listen(Player::DamageTaken, &Stunt_Backflip::OnDamageTaken);
    Listen(Player::Landed, &Stunt_Backflip::CheckFlips);
    Listen(Player::PreMounted, &Stunt_Backflip::CheckFlips);
}

void Stunt_Backflip::CheckFlips(Player& player)
{
    int count = std::exchange(m_currentCount, 0);
    if (count == 0)
        return;
    std::string category = player.ModelCategory();
    const MountDescriptor* descriptor =
        FindFirst(mountDescriptors, &MountDescriptor::modelCategory, category.empty() ? player.category : category);
    if (!descriptor)
        descriptor = &defaultDescriptor;
    const auto& names = descriptor->descriptions;
    player.Ignite(FlamePowerup::Level(std::min(count, int(FlamePowerup::Level::Blue))));
    Manager->AddScore(count * descriptor->score,
                      size_t(count) <= names.size() ? names[size_t(count) - 1] : descriptor->multiDescription, count,
                      true);
    OnBackflipLanded.Raise(count, player.category);
}

void Stunt_Glide::OnEnabled()
{
    m_glideMissTimer = glideMissToleranceDuration;
    Listen(Player::Landed, &Stunt_Glide::OnLanded);
    Listen(Player::DamageTaken, &Stunt_Glide::OnChanged);
    Listen(Player::Dismounted, &Stunt_Glide::OnChanged);
    Listen(Player::Mounted, &Stunt_Glide::OnMounted);
    Listen(Player::IgnoredFreeze, &Stunt_Glide::OnIgnoredFreeze);
    Listen(Actor::ActorJumped, &Stunt_Glide::OnActorJumped);
}

void Stunt_Glide::ResetGlide()
{
    m_glideTimer = 0;
    m_glideMissTimer = glideMissToleranceDuration;
    if (Player::Instance())
        Player::Instance()->PreIgnite(0);
}

void Stunt_Glide::OnMounted(Player& before, Player& now, Actor*, bool)
{
    if (before.category != now.category)
        ResetGlide();
}

void Stunt_Glide::OnIgnoredFreeze(Player& player)
{
    ResetGlide();
    player.Douse();
}

void Stunt_Glide::OnActorJumped(Actor& actor)
{
    const Player* player = Player::Instance();
    if (player && &player->GetActor() == &actor && player->As<Player_Skier>())
        ResetGlide();
}

void Stunt_Glide::OnFixedStep()
{
    Player* player = Player::Instance();
    if (!player || !player->IsGliding()) {
        if (m_glideMissTimer >= glideMissToleranceDuration)
            return;
        m_glideMissTimer += Time::Delta();
        if (m_glideMissTimer > glideMissToleranceDuration) {
            m_glideTimer = 0;
            if (player)
                player->PreIgnite(0);
        }
        return;
    }
    m_glideTimer += Time::Delta();
    m_glideMissTimer = 0;
    if (m_currentPlayer.Get() != player) {
        m_currentPlayer = player;
        m_currentGlideDescriptor = FindFirst(descriptors, &GlideDescriptor::category, player->category);
    }
    FlamePowerup::Level level = player->IgnitionLevel();
    if (!m_currentGlideDescriptor || size_t(level) >= m_currentGlideDescriptor->glideLevels.size() ||
        !player->CanIgniteToLevel(FlamePowerup::Level(int(level) + 1)))
        return;
    const GlideLevel& glide = m_currentGlideDescriptor->glideLevels[size_t(level)];
    float needed = glide.minGlideDuration;
    if (needed <= 0)
        return;
    if (m_glideTimer < needed) {
        player->PreIgnite(m_glideTimer / needed);
        return;
    }
    // Counts anew even if the hero doesn't catch fire, or it would score in every step.
    m_glideTimer -= needed;
    bool ignited = player->Ignite();
    if (ignited)
        Ignited.Raise(*player, level);
    if (glide.score > 0)
        Manager->AddScore(Round(glide.score), glide.description, 1, ignited);
}

void Stunt_LineSlide::OnEnabled()
{
    Listen(Player::Collided, &Stunt_LineSlide::OnCollided);
    Listen(Player::LeftGround, &Stunt_LineSlide::OnLeftGround);
}

void Stunt_LineSlide::OnCollided(Player& player, const Actor::ContactInfo& contact)
{
    CollisionHandler* handler = contact.collisionHandler;
    bool canSlide = !player.As<Player_Tumble>() && !player.IsCaught();
    if (handler && handler != m_lastCollisionHandler.Get() && canSlide && contact.normal.y > 0)
        m_lastCollisionHandler = handler;
    else if (m_lastCollisionHandler && handler != m_lastCollisionHandler.Get())
        LeaveLine(player, false);
}

void Stunt_LineSlide::OnLeftGround(Player& player)
{
    if (m_lastCollisionHandler)
        LeaveLine(player, true);
}

void Stunt_LineSlide::LeaveLine(Player& player, bool isTakeoff)
{
    Ref<CollisionHandler> handler = std::exchange(m_lastCollisionHandler, nullptr);
    float speed = player.GetActor().Velocity().Length();
    auto line = std::find_if(lineDescriptors.begin(), lineDescriptors.end(), [&](const LineDescriptor& one) {
        return one.colliderCategory == handler->category && one.minSpeed <= speed;
    });
    if (line == lineDescriptors.end() || (isTakeoff && !line->allowTakeoff))
        return;
    const MountDescriptor* mount =
        FindFirst(line->mountDescriptors, &MountDescriptor::modelCategory, player.ModelCategory());
    if (!mount)
        mount = &line->defaultDescriptor;
    OnLineSlide.Raise(player, *handler);
    Manager->AddScore(mount->score, mount->description, 1, false);
}

void Stunt_RailSlide::OnEnabled()
{
    Listen(Player::Collided, &Stunt_RailSlide::OnCollided);
    Listen(Player::LeftGround, &Stunt_RailSlide::OnLeftGround);
    Listen(Player::DamageTaken, &Stunt_RailSlide::OnChanged);
    Listen(Player::Mounted, &Stunt_RailSlide::OnMounted);
    Listen(Player::Dismounted, &Stunt_RailSlide::OnChanged);
}

void Stunt_RailSlide::OnCollided(Player& player, const Actor::ContactInfo& contact)
{
    if (contact.normal.y <= 0)
        return;
    const CollisionHandler* handler = contact.collisionHandler;
    if (handler && m_lineDescriptor && m_lineDescriptor->lineCategory == handler->category)
        return;
    FinishSlide();
    if (!handler)
        return;
    m_lastPosition = player.GetTransform().WorldPosition();
    m_distance = 0;
    m_lineDescriptor = FindFirst(lineDescriptors, &LineDescriptor::lineCategory, handler->category);
    if (m_lineDescriptor)
        m_playerDescriptor =
            FindFirst(m_lineDescriptor->playerDescriptors, &PlayerDescriptor::playerCategory, player.category);
}

void Stunt_RailSlide::OnFixedStep()
{
    if (m_playerDescriptor && Player::Instance())
        UpdateDistance(Player::Instance()->GetTransform().WorldPosition());
}

void Stunt_RailSlide::UpdateDistance(Vec3 position)
{
    m_distance += Distance(position, m_lastPosition);
    m_lastPosition = position;
}

void Stunt_RailSlide::FinishSlide()
{
    m_lineDescriptor = nullptr;
    if (const PlayerDescriptor* descriptor = std::exchange(m_playerDescriptor, nullptr))
        Manager->AddScore(descriptor->baseScore + descriptor->scorePerMetre * int(std::ceil(m_distance)),
                          descriptor->description, 1, false);
}

void Stunt_NarrowEscape::OnFixedStep()
{
    Player* player = Player::Instance();
    const Threat* threat = Threat::Instance();
    // A sleeping hero lets the threat come: that isn't a ride.
    float distance = player && threat && !player->IsCaught() && !player->As<Player_Sleeping>()
                         ? threat->GetDistanceToPoint(player->GetTransform().WorldPosition())
                         : -1;
    if (distance >= 0 && distance <= rideDistance) {
        m_rideTimer += Time::Delta();
        return;
    }
    if (distance >= 0 && distance < escapeDistance)
        return;
    if (std::exchange(m_rideTimer, 0.0f) < minRideDuration || distance < 0)
        return;
    if (const auto* descriptor = FindFirst(threatDescriptors, &ThreatDescriptor::threatCategory, threat->category))
        Manager->AddScore(descriptor->score, descriptor->description, 1, false);
    else
        Log::Warning("No descriptor for threat category [", threat->category, "]");
    Pool::Spawn(effect.Get(), player->GetTransform().WorldPosition());
    RideAvalanche.Raise(*player);
}

} // namespace vantrel
