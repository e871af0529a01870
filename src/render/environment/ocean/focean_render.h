#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"

#include <vector>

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
    void SetInRange(bool isInRange);

    inline static std::vector<Ref<FoceanRender>> inRange;  // several may share a material

    Ref<Material> oceanMaterial;
    Ref<Camera> theCamera;
    float countTime = 0;
};

}
