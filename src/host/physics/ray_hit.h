#pragma once

#include "host/maths/values.h"
#include "host/object/object.h"

namespace host
{

class Collider;

/// What a query has met. The collider may be gone when this is read later.
struct RayHit {
    Ref<Collider> collider;
    Vector3 point, normal;
    float distance = 0;
    Vector2 uv, uv2;     // of mesh colliders and terrains
    int materialId = 0;  // which of the registered surfaces
};

/// The same as scripts get it.
class RayHitRecord : public Shared
{
public:
    RayHit hit;

    RayHitRecord() = default;
    explicit RayHitRecord(const RayHit& hit) : hit(hit) {}

    static void Describe(TypeBuilder<RayHitRecord>& t);
};

}
