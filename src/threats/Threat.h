// What comes after the hero. One at a time: the newest counts.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace engine {
class AudioSource;
}

namespace vantrel {

class FXCameraShake;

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

protected:
    void OnCreated() override;
    // Silent behind the menu at the end of a run. Without a source nothing happens.
    static void UpdateAudio(AudioSource* source);

private:
    void OnLocationUnloaded();

    static inline PerGame<Ref<Threat>> s_instance;
};

} // namespace vantrel
