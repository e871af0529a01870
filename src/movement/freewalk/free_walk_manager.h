#pragma once

#include "app/base_manager.h"

namespace Draxen::FreeWalk
{

/// Lets a developer walk a scene without a server.
class FreeWalkManager : public DZ::Core::BaseManager
{
public:
    static inline bool FREE_WALK_MODE = false;  // it is on

    static void Describe(TypeBuilder<FreeWalkManager>& t);
};

}
