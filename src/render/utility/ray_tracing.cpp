/*
 * Describes three component types to the type system under fixed names, with Component as their
 * base. They add no fields or behaviour, so a single registration object covers all three.
 */
#include "render/utility/ray_tracing.h"

#include "host/object/describe.h"

namespace Draxen::RayTracing
{

void RayTracingLight::Describe(TypeBuilder<RayTracingLight>& t)
{
    t.Name("Draxen.RayTracing.RayTracingLight").Base<Component>();
}

void RayTracingManager::Describe(TypeBuilder<RayTracingManager>& t)
{
    t.Name("Draxen.RayTracing.RayTracingManager").Base<Component>();
}

void RayTracingObject::Describe(TypeBuilder<RayTracingObject>& t)
{
    t.Name("Draxen.RayTracing.RayTracingObject").Base<Component>();
}

static const Registered<RayTracingLight, RayTracingManager, RayTracingObject> registered;

}
