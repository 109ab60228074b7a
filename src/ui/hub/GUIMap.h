// All worlds in small, round one sea, and the camera that flies from one to the next.
#pragma once

#include "core/Common.h"
#include "engine/object/Object.h"
#include "engine/tween/Tween.h"

namespace engine {
class Camera;
class Material;
class Texture;
} // namespace engine

namespace vantrel {

class Mission;

class GUIMap : public Component {
    COMPONENT(GUIMap, Component)
public:
    struct LocationConfig {
        RECORD(LocationConfig)
        // As Mission::mapCameraNode calls it.
        std::string name;
        // Nodes of the map.
        std::string labelNodeName;
        std::string cameraNodeName;
        std::string cameraZoomNodeName;
        // The padlock on a world that the player hasn't got.
        std::string lockNodeName;
        // The lit way from the world before it, seen once the player has got this one. The first world has none.
        std::string wayNodeName;
        // Gives the sea its light while the world is chosen. Grey leaves it as it is.
        Ref<Texture> mapTexture;
    };
    std::vector<LocationConfig> locations;
    Needed<Transform> cameraRig;
    // Turned and moved by the player, below the rig.
    Needed<Camera> camera;
    // Lies round the chosen world.
    Needed<Transform> ring;
    // Degrees that the camera sees from side to side, however narrow the window is.
    float leastWidth = 33;
    // And from above, where all worlds are to be seen.
    float leastWidthFromAbove = 53;
    // The sea. Its "_Ratio" leads from the last world's texture to the present one's.
    Needed<Material> mapMaterial;
    Ease mapTextureTransitionEaseType = Ease::SineInOut;
    float mapTextureTransitionDuration = 0.5f;

    // Null for one that isn't on the map.
    const LocationConfig* FindLocation(const std::string& name) const;
    // Moves the ring and the sea's light to a world; with snap at once, as when the map has just opened. Null for one
    // that isn't on the map.
    const LocationConfig* SetLocation(const std::string& name, bool snap);
    void ShowUnlocked(const std::vector<Ref<Mission>>& missions) const;
    // Its padlock bursts, and the way there lights up.
    void Open(const LocationConfig& location) const;
    void PlaceCamera(const std::string& nodeName);
    // "camera_intro" looks from above.
    void FlyTo(const std::string& nodeName, float duration, Ease ease);
    void TurnCamera(Vec3 offset, Vec3 rotation) const;
    Transform& Node(const std::string& nodeName) const;

    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    void ShowTexture(const Ref<Texture>& texture, float duration);

    Ref<Texture> m_currentMapTexture;
    Vec3 m_ringPlace;
    float m_fieldOfView = 0;
    float m_leastWidth = 0;
};

} // namespace vantrel
