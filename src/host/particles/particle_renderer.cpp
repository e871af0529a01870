#include "host/particles/particle_renderer.h"

#include "host/object/describe.h"
#include "host/render/mesh.h"

namespace host
{

void ParticleRenderer::Describe(TypeBuilder<ParticleRenderer>& t)
{
    t.Name("Host.ParticleRenderer").Base<Renderer>();
    t.Saved("mesh", &ParticleRenderer::shape);
}

static const Registered<ParticleRenderer> registered;

}
