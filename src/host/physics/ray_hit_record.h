#pragma once

#include "host/physics/collider.h"

namespace host
{

/// What a query has met, as scripts get it.
class RayHitRecord : public Shared
{
public:
    RayHit hit;

    RayHitRecord() = default;
    explicit RayHitRecord(const RayHit& hit) : hit(hit) {}

    static void Describe(TypeBuilder<RayHitRecord>& t);
};

}
