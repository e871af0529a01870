#pragma once

#include "app/base_manager.h"

namespace Draxen::Audio
{

/// Runs the sound system: banks, events and buses.
class RuntimeManager : public DZ::Core::BaseMonoManager
{
public:
    static Ref<RuntimeManager> Instance();  // made on a kept object of its own at the first use

    static void Describe(TypeBuilder<RuntimeManager>& t);
};

}
