#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Joins real-time voice rooms.
class KallixSdkManager : public DZ::Core::BaseMonoManager
{
public:
    static void Describe(TypeBuilder<KallixSdkManager>& t);
};

}
