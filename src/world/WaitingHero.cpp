#include "world/WaitingHero.h"

#include "core/PhysicsManager.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/Animator.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/figures/Ribbon.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"
#include "engine/tween/Ease.h"
#include "player/Player.h"
#include "presentation/models/ModelRenderer.h"
#include "world/Location.h"
#include "world/Ride.h"
#include "world/StartingMount.h"

namespace vantrel {

FIELDS(WaitingHero, scene, model, bird, waitClip, boredClip, boredPeriod, jumpClip, growDuration, isAtStart)

void WaitingHero::OnCreated()
{
    ListenForLife(Ride::Started, &WaitingHero::JumpOn);
    ListenForLife(Ride::PlayerSpawned, &WaitingHero::OnPlayerSpawned);
    // Another costume is another figure.
    ListenForLife(model->PostMeshChange, &WaitingHero::Prepare);
}

bool WaitingHero::IsWaiting()
{
    Ref<Ride> ride = Ride::Now();
    return ride && Location::Instance() && !ride->IsStopped() && !Player::Instance() &&
           !ride->CurrentStartingMountNPC();
}

void WaitingHero::OnLateFrame()
{
    Grow();
    bool isWaiting = IsWaiting();
    if (isWaiting != scene->GetObject().IsActive()) {
        scene->GetObject().SetActive(isWaiting);
        if (isWaiting)
            Appear();
    }
    if (isWaiting && isAtStart && !m_isOff)
        BringMount();
    if (isWaiting && isAtStart)
        StandOnGround();
    // The figure of another costume comes a moment after the last one has gone.
    if (isWaiting && !m_body)
        Prepare();
    if (!isWaiting || m_isOff || !m_body)
        return;
    SeatBird();
    m_boredTimer -= Time::Delta();
    if (m_boredTimer > 0 && m_body->IsPlaying())
        return;
    Play(m_boredTimer > 0 ? *waitClip : *boredClip);
    if (m_boredTimer <= 0)
        m_boredTimer = boredClip->length + boredPeriod.GetRandomValue();
}

void WaitingHero::Appear()
{
    m_isOff = false;
    m_boredTimer = boredPeriod.GetRandomValue();
    scene->Stop();
    scene->PlayClip(SceneClip());
    scene->Sample();
    scene->Stop();
    Prepare();
}

AnimationClip& WaitingHero::SceneClip() const
{
    auto* mount = m_mount ? m_mount->GetComponent<ClipPlayer>() : nullptr;
    return *(mount ? *mount : *scene).clips[0];
}

// The player may choose another mount while the hero waits.
void WaitingHero::BringMount()
{
    const StartingMount* chosen = Ride::Now()->GetCurrentStartingMount();
    Ref<Object> prefab = chosen ? chosen->npc : Ref<Object>();
    if (prefab == m_mountPrefab)
        return;
    m_mountPrefab = prefab;
    if (m_mount)
        Destroy(m_mount);
    m_mount = prefab ? TransformUtils::Instantiate(prefab.Get(), &scene->GetTransform()) : nullptr;
    Appear();
}

// A new world has no ground for its first moments.
void WaitingHero::StandOnGround()
{
    Vec3 place = Location::Instance()->StartPos();
    place.y = PhysicsManager::Instance()->GetGroundHeight(place.x).value_or(0);
    GetTransform().SetWorldPosition(place);
    // With a mount he waits further down the slope, which isn't as steep in every world.
    float x = model->GetTransform().WorldPosition().x;
    float drop = place.y - PhysicsManager::Instance()->GetGroundHeight(x).value_or(place.y);
    if (model->Mesh())
        model->Mesh()->GetTransform().SetPosition({0, -drop, 0});
}

// Where a bird can sit on this thing: its highest corner, or the middle of its highest edge. `up` is a direction of the
// thing's own, so that the seat stays the same when the thing moves.
static Vec3 FindSeat(const Transform& thing, Vec3 up)
{
    Mat4 toThing = thing.Matrix().Inverse();
    Vec3 seat;
    float best = -Infinity;
    for (const MeshRenderer* renderer : thing.GetObject().GetComponentsInChildren<MeshRenderer>()) {
        if (!renderer->mesh)
            continue;
        Mat4 matrix = toThing * renderer->GetTransform().Matrix();
        const std::vector<uint32_t>& corners = renderer->mesh->triangles;
        for (size_t i = 0; i < corners.size(); i++) {
            Vec3 corner = matrix.Point(renderer->mesh->positions[corners[i]]);
            Vec3 next = matrix.Point(renderer->mesh->positions[corners[i % 3 == 2 ? i - 2 : i + 1]]);
            for (Vec3 place : {corner, (corner + next) / 2}) {
                // Of two that are as high, the one nearer to the middle.
                float height = Dot(place, up), score = height - 0.1f * (place - up * height).Length();
                if (score > best) {
                    best = score;
                    seat = place;
                }
            }
        }
    }
    return seat;
}

// It sits on the board, or on the hero's head when a mount waits and the board is at home.
void WaitingHero::SeatBird()
{
    const Transform* board = m_mount ? nullptr : scene->GetTransform().Find("Board");
    const Transform& below = board ? *board : *model->FindNode("head", false);
    ModelMesh* mesh = board ? board->GetObject().GetComponentInChildren<ModelMesh>() : model->Mesh();
    // Not in each frame: of two ears, now one and now the other would be higher by a hair.
    if (m_seatMesh != mesh) {
        m_seatMesh = mesh;
        m_seat = FindSeat(below, board ? Vec3::Right : Vec3::Up);
    }
    // Its round belly sinks in a little.
    if (bird)
        bird->GetTransform().SetWorldPosition(below.ToWorld(m_seat) - Vec3{0, 0.05f});
}

// The figure is made to ride, on a board of its own. That one is hidden: while he waits, his board stands beside him.
void WaitingHero::Prepare()
{
    m_body = nullptr;
    if (!model->Mesh())
        return;
    Object& figure = model->Mesh()->GetObject();
    if (auto* animator = figure.GetComponent<Animator>())
        animator->SetEnabled(false);
    if (Transform* board = figure.GetTransform().Find("Board"))
        if (auto* renderer = board->GetObject().GetComponent<ModelRenderer>()) {
            // Switched off, too, or another board that the player chooses meanwhile would appear below his feet.
            renderer->SetEnabled(false);
            if (renderer->Mesh())
                renderer->Mesh()->GetObject().SetActive(false);
        }
    // The ends of long scarves would hang into the ground: wind lifts them, most of all those that are longer than he
    // is high.
    for (Ribbon* ribbon : figure.GetComponentsInChildren<Ribbon>(true))
        if (ribbon->length > 1.4f)
            ribbon->wind = {-9, ribbon->length > 3.8f ? 5.0f : 1.5f, 0};
    m_body = figure.GetComponent<ClipPlayer>();
    if (!m_body)
        m_body = &figure.AddComponent<ClipPlayer>();
    Play(*waitClip);
}

void WaitingHero::Play(AnimationClip& clip, float speed)
{
    m_body->speed = speed;
    m_body->PlayClip(clip);
    m_body->Sample();
}

void WaitingHero::JumpOn()
{
    if (!scene->GetObject().IsActive() || !m_body)
        return;
    m_isOff = true;
    Play(*jumpClip, scene->speed);
    scene->PlayClip(SceneClip());
    if (bird)
        bird->SetBool("on_ground", false);
}

void WaitingHero::OnPlayerSpawned(Player& player)
{
    if (!m_isOff || !scene->GetObject().IsActive() || !player.model)
        return;
    m_grown = player.model;
    m_grownFrom = model->scale / m_grown->scale;
    m_growTime = 0;
    m_grown->GetTransform().SetScale(m_grownFrom);
    m_landed = model->FindNode("harness", false)->WorldPosition();
    m_rider = nullptr;
    for (ModelMesh* mesh : player.GetObject().GetComponentsInChildren<ModelMesh>())
        if (mesh->category == model->Mesh()->category)
            m_rider = mesh;
    // A waiting yeti may just be waving: the one that the hero rides goes on with that.
    auto* waiting = m_mount ? m_mount->GetComponentInChildren<Animator>() : nullptr;
    auto* ridden = m_grown->GetObject().GetComponentInChildren<Animator>();
    if (waiting && ridden)
        ridden->GoOnFrom(*waiting);
}

// The figure lands near the place where he will ride, which isn't known before the first frame of the ride.
void WaitingHero::SlideIntoPlace()
{
    if (!m_rider)
        return;
    Transform& rider = m_rider->GetTransform();
    if (m_growTime == 0) {
        const Transform& seat = *rider.Parent();
        Vec3 hips = m_rider->FindNode("harness", false)->WorldPosition();
        m_slide = rider.Position() + seat.FromWorld(m_landed) - seat.FromWorld(hips);
    }
    rider.SetPosition(m_slide * (1 - EaseRatio(Ease::SineInOut, m_growTime, 0.2f)));
}

// A hero who falls meanwhile has another body for a while. The one that grows gets its size at once: he will ride in it
// again.
void WaitingHero::Grow()
{
    if (!m_grown)
        return;
    m_growTime = m_grown->GetObject().IsActiveInHierarchy() ? m_growTime : growDuration;
    m_grown->GetTransform().SetScale(Lerp(m_grownFrom, 1, EaseRatio(Ease::SineInOut, m_growTime, growDuration)));
    SlideIntoPlace();
    // Scarves begin anew at this size and place. By the sudden change they would fly up, as in a fall.
    if (m_growTime == 0)
        for (Ribbon* ribbon : m_grown->GetObject().GetComponentsInChildren<Ribbon>()) {
            ribbon->SetEnabled(false);
            ribbon->SetEnabled(true);
        }
    if (m_growTime >= growDuration)
        m_grown = nullptr;
    m_growTime += Time::Delta();
}

} // namespace vantrel
