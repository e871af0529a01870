#pragma once

#include "ui/lists/list_helpers.h"

namespace Draxen
{

/// Calls the scripts for a recycling list. They may change the list meanwhile, and even fill it anew or close it.
class CellCalls
{
public:
    /// False when the list was filled anew: then the caller's work was for cells that are gone, and ends.
    template <class Call, class... A>
    bool Make(const Call& call, A... args)
    {
        const unsigned before = filling;
        const ScopedFlag now(isRunning);
        call(args...);
        return filling == before;
    }

    unsigned filling = 0;  // whoever fills the list anew counts it up
    bool isRunning = false;
};

}
