#pragma once

#include "core/names.h"

namespace Draxen
{

/// Whether the scripts allow particles on the graphics processor.
class UniversalParticleSystemManager
{
public:
    static inline bool gpuSwitch = false;

    static void TryInit();  // asks the scripts, once they run
};

}
