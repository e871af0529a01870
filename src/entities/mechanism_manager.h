#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Keeps the mechanisms of a scene.
class MechanismManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<MechanismManager>& t);
};

}
