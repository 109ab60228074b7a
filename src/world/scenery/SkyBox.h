// What lies round the way of a world as far as one sees: the plain below the horizon, and the air.
#pragma once

#include "core/Singleton.h"
#include "engine/system/Maths.h"
#include "world/scenery/ViewScenery.h"

namespace engine {
class Camera;
}

namespace vantrel {

class SkyBox : public Singleton<SkyBox> {
    COMPONENT(SkyBox, Singleton<SkyBox>)
public:
    // Once the camera stands, before what hangs on it.
    static constexpr int FrameOrder = 110;

    // Looks where the main camera looks.
    Ref<Camera> skyCamera;
    // The plain begins and ends here, as does the sky.
    float surfaceDistance = 40;
    float planeDistance = 180;
    // Goes up and down with the camera, once that is this far above or below where the run began.
    bool allowVerticalOffset = true;
    float maxOffsetUp = 1000;
    float maxOffsetDown = 0;
    // How far above the box the plain lies.
    float groundPlaneOffset = 0;
    // Without its material neither sky nor plain is drawn.
    Ref<Material> skyPlaneMaterial;
    Ref<Material> groundPlaneMaterial;
    bool fogEnabled = false;
    Color fogColour;
    // From the way of the riders.
    float fogStartDistance = 300;
    float fogEndDistance = 500;
    Color ambientColour{0, 0, 0};

    // How far one sees from its middle, at the plane.
    float FarLeftWidth() const { return float(m_groundPlane.far.left); }
    float FarRightWidth() const { return float(m_groundPlane.far.right); }
    float FarHalfHeight() const { return m_farHalfHeight; }
    // Where the plain lies in the world.
    float GroundHeight() const;

protected:
    void OnStarted() override;
    void OnLateFrame() override;

private:
    void FitView();
    void SetupSkyMesh();

    ViewPlane m_groundPlane;
    Strip m_skyPlaneMesh;
    float m_farHalfHeight = 0;
    // How far it lies above where the world began, if it doesn't go up and down with the camera.
    float m_height = 0;
};

// Ground as far as one sees, for worlds without a sea.
class GroundPlane : public Component {
    COMPONENT(GroundPlane, Component)
public:
    static constexpr int FrameOrder = 120;

    static Ref<GroundPlane> Instance() { return *s_instance; }

    float surfaceDistance = 40;
    float planeDistance = 180;
    Needed<Material> planeMaterial;

protected:
    void OnCreated() override { s_instance = this; }
    void OnStarted() override;
    void OnLateFrame() override;

private:
    void FitView();

    static inline PerGame<Ref<GroundPlane>> s_instance;
    ViewPlane m_plane;
    // A face that hangs from its near edge: from high above one sees below that.
    Strip m_foot;
    float m_height = 0;
};

} // namespace vantrel
