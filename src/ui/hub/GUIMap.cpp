#include "ui/hub/GUIMap.h"

#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Material.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "missions/Mission.h"

namespace vantrel {

using LocationConfig = GUIMap::LocationConfig;
FIELDS(LocationConfig, name, labelNodeName, cameraNodeName, cameraZoomNodeName, lockNodeName, wayNodeName, mapTexture)
FIELDS(GUIMap, locations, cameraRig, camera, ring, leastWidth, leastWidthFromAbove, mapMaterial,
       mapTextureTransitionEaseType, mapTextureTransitionDuration)

std::string GUIMap::FindFault() const
{
    for (const LocationConfig& location : locations)
        for (const std::string* node : {&location.labelNodeName, &location.cameraNodeName, &location.cameraZoomNodeName,
                                        &location.lockNodeName, &location.wayNodeName})
            if (!node->empty() && !GetTransform().Find(*node))
                return Concat("locations: ", location.name, " has no node ", *node);
    return "";
}

void GUIMap::OnCreated()
{
    m_ringPlace = ring->Position();
    m_fieldOfView = camera->fieldOfView;
    m_leastWidth = leastWidth;
    if (!locations.empty())
        m_currentMapTexture = locations[0].mapTexture;
    mapMaterial->SetTexture("_MainTex", m_currentMapTexture);
    mapMaterial->SetNumber("_Ratio", 0);
}

Transform& GUIMap::Node(const std::string& nodeName) const
{
    Transform* node = GetTransform().Find(nodeName);
    return node ? *node : GetTransform();
}

const LocationConfig* GUIMap::FindLocation(const std::string& name) const
{
    auto found = std::find_if(locations.begin(), locations.end(), [&](const auto& one) { return one.name == name; });
    return found == locations.end() ? nullptr : &*found;
}

const LocationConfig* GUIMap::SetLocation(const std::string& name, bool snap)
{
    const LocationConfig* location = FindLocation(name);
    ring->GetObject().SetActive(location);
    if (!location) {
        Log::Info("Invalid location: ", name);
        return nullptr;
    }
    float duration = snap ? 0 : mapTextureTransitionDuration;
    ShowTexture(location->mapTexture, duration);
    // The worlds lie round the middle of the map, and each camera node is turned by its world's angle: so is the ring.
    Quat from = ring->Rotation(), to = Quat::Euler(0, Node(location->cameraNodeName).EulerAngles().y, 0);
    Tween::KillAll(*ring);
    Tween::Custom(*ring, duration, [this, from, to](float ratio) {
        Quat direction = Slerp(from, to, ratio);
        ring->SetPosition(direction * m_ringPlace);
        ring->SetRotation(direction);
    }).SetEase(mapTextureTransitionEaseType);
    return location;
}

void GUIMap::ShowTexture(const Ref<Texture>& texture, float duration)
{
    if (texture == m_currentMapTexture)
        return;
    mapMaterial->SetTexture("_MainTex", std::exchange(m_currentMapTexture, texture));
    mapMaterial->SetTexture("_OtherTex", texture);
    mapMaterial->SetNumber("_Ratio", 0);
    Tween::KillAll(*this);
    Tween::Custom(*this, duration, [this](float ratio) {
        mapMaterial->SetNumber("_Ratio", ratio);
    }).SetEase(mapTextureTransitionEaseType);
}

void GUIMap::ShowUnlocked(const std::vector<Ref<Mission>>& missions) const
{
    for (const Ref<Mission>& mission : missions) {
        const LocationConfig* location = FindLocation(mission->mapCameraNode);
        if (!location)
            continue;
        if (!location->lockNodeName.empty())
            Node(location->lockNodeName).GetObject().SetActive(!mission->Unlocked());
        if (!location->wayNodeName.empty())
            Node(location->wayNodeName).GetObject().SetActive(mission->Unlocked());
    }
}

void GUIMap::Open(const LocationConfig& location) const
{
    if (!location.wayNodeName.empty()) {
        Object& way = Node(location.wayNodeName).GetObject();
        way.SetActive(true);
        if (auto* clips = way.GetComponent<ClipPlayer>()) {
            clips->Play("LanternsLit");
            clips->Sample();
        }
    }
    if (location.lockNodeName.empty())
        return;
    const Object& lock = Node(location.lockNodeName).GetObject();
    if (auto* clips = lock.GetComponent<ClipPlayer>())
        clips->Play("LockOpen");
    if (Transform* burst = lock.GetTransform().Find("Burst"))
        burst->GetObject().SetActive(true);
}

void GUIMap::PlaceCamera(const std::string& nodeName)
{
    const Transform& node = Node(nodeName);
    Tween::KillAll(*cameraRig);
    cameraRig->SetPosition(node.Position());
    cameraRig->SetRotation(node.Rotation());
    TurnCamera({}, {});
}

void GUIMap::FlyTo(const std::string& nodeName, float duration, Ease ease)
{
    struct Pose {
        Vec3 position;
        Quat rotation;
    };
    bool isFromAbove = nodeName == "camera_intro";
    // In upright windows from higher up: there the circle of worlds is as high as it is wide.
    const Transform& node = Node(isFromAbove && camera->Aspect() < 1 ? "camera_intro_upright" : nodeName);
    Transform& offset = camera->GetTransform();
    Pose from{cameraRig->Position(), cameraRig->Rotation()}, to{node.Position(), node.Rotation()};
    Pose turned{offset.Position(), offset.Rotation()};
    float fromWidth = m_leastWidth, toWidth = isFromAbove ? leastWidthFromAbove : leastWidth;
    Tween::KillAll(*cameraRig);
    Tween::Custom(*cameraRig, duration, [this, from, to, turned, fromWidth, toWidth, &offset](float ratio) {
        m_leastWidth = Lerp(fromWidth, toWidth, ratio);
        cameraRig->SetPosition(Lerp(from.position, to.position, ratio));
        cameraRig->SetRotation(Slerp(from.rotation, to.rotation, ratio));
        offset.SetPosition(Lerp(turned.position, Vec3(), ratio));
        offset.SetRotation(Slerp(turned.rotation, Quat(), ratio));
    }).SetEase(ease);
}

void GUIMap::TurnCamera(Vec3 offset, Vec3 rotation) const
{
    camera->GetTransform().SetPosition(offset);
    camera->GetTransform().SetEulerAngles(rotation);
}

void GUIMap::OnLateFrame()
{
    float height = std::tan(m_leastWidth / 2 * DegToRad) / camera->Aspect();
    camera->fieldOfView = std::max(m_fieldOfView, 2 * std::atan(height) * RadToDeg);
}

} // namespace vantrel
