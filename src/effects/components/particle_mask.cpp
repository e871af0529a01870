/*
 * Registers the mask component under its content name, with no saved fields.
 */
#include "effects/components/particle_mask.h"

#include "host/object/describe.h"

namespace Draxen
{

void ParticleMask::Describe(TypeBuilder<ParticleMask>& t)
{
    t.Name("ParticleMask").Base<Component>();
}

static const Registered<ParticleMask> registered;

}
