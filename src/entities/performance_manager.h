#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Measures frame times and hides what costs too much.
class PerformanceManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<PerformanceManager>& t);
};

}
