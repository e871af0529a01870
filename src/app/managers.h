#pragma once

#include "core/names.h"

// Every manager, for those who only refer to one.

#define MANAGER(space, type, ...) \
    namespace space               \
    {                             \
    class type;                   \
    }
#include "app/managers.def"
