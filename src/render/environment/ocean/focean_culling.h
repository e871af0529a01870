#pragma once

#include "core/engine/current.h"
#include "core/names.h"
#include "host/scene/component.h"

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
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend Current<FoceanCulling>;
    void OnCurrent() { ChangeOceanRend(); }

    inline static Current<FoceanCulling> current;

    Ref<Material> ownMaterial;
};

}
