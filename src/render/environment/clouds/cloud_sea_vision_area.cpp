/*
 * Switches the ray marched clouds on the world camera on and off as the player enters and leaves
 * an area. Awake ties the two handlers to the area's actions. Entering copies the area's settings
 * to the camera's component and then enables it; while the player is in range the copy is
 * repeated, so changed settings take effect.
 */
#include "render/environment/clouds/cloud_sea_vision_area.h"

#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "render/environment/clouds/ray_marching_cloud.h"

namespace Draxen
{

void CloudSeaVisionArea::Awake()
{
    actionEnterArea.Add(this, &CloudSeaVisionArea::EnterCloudSeaVisionArea);
    actionLeaveArea.Add(this, &CloudSeaVisionArea::LeaveCloudSeaVisionArea);
}

Ref<RayMarchingCloud> CloudSeaVisionArea::TryGetRayMarchingCloud()
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    return camera ? camera->gameObject().GetComponent<RayMarchingCloud>() : nullptr;
}

Ref<RayMarchingCloud> CloudSeaVisionArea::CopySettings() const
{
    // Without data this returns null even if the camera has clouds, so entering such an area
    // switches nothing on.
    const Ref<RayMarchingCloud> cloud = cloudData ? TryGetRayMarchingCloud() : nullptr;
    if (cloud) cloud->Apply(*cloudData);
    return cloud;
}

void CloudSeaVisionArea::EnterCloudSeaVisionArea()
{
    if (const Ref<RayMarchingCloud> cloud = CopySettings()) cloud->rayMarchingOn = true;
}

void CloudSeaVisionArea::LeaveCloudSeaVisionArea()
{
    // Needs no data, so the clouds can be ended even when `cloudData` is unset.
    if (const Ref<RayMarchingCloud> cloud = TryGetRayMarchingCloud()) cloud->rayMarchingOn = false;
}

void CloudSeaVisionArea::OnUpdate()
{
    if (inRange) CopySettings();
    AreaComponent::OnUpdate();
}

void CloudSeaVisionArea::Describe(TypeBuilder<CloudSeaVisionArea>& t)
{
    t.Name("CloudSeaVisionArea").Base<AreaComponent>();
    t.Saved("cloudData", &CloudSeaVisionArea::cloudData);
}

static const Registered<CloudSeaVisionArea> registered;

}
