/*
 * Describes RayHitRecord with four properties that read from the stored hit and have no setter;
 * its uv, uv2 and materialId are not among them.
 */
#include "host/physics/ray_hit.h"

#include "host/object/describe.h"

namespace host
{

void RayHitRecord::Describe(TypeBuilder<RayHitRecord>& t)
{
    t.Name("Host.RayHit").Base<Shared>();
    t.Property("collider", [](const RayHitRecord& r) { return r.hit.collider; }, nullptr);
    t.Property("point", [](const RayHitRecord& r) { return r.hit.point; }, nullptr);
    t.Property("normal", [](const RayHitRecord& r) { return r.hit.normal; }, nullptr);
    t.Property("distance", [](const RayHitRecord& r) { return r.hit.distance; }, nullptr);
}

static const Registered<RayHitRecord> registered;

}
