#pragma once

#include "host/object/object.h"
#include "host/object/values.h"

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
