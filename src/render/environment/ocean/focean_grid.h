#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"

namespace FastOcean
{

/// Puts its object on the water's layer, and moves the foam of a material on request.
class FOceanGrid : public Component
{
public:
    Vector4 waterMotion;  // the foam drifts by x and y

    void DetermineWavesDir(Material& material) const;
    void DetermineFoam(Material& material) const;

    static void Describe(TypeBuilder<FOceanGrid>& t);

protected:
    void OnEnable() override;
};

}
