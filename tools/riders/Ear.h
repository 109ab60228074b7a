// Writes down what the commentator says: in which ride, at which second of it, and for how long.
#pragma once

#include "core/Common.h"

namespace vantrel {

class Mission;

class Ear : public Component {
    COMPONENT(Ear, Component)
public:
    std::string notes;

protected:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    void OnMissionStarted(Mission& mission);
    void EndLine();

    int m_rides = 0;
    double m_rideStart = 0;
    std::string m_line;
    double m_lineStart = 0;
};

} // namespace vantrel
