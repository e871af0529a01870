#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen::PostProcessing
{

class PostProcessVolume;
class RadialBlur;

/// On the world camera: drives the radial blur from fields that clips can animate.
class RadialBlurFX : public Component
{
public:
    bool activeFX = false;
    float blurStrength = 2, sampleDistance = 0.25f, ColorImpact = 1, radiusMask = 0;
    Vector2 movingCenter{0.5f, 0.5f};

    static void Describe(TypeBuilder<RadialBlurFX>& t);

protected:
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    Ref<PostProcessVolume> radialBlurVolume;
    Ref<RadialBlur> radialBlurSettings;
};

}
