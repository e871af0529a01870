#pragma once

#include "host/maths/values.h"
#include "host/object/object.h"

namespace host
{

/// A box along the axes, as scripts get it.
class BoundsRecord : public Shared
{
public:
    Bounds bounds;

    BoundsRecord() = default;
    explicit BoundsRecord(const Bounds& bounds) : bounds(bounds) {}

    static void Describe(TypeBuilder<BoundsRecord>& t);
};

}
