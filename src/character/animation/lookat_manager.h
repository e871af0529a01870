#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Lets characters look at things.
class LookatManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<LookatManager>& t);
};

}
