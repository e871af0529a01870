#pragma once

#include "host/device/traced_error.h"

namespace Draxen
{

/// An error that a script raised, or a misuse of the virtual machine.
class LuaException : public host::TracedError
{
public:
    using TracedError::TracedError;
};

}
