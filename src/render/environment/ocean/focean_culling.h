#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

/// On a baked ocean: shows its surface from above or from below, as the camera is.
class FoceanCulling : public Component
{
public:
    inline static bool cullFront = false;  // always from below

    static void ChangeOceanRend();  // after `UnderWaterSet::isUnderWater` has changed

    static void Describe(TypeBuilder<FoceanCulling>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    inline static std::vector<Ref<FoceanCulling>> enabledOnes;

    Ref<Material> ownMaterial;
};

}
