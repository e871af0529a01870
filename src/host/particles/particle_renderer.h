#pragma once

#include "host/render/renderer.h"

namespace host
{

/// Draws the particles of the system beside it.
class ParticleRenderer : public Renderer
{
public:
    Ref<Mesh> shape;  // of each particle; none for flat ones

    static void Describe(TypeBuilder<ParticleRenderer>& t);
};

}
