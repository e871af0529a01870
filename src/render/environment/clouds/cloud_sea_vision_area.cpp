#include "render/environment/clouds/cloud_sea_vision_area.h"

#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "render/environment/clouds/ray_marching_cloud.h"

namespace Draxen
{

CloudSeaVisionArea::AreaList* CloudSeaVisionArea::areaList()
{
    static AreaList stack;
    return &stack;
}

Ref<RayMarchingCloud> CloudSeaVisionArea::TryGetRayMarchingCloud()
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    return camera ? camera->gameObject().GetComponent<RayMarchingCloud>() : nullptr;
}

void CloudSeaVisionArea::ApplyValue(bool)
{
    const Ref<RayMarchingCloud> cloud = cloudData ? TryGetRayMarchingCloud() : nullptr;
    if (!cloud) return;
    cloud->rayMarchingOn = true;
    cloud->Apply(*cloudData);
}

void CloudSeaVisionArea::ApplyDefault(bool)
{
    if (const Ref<RayMarchingCloud> cloud = TryGetRayMarchingCloud()) cloud->rayMarchingOn = false;
}

void CloudSeaVisionArea::OnUpdate()
{
    if (inRange) ApplyValue(false);
    AreaComponent::OnUpdate();
}

void CloudSeaVisionArea::Describe(TypeBuilder<CloudSeaVisionArea>& t)
{
    t.Name("CloudSeaVisionArea").Base<AreaComponent>();
    t.Saved("cloudData", &CloudSeaVisionArea::cloudData);
}

static const Registered<CloudSeaVisionArea> registered;

}
