// What comes after the hero: faster the further ahead he is, and the longer the run. One at a time: the newest counts.
#pragma once

#include "player/Chaser.h"
#include "threats/RunStages.h"
#include "world/Ride.h"

#include <functional>
#include <optional>

namespace engine {
class AudioSource;
}

namespace vantrel {

class FXCameraShake;
class ThreatDestroyable;

class Threat : public Chaser {
    COMPONENT(Threat, Chaser)
public:
    // What a part of the run adds, little by little. Some threats add more of their own.
    struct DistanceModifier {
        RECORD(DistanceModifier)
        // Metres.
        float distance = 5000;
        float farSpeedIncrease = 5;
        float closeSpeedIncrease = 5;
    };

    // Null when nothing chases.
    static Ref<Threat> Instance() { return *s_instance; }

    // Switched off behind the menus at the end of a run.
    Ref<FXCameraShake> cameraShake;
    std::string category;
    // The threat's face, as seen from its own place. Menus look at it.
    Vec3 face;
    // Metres a second with the hero right before it, as the run begins.
    GrowingFloat closeSpeed = 20;
    // The same with the hero `farDistance` metres ahead, or further.
    GrowingFloat farSpeed = 40;
    float farDistance = 100;

    // Where its face is in the world.
    virtual Vec3 GetCameraTarget() const;
    virtual float GetDistanceToPoint(Vec3 point) const;

protected:
    void OnCreated() override;
    void OnEnabled() override { m_hunt = {}; }
    virtual void OnLocationOriginChanged(Vec3 offset);
    // Whole metres of the run, 0 where there is none.
    static float RunDistance() { return float(Ride::Distance()); }
    // What FindFault says of a threat that grows with these parts of the run.
    template <class Part>
    std::string FindStageFault(const std::vector<Part>& parts) const
    {
        if (farDistance <= 0)
            return "farDistance: above 0";
        return std::ranges::all_of(parts, [](const Part& part) { return part.distance > 0; })
                   ? ""
                   : "distanceModifiers: a part of the run needs a distance above 0";
    }
    // Sets the speeds for this moment of the run. Without any parts they stay as they are.
    template <class Part>
    void UpdateStage(const std::vector<Part>& parts)
    {
        UpdateStage(parts, RunDistance(), RunDistance() > 0);
    }
    template <class Part>
    void UpdateStage(const std::vector<Part>& parts, float distance, bool hasBegun)
    {
        if (parts.empty())
            return;
        m_hunt.stages.Update(parts, distance);
        SetSpeeds(Grown(closeSpeed.Setting(), parts, &Part::closeSpeedIncrease),
                  Grown(farSpeed.Setting(), parts, &Part::farSpeedIncrease), hasBegun);
    }
    // What the run has made of another value by then.
    template <class Part>
    float Grown(float setting, const std::vector<Part>& parts, std::type_identity_t<float Part::*> increase) const
    {
        return m_hunt.stages.Grow(setting, parts, increase);
    }
    // Its speed with the hero this far ahead. With nobody left to follow it grows to `farSpeed`.
    float PursuitSpeed(std::optional<float> lead);
    // Each free prop that it has reached belongs to it from now on.
    void CatchProps(const std::function<void(ThreatDestroyable&)>& take) const;
    // Moves the threat for the time of this frame, in several steps if that is long, as on slow computers. One long
    // step would carry it past the slope or throw it up and down.
    static void InSmallSteps(const std::function<void(float seconds)>& move);
    // Silent behind the menu at the end of a run. Without a source nothing happens.
    static void UpdateAudio(AudioSource* source);

private:
    // What begins anew with each hunt.
    struct Hunt {
        RunStages stages;
        float shownGrowth = -1;
        float secondsAlone = 0;
    };

    void OnLocationUnloaded();
    void SetSpeeds(float close, float far, bool hasBegun);
    // The clip on its object shows how it has grown: a second for each part of the run.
    void ShowGrowth(float parts);

    static inline PerGame<Ref<Threat>> s_instance;
    Hunt m_hunt;
};

} // namespace vantrel
