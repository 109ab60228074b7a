#include "player/PlayerManager.h"

#include "core/ParticleSystemUtils.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/Renderer.h"
#include "engine/tween/Tween.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/effects/FXTrail.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(PlayerManager)
FIELDS(Player_Dead)
FIELDS(PlayerReference, playerPrefab, npcPrefab, playerAttachment)
FIELDS(PlayerFollower, copyRotation)

Player* PlayerManager::FinishSpawn(Object* spawned)
{
    auto* player = spawned ? spawned->GetComponent<Player>() : nullptr;
    // Whatever the hero rides, his figure sits on it as a rider.
    if (player && *Hero)
        if (Attachment* rider = (*Hero)->GetPlayerAttachment())
            player->TryAttach(*rider, Player::Arrival::ComesAlong);
    return player;
}

void PlayerManager::SetLocalPlayer(Player* player)
{
    Player::s_instance = player;
    CaveReverb::LocalPlayer = player ? &player->GetTransform() : nullptr;
}

Player* PlayerManager::SpawnPlayer(Player* playerPrefab, PlayerType type, Vec3 position, const Quat& rotation)
{
    Player* player = playerPrefab ? FinishSpawn(Pool::Spawn(&playerPrefab->GetObject(), position, rotation)) : nullptr;
    if (!player)
        return nullptr;
    (*s_players)[type] = player;
    if (type == PlayerType::Human_Local)
        SetLocalPlayer(player);
    PlayerAdded.Raise(*player, nullptr);
    return player;
}

Player* PlayerManager::GetPlayer(PlayerType type)
{
    auto found = s_players->find(type);
    return found == s_players->end() ? nullptr : found->second.Get();
}

Player* PlayerManager::LivingPlayer()
{
    Player* player = Player::Instance();
    return player && !player->IsCaught() ? player : nullptr;
}

std::vector<Player*> PlayerManager::GetPlayers(PlayerGroup group)
{
    std::vector<Player*> players;
    for (const auto& [type, player] : *s_players)
        if (player && (group == PlayerGroup::All || type == PlayerType::Human_Local))
            players.push_back(player);
    return players;
}

static auto FindSlot(std::map<PlayerManager::PlayerType, Ref<Player>>& players, const Player& player)
{
    return std::find_if(players.begin(), players.end(), [&](auto& slot) { return slot.second.Get() == &player; });
}

bool PlayerManager::CanReplace(const Player& currentPlayer, const Player* newPlayerPrefab)
{
    return newPlayerPrefab && Pool::Instance() && FindSlot(*s_players, currentPlayer) != s_players->end();
}

// Bodies that are bigger than the one before would begin inside the slope. Lifts them by one unit at most.
Vec3 PlayerManager::LiftOutOfGround(const Player& prefab, Vec3 position)
{
    const auto* circle = prefab.GetComponent<CircleCollider2D>();
    if (!circle)
        return position;
    RayHit2D hit;
    bool isIn = Physics2D::CircleCast({position.x, position.y + 1}, circle->Radius(), {0, -1}, 1,
                                      prefab.GetActor().basePhysics.groundRaycastLayerMask, {&hit, 1}) > 0;
    return isIn ? Vec3(hit.centroid) : position;
}

// A hero who jumps off his mount below a roof would otherwise begin beyond its line, and fly through the rock.
static Vec3 KeepUnderRoof(const Player& before, const Player& prefab, Vec3 position)
{
    const auto* circle = prefab.GetComponent<CircleCollider2D>();
    Vec2 from = before.GetTransform().WorldPosition().XY(), way = position.XY() - from;
    float distance = way.Length();
    if (!circle || distance <= 0)
        return position;
    RayHit2D hit;
    bool isRoofBetween = Physics2D::CircleCast(from, circle->Radius(), way / distance, distance,
                                               PhysicsManager::Instance()->ceilingLayerMask, {&hit, 1}) > 0;
    return isRoofBetween ? Vec3(hit.centroid) : position;
}

// The new body grows out of the one before, flat and wide at first: nobody sees the exchange itself.
static void SpringUp(const Player& player)
{
    if (!player.GetActor().model)
        return;
    Transform& look = player.GetActor().model->GetTransform();
    Tween::KillAll(look);
    look.SetScale({1.3f, 0.45f, 1});
    Tween::Scale(look, Vec3::One, 0.35f).SetEase(Ease::BackOut).UseGameTime();
}

// Leaves copies of the old body's trails behind, which fade: the tail of the hero's fire, his track in the snow. The
// trails themselves are gone with it at once.
static void LeaveTrails(const Player& player)
{
    constexpr float fadeFor = 0.25f;
    for (const FXTrail* trail : player.GetObject().GetComponentsInChildren<FXTrail>()) {
        const auto* line = trail->GetComponent<LineRenderer>();
        if (!line || !line->IsActiveAndEnabled() || line->points.size() < 2)
            continue;
        Object& object = Object::Create("TrailLeft");
        object.SetLayer(trail->GetObject().Layer());
        auto& left = object.AddComponent<LineRenderer>();
        left.SetSharedMaterial(line->SharedMaterial());
        left.points = line->points;
        left.startWidth = line->startWidth;
        left.endWidth = line->endWidth;
        left.startColor = line->startColor;
        left.endColor = line->endColor;
        left.steepest = line->steepest;
        Tween::Custom(left, fadeFor, [&left, alpha = line->color.a](float ratio) {
            left.color.a = alpha * (1 - ratio);
            if (ratio >= 1)
                Destroy(&left.GetObject());
        }).UseGameTime();
    }
}

Player* PlayerManager::ReplacePlayer(Player& currentPlayer, Player* newPlayerPrefab, Vec3 position,
                                     const Quat& rotation, Vec2 velocity, FlamePowerup::Level ignitionLevel)
{
    if (!CanReplace(currentPlayer, newPlayerPrefab))
        return &currentPlayer;
    PlayerType type = FindSlot(*s_players, currentPlayer)->first;
    PlayerRemoved.Raise(currentPlayer);
    bool burntAlready = currentPlayer.IgnitionLevel() >= ignitionLevel;
    Vec2 drawnBehind = currentPlayer.GetActor().GetRigidbody().DrawnBehind();
    position = LiftOutOfGround(*newPlayerPrefab, KeepUnderRoof(currentPlayer, *newPlayerPrefab, position));
    LeaveTrails(currentPlayer);
    ParticleSystemUtils::LeaveParticles(currentPlayer.GetObject());
    Pool::Despawn(&currentPlayer);

    Object* spawned = Pool::Spawn(&newPlayerPrefab->GetObject(), position, rotation);
    // The pool makes nothing while it is being cleared.
    if (!spawned)
        return &currentPlayer;
    auto* player = spawned->GetComponent<Player>();
    player->GetActor().GetRigidbody().SetDrawnBehind(drawnBehind);
    player->GetActor().BeginWith(velocity);
    // In the air a held press would turn him over. The player meant it for the body before, to climb on an eagle, say.
    bool isPressing = currentPlayer.m_life.isPressOld || currentPlayer.LiftInput() != 0;
    player->m_life.isPressOld = isPressing && !currentPlayer.GetActor().OnGround();
    if (ignitionLevel >= FlamePowerup::Level::Yellow) {
        float invulnerableFor = player->InvulnerabilityTimer();
        if (burntAlready)
            player->TakeOverFire(ignitionLevel);
        else
            player->Ignite(ignitionLevel);
        // Catching fire ends the time in which a new body can't be hurt. A hero who mounts in the middle of a flip
        // needs it: he lands upside down.
        player->SetInvulnerabilityTimer(invulnerableFor);
    }
    FinishSpawn(spawned);
    SpringUp(*player);
    (*s_players)[type] = player;
    if (Player::Instance() == &currentPlayer)
        SetLocalPlayer(player);
    PlayerAdded.Raise(*player, &currentPlayer);
    return player;
}

ChangeOfBody::ChangeOfBody(Player& before)
    : riders(before.PopAttachments()), m_before(before), m_lookedAt(before.LookAtPos())
{}

Player* ChangeOfBody::To(Player* prefab, Vec3 position, const Quat& rotation, Vec2 velocity,
                         Player::Level ignitionLevel)
{
    Player* player = PlayerManager::ReplacePlayer(m_before, prefab, position, rotation, velocity, ignitionLevel);
    if (const ModelRenderer* look = springsUp ? nullptr : player->GetActor().model.Get()) {
        Tween::KillAll(look->GetTransform());
        look->GetTransform().SetScale(1);
    }
    // Followers first: they have seats for the riders, too.
    player->PushFollowers(followers);
    player->PushAttachments(riders);
    // The view stays where it was, and eases over.
    Player::ViewJumped.Raise(player->LookAtPos() - m_lookedAt);
    return player;
}

void PlayerManager::ReplacePlayer(Player& player, Attachment& attachment)
{
    auto slot = FindSlot(*s_players, player);
    if (slot == s_players->end())
        return;
    (*s_attachments)[slot->first] = &attachment;
    s_players->erase(slot);
}

void PlayerManager::ReplacePlayer(Attachment& attachment, Player& player)
{
    for (auto slot = s_attachments->begin(); slot != s_attachments->end(); ++slot)
        if (slot->second.Get() == &attachment) {
            (*s_players)[slot->first] = &player;
            s_attachments->erase(slot);
            return;
        }
}

void PlayerManager::RemovePlayer(PlayerType type)
{
    Ref<Player> player = GetPlayer(type);
    if (player) {
        PlayerRemoved.Raise(*player);
        Pool::Despawn(player.Get());
    }
    s_players->erase(type);
    if (type == PlayerType::Human_Local)
        SetLocalPlayer(nullptr);
}

void PlayerFollower::OnFrame()
{
    const Player* player = Player::Instance();
    if (!player)
        return;
    GetTransform().SetWorldPosition(player->GetTransform().WorldPosition());
    if (copyRotation)
        GetTransform().SetWorldRotation(player->GetTransform().WorldRotation());
}

} // namespace vantrel
