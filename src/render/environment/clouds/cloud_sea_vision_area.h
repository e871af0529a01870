#pragma once

#include "movement/areas/area_component.h"

namespace Draxen
{

class RayMarchingCloud;
class RayMarchingCloudData;

/// Shows a sea of clouds while the player is inside. Leaving any such area ends it.
class CloudSeaVisionArea : public Area::AreaComponent
{
public:
    Ref<RayMarchingCloudData> cloudData;

    static void Describe(TypeBuilder<CloudSeaVisionArea>& t);

protected:
    void Awake() override;
    void OnUpdate() override;

private:
    void EnterCloudSeaVisionArea();
    void LeaveCloudSeaVisionArea();
    static Ref<RayMarchingCloud> TryGetRayMarchingCloud();
    Ref<RayMarchingCloud> CopySettings() const;  // returns the clouds that have them
};

}
