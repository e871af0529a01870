#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Asks the platform to review texts and pictures.
class EnvManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<EnvManager>& t);
};

}
