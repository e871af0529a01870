#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::JobStream
{

/// What precomputed visibility shows and hides: one level of detail of a streamed object.
class IVisible
{
public:
    virtual ~IVisible() = default;
    virtual void SetVisible(bool visible) = 0;  // for all its renderers
    virtual Ref<GameObject> GetTarget() const = 0;
};

}
