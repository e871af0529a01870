/*
 * Holds a switch and a count as static values, changeable at run time.
 */
#pragma once

#include "core/names.h"

namespace Draxen::Load
{

/// Spreads instantiations over frames.
class InstantiateQueueMultiFrame
{
public:
    static inline bool ENABLE_MULTI_FRAME = true;
    static inline int TOTAL_PER_FRAME = 10;
};

}
