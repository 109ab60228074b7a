#include "world/scenery/SkyPlane.h"

#include "engine/content/Fields.h"
#include "engine/object/Object.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"
#include "world/scenery/Ocean.h"
#include "world/scenery/SkyBox.h"

namespace vantrel {

FIELDS(SkyPlane::CloudLayer, prefabs, minSeparation, maxSeparation, minHeight, maxHeight, moveSpeed, depthOffset, scale)
FIELDS(SkyPlane, cloudLayers)

std::string SkyPlane::FindFault() const
{
    for (const CloudLayer& layer : cloudLayers)
        if (layer.prefabs.empty() || layer.minSeparation <= 0 || layer.maxSeparation < layer.minSeparation)
            return "cloudLayers: each with prefabs, and minSeparation, maxSeparation above 0, the lower one first";
    return "";
}

void SkyPlane::OnStarted()
{
    Ref<Ocean> ocean = Ocean::Instance();
    Ref<GroundPlane> ground = GroundPlane::Instance();
    if (ocean) {
        Log::Info("Sky plane start: ", ocean->Name());
        GetTransform().SetParent(&ocean->GetTransform());
        GetTransform().SetPosition({0, 0, ocean->planeDistance});
    } else if (ground) {
        Log::Info("Sky plane start - ground plane: ", ground->Name());
        GetTransform().SetParent(&ground->GetTransform());
        GetTransform().SetPosition({0, 0, ground->planeDistance});
    } else {
        Log::Info("Sky plane start - NO OCEAN OR GROUND PLANE");
    }
    // Clouds without room between them would never end.
    if (!FindFault().empty())
        return;
    for (CloudLayer& layer : cloudLayers)
        GenerateLayer(layer);
}

void SkyPlane::GenerateLayer(CloudLayer& layer)
{
    layer.m_minPosX = -0.5f - layer.minSeparation;
    layer.m_maxPosX = 0.5f + layer.minSeparation;
    float x = Lerp(-layer.minSeparation, 0, Random::Value()) - 0.5f;
    float end = Lerp(0, layer.minSeparation, Random::Value()) + 0.5f;
    for (; x < end; x += Random::Range(layer.minSeparation, layer.maxSeparation)) {
        Object* cloud = Instantiate(Random::Pick(layer.prefabs).Get());
        if (!cloud)
            continue;
        Transform& transform = cloud->GetTransform();
        transform.SetScale(transform.Scale() * layer.scale);
        transform.SetParent(&GetTransform());
        transform.SetPosition({x, Random::Range(layer.minHeight, layer.maxHeight) - 0.5f, layer.depthOffset});
        layer.m_instances.push_back(&transform);
    }
}

void SkyPlane::OnFrame()
{
    for (CloudLayer& layer : cloudLayers)
        for (const Ref<Transform>& cloud : layer.m_instances) {
            Vec3 position = cloud->Position();
            position.x -= layer.moveSpeed * Time::Delta();
            if (position.x <= layer.m_minPosX)
                position.x += layer.m_maxPosX - layer.m_minPosX;
            cloud->SetPosition(position);
        }
}

// The sea follows the camera in steps, which would show up here.
void SkyPlane::OnLateFrame()
{
    if (!MainCamera::Instance())
        return;
    Vec3 position = GetTransform().WorldPosition();
    position.x = MainCamera::Instance()->GetTransform().WorldPosition().x;
    GetTransform().SetWorldPosition(position);
}

} // namespace vantrel
