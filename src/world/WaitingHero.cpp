#include "world/WaitingHero.h"

#include "engine/content/Fields.h"
#include "engine/figures/Animator.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "missions/StartingMount.h"
#include "player/PhysicsManager.h"
#include "player/Player.h"
#include "presentation/models/ModelRenderer.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(WaitingHero, scene, model, waitClip, boredClip, boredPeriod, jumpClip, isAtStart)

void WaitingHero::OnCreated()
{
    ListenForLife(Mission::MissionStarted, &WaitingHero::OnMissionStarted);
    // Another costume is another figure.
    ListenForLife(model->PostMeshChange, &WaitingHero::Prepare);
}

bool WaitingHero::IsWaiting()
{
    const Mission* mission = Mission::Instance();
    return mission && Location::Instance() && !mission->IsStopped() && !Player::Instance() &&
           !mission->CurrentStartingMountNPC();
}

void WaitingHero::OnLateFrame()
{
    bool isWaiting = IsWaiting();
    if (isWaiting != scene->GetObject().IsActive()) {
        scene->GetObject().SetActive(isWaiting);
        if (isWaiting)
            Appear();
    }
    if (isWaiting && isAtStart)
        StandOnGround();
    if (!isWaiting || m_isOff || !m_body)
        return;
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
    scene->PlayClip(*scene->clips[0]);
    scene->Sample();
    scene->Stop();
    Prepare();
}

// A new world has none for its first moments.
void WaitingHero::StandOnGround()
{
    Vec3 place = Mission::Instance()->StartPos();
    place.y = PhysicsManager::Instance()->GetGroundHeight(place.x).value_or(0);
    GetTransform().SetWorldPosition(place);
}

// His feet stay on his board as if he rode, but it stands beside him.
void WaitingHero::Prepare()
{
    m_body = nullptr;
    if (!model->Mesh())
        return;
    Object& figure = model->Mesh()->GetObject();
    if (auto* animator = figure.GetComponent<Animator>())
        animator->SetEnabled(false);
    if (Transform* board = figure.GetTransform().Find("Board"))
        if (auto* renderer = board->GetObject().GetComponent<MeshRenderer>())
            renderer->SetEnabled(false);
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

// Who is brought something to ride on stays where he is.
void WaitingHero::OnMissionStarted(Mission& mission)
{
    const StartingMount* mount = mission.GetCurrentStartingMount();
    if (!scene->GetObject().IsActive() || !m_body || (mount && mount->playerPrefab))
        return;
    m_isOff = true;
    Play(*jumpClip, scene->speed);
    scene->Play();
}

} // namespace vantrel
