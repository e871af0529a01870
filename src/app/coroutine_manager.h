#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Runs routines on behalf of owners and entities, and stops them together.
class CoroutineManager : public DZ::Core::BaseMonoManager
{
public:
    static void Describe(TypeBuilder<CoroutineManager>& t);
};

}
