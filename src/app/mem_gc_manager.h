#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Cleans memory up on a timer and when the system runs low.
class MemGCManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<MemGCManager>& t);
};

}
