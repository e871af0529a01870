#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Runs the dance game.
class DancerManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<DancerManager>& t);
};

}
