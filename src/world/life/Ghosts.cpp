#include "world/life/Ghosts.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"
#include "player/contacts/Hazard.h"
#include "ui/core/GUIScreen.h"
#include "ui/run/GUIScreen_GamePhoto.h"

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
        Pool::Spawn(ghostPrefab.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation()))
        Spawned.Raise();
}

std::string GhostAlpha::FindFault() const { return GetComponent<Renderer>() ? "" : "wants a renderer on its object"; }

void GhostAlpha::OnEnabled()
{
    if (auto* renderer = GetComponent<Renderer>(); renderer && !m_material)
        m_material = &renderer->OwnMaterial();
    m_targetAlpha = 0;
    Show(0);
    Listen(GUIScreen_GamePhoto::BeforePhotoTaken, &GhostAlpha::OnBeforePhotoTaken);
    Listen(GUIScreen_GamePhoto::PhotoTaken, &GhostAlpha::OnPhotoTaken);
    if (GUIScreen* screen = GUIScreen::Find("GamePhoto")) {
        Listen(screen->Opening, &GhostAlpha::OnPhotoScreenOpening);
        Listen(screen->Closing, &GhostAlpha::OnPhotoScreenClosing);
    }
}

void GhostAlpha::OnFrame()
{
    float deltaTime = useRealTime ? Time::UnscaledDelta() : Time::Delta();
    Show(fadeDuration > 0 ? MoveTowards(m_currentAlpha, m_targetAlpha, deltaTime / fadeDuration) : m_targetAlpha);
}

void GhostAlpha::Show(float alpha)
{
    m_currentAlpha = alpha;
    if (m_material)
        m_material->color.a = alpha;
}

} // namespace vantrel
