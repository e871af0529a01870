#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Tells who enters and leaves areas.
class AreaManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<AreaManager>& t);
};

}
