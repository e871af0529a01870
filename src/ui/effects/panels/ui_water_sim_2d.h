#pragma once

#include "host/ui/ui_component.h"
#include "ui/effects/panels/borrowed_gyro.h"
#include "ui/effects/panels/texture_pair.h"

namespace Draxen
{

/// Water in a vessel that sloshes as the device moves. Shaders get its waves as "_WaveRT".
class UIwaterSim2D : public UiComponent
{
public:
    Ref<Material> simMat;
    int waveSize = 100;                // pixels
    float ratio = -0.6f;               // of the upward direction in the tilt
    float buffer = 1, bufferg = 0.2f;  // smoothing of the acceleration and of the tilt; 1 is none
    Vector3 angle{0, 0, 1};

    static void Describe(TypeBuilder<UIwaterSim2D>& t);

protected:
    void Start() override;
    void FixedUpdate() override;
    void OnRectDimensionsChanged() override;
    void OnDestroy() override;

private:
    inline static Vector3 point;  // the smoothed tilt, shared by all vessels
    BorrowedGyro gyro;
    TexturePair waves;
    Quaternion rest;
    Vector3 acc;
    float pitch = 0, grav = 0;
};

}
