// What comes after the hero: faster the further ahead he is, and the longer the run. One at a time: the newest counts.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"
#include "threats/RunStages.h"

#include <functional>
#include <optional>

namespace engine {
class AudioSource;
}

namespace vantrel {

class FXCameraShake;
class Player;
class ThreatDestroyable;

class Threat : public Component {
    COMPONENT(Threat, Component)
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

    // Menus at the end of a run switch it off.
    Ref<FXCameraShake> cameraShake;
    std::string category;
    // His face, from his own place: what menus look at.
    Vec3 face;
    // Metres a second with the hero right before it. From the first frame on, as the run has made it.
    float closeSpeed = 20;
    // The same with the hero `farDistance` metres ahead, or further.
    float farSpeed = 40;
    float farDistance = 100;

    // Whoever is there is lost.
    virtual bool Contains(Vec3 position) const = 0;
    // Where his face is.
    virtual Vec3 GetCameraTarget() const;
    virtual float GetDistanceToPoint(Vec3 point) const;

protected:
    void OnCreated() override;
    virtual void OnLocationOriginChanged(Vec3 offset);
    // Whole metres of the run, 0 where there is none.
    static float RunDistance();
    // Before the first frame: its speeds grow through these parts of the run, and so does what else is named.
    template <class Part>
    void BeginStages(const std::vector<Part>& parts, std::initializer_list<RunStages::Growing<Part>> more = {})
    {
        std::vector<RunStages::Growing<Part>> values{{&closeSpeed, &Part::closeSpeedIncrease},
                                                     {&farSpeed, &Part::farSpeedIncrease}};
        values.insert(values.end(), more);
        m_stages.Begin(parts, values);
    }
    // For FindFault.
    template <class Part>
    std::string FindStageFault(const std::vector<Part>& parts) const
    {
        if (farDistance <= 0)
            return "farDistance: above 0";
        return std::ranges::all_of(parts, [](const Part& part) { return part.distance > 0; })
                   ? ""
                   : "distanceModifiers: a part of the run needs a distance above 0";
    }
    // Sets the speeds, and what else grows, for this moment of the run.
    void UpdateStage() { UpdateStage(RunDistance(), RunDistance() > 0); }
    void UpdateStage(float distance, bool hasBegun);
    // With the hero so far ahead. With nobody left to follow it becomes faster and faster.
    float PursuitSpeed(std::optional<float> lead);
    // Each free prop that it has reached belongs to it from now on.
    void CatchProps(const std::function<void(ThreatDestroyable&)>& take) const;
    // Silent behind the menu at the end of a run. Without a source nothing happens.
    static void UpdateAudio(AudioSource* source);

private:
    void OnLocationUnloaded();
    // The clip on its object shows how it has grown: a second for each part of the run.
    void ShowGrowth(float parts);

    static inline PerGame<Ref<Threat>> s_instance;
    RunStages m_stages;
    float m_shownGrowth = -1;
    float m_secondsAlone = 0;
};

} // namespace vantrel
