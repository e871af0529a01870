#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen
{

/// A renderer, as the streamed world and its lightmaps handle it.
class IRender : public Shared
{
public:
    // TODO(world): the other members
    virtual int lightmapIndex() const = 0;
};

}
