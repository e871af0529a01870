#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Asks the player for the phone's permissions.
class UserPermissionManager : public DZ::Core::BaseMonoManager
{
public:
    static void Describe(TypeBuilder<UserPermissionManager>& t);
};

}
