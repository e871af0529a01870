#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Audio
{

/// Plays a sound event at its object.
class StudioEventEmitter : public Component
{
    // TODO(audio): play while it is enabled
};

}
