#pragma once

#include "app/base_manager.h"

namespace Draxen::AccKit
{

/// Reads the phone's temperature and performance hints.
class AccKitManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<AccKitManager>& t);
};

}
