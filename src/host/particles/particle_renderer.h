#pragma once

#include "host/render/renderer.h"

namespace host
{

class ParticleSystem;

/// Shows the particles of the system beside it.
class ParticleRenderer : public Renderer
{
public:
    enum Mode : int { Billboard, Stretch, HorizontalBillboard, VerticalBillboard, Shape, None };
    enum Alignment : int { View, World, Local, Facing, Velocity };

    Ref<Mesh> shape;  // of each particle, where the mode says so
    Mode renderMode = Billboard;
    Alignment alignment = View;
    float lengthScale = 2, minParticleSize = 0;
    Vector3 pivot;
    Ref<Material> trailMaterial;

    Bounds bounds() const override;

    static void Describe(TypeBuilder<ParticleRenderer>& t);

private:
    mutable Ref<ParticleSystem> system;
};

}
