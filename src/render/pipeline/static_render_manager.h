#pragma once

#include "app/base_manager.h"

namespace Draxen::StaticScene
{

/// Saves power by drawing a still picture while nothing moves.
class StaticRenderManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<StaticRenderManager>& t);
};

}
