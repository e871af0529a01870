#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Asks the phone where it is.
class LocationManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<LocationManager>& t);
};

}
