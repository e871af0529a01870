#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::GpuParticleSystem
{

/// Shows the frame rate in test scenes.
class FPSUI : public Component
{
public:
    float fpsDelta = 1;  // seconds between two measurements

    static void Describe(TypeBuilder<FPSUI>& t);

protected:
    void Update() override;
    void OnGui() override;

private:
    float timePassed = 0, fps = 0;
    int frameCount = 0;
};

}
