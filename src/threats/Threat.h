// What comes after the hero. One at a time: the newest counts.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace engine {
class AudioSource;
}

namespace vantrel {

class FXCameraShake;
class Player;

class Threat : public Component {
    COMPONENT(Threat, Component)
public:
    // Null when nothing chases.
    static Ref<Threat> Instance() { return *s_instance; }

    // Menus at the end of a run switch it off.
    Ref<FXCameraShake> cameraShake;
    std::string category;

    // Whoever is there is lost.
    virtual bool Contains(Vec3 position) const = 0;
    // What menus look at.
    virtual Vec3 GetCameraTarget() const;
    virtual float GetDistanceToPoint(Vec3 point) const;
    // Also to one who is caught. Infinite where there is nobody.
    float DistanceToPlayer() const;

protected:
    void OnCreated() override;
    // Whom it is after. Once he is caught it is nobody.
    static Player* Prey();
    // Whole metres of the run, 0 where there is none.
    static float RunDistance();
    // The clip on its object shows how it has grown: a second for each part of the run.
    void ShowGrowth(float parts);
    // A murmur far away, louder than all else near him, and silent behind the menu at the end of a run. Without a
    // source nothing happens.
    void UpdateAudio(AudioSource* source) const;

private:
    void OnLocationUnloaded();

    static inline PerGame<Ref<Threat>> s_instance;
    float m_shownGrowth = -1;
};

} // namespace vantrel
