// Where ghosts come from, and when they are seen.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "world/life/GhostBehaviour.h"

namespace engine {
class Material;
}

namespace vantrel {

class Hazard;

// Sometimes a ghost comes out of what the hero breaks.
class GhostSpawner : public Component {
    COMPONENT(GhostSpawner, Component)
public:
    Needed<Hazard> hazard;
    Needed<GhostBehaviour> ghostPrefab;
    float spawnChance = 0.25f;

    static inline StaticEvent<> Spawned;

protected:
    void OnEnabled() override;

private:
    void OnHitHazard(bool wasDamageDone);
};

// Makes the renderer on its object appear only while photos are taken.
class GhostAlpha : public Component {
    COMPONENT(GhostAlpha, Component)
public:
    // It fades in and out also while the game stands still, as it does for photos.
    bool useRealTime = true;
    float fadeDuration = 1;

    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    void OnBeforePhotoTaken() { Show(1); }
    void OnPhotoTaken(int) { Show(1); }
    void Show(float alpha);

    Ref<Material> m_material;
    float m_currentAlpha = 0;
};

} // namespace vantrel
