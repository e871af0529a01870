#pragma once

#include "movement/areas/area_component.h"

namespace Draxen
{

class RayMarchingCloud;
class RayMarchingCloudData;

/// Shows a sea of clouds while the player is inside, or in another such area.
class CloudSeaVisionArea : public Area::AreaComponent
{
public:
    Ref<RayMarchingCloudData> cloudData;

    static void Describe(TypeBuilder<CloudSeaVisionArea>& t);

protected:
    void OnUpdate() override;
    void ApplyValue(bool fade) override;
    void ApplyDefault(bool fade) override;
    AreaList* areaList() override;

private:
    static Ref<RayMarchingCloud> TryGetRayMarchingCloud();
    Ref<RayMarchingCloud> CopySettings() const;  // returns the clouds that have them
};

}
