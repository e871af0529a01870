#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"

namespace Draxen
{

/// On a baked ocean: switches its reflection off while the camera is inside a box. It checks twice a second.
class FoceanRender : public Component
{
public:
    Vector3 rangeBoxSize, rangeBoxOffset;

    static void Describe(TypeBuilder<FoceanRender>& t);

protected:
    void Start() override;
    void Update() override;
    void OnDisable() override;

private:
    Ref<Material> oceanMaterial;
    Vector4 oldData;  // the authored reflection, which another one on the material may have switched off
    Ref<Camera> theCamera;
    bool inRange = false;
    float countTime = 0;
};

}
