#pragma once

#include "core/names.h"
#include "host/scene/routine.h"

namespace Draxen::Game
{

/// One step in the making of a model. The model's queue runs them one after the other.
class ITaskBody : public Shared
{
public:
    bool expired = false;        // destroyed, and not prepared again since
    bool limitRunCount = false;  // the next one waits for another frame

    virtual void Destroy() = 0;           // ends what is on its way and gives back what it holds
    virtual bool TrySkipRoutine() = 0;    // true when that did it all at once
    virtual host::Routine Routine() = 0;  // otherwise this does
};

}
