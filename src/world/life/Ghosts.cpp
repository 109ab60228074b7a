#include "world/life/Ghosts.h"

#include "core/Pool.h"
#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "player/contacts/Hazard.h"

namespace vantrel {

FIELDS(GhostSpawner, hazard, ghostPrefab, spawnChance)
FIELDS(GhostAlpha, useRealTime, fadeDuration)

void GhostSpawner::OnEnabled()
{
    if (hazard)
        Listen(hazard->OnHitCallback, &GhostSpawner::OnHitHazard);
}

void GhostSpawner::OnHitHazard(bool)
{
    if (Random::Value() <= spawnChance &&
        Pool::Spawn(ghostPrefab.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation()) &&
        PlayerManager::LivingPlayer())
        Spawned.Raise();
}

std::string GhostAlpha::FindFault() const { return GetComponent<Renderer>() ? "" : "needs a renderer on its object"; }

void GhostAlpha::OnEnabled()
{
    if (auto* renderer = GetComponent<Renderer>(); renderer && !m_material)
        m_material = &renderer->OwnMaterial();
    Show(0);
    Listen(ScreenEvents::BeforePhotoTaken, &GhostAlpha::OnBeforePhotoTaken);
    Listen(ScreenEvents::PhotoTaken, &GhostAlpha::OnPhotoTaken);
}

void GhostAlpha::OnFrame()
{
    float deltaTime = useRealTime ? Time::UnscaledDelta() : Time::Delta();
    float target = *ScreenEvents::IsPhotoOpen ? 1 : 0;
    Show(fadeDuration > 0 ? MoveTowards(m_currentAlpha, target, deltaTime / fadeDuration) : target);
}

void GhostAlpha::Show(float alpha)
{
    m_currentAlpha = alpha;
    if (m_material)
        m_material->color.a = alpha;
}

} // namespace vantrel
