/*
 * Registers UserPermissionManager in the type system, under its full name and with BaseMonoManager
 * as its base.
 */
#include "platform/user_permission_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void UserPermissionManager::Describe(TypeBuilder<UserPermissionManager>& t)
{
    t.Name("Draxen.Manager.UserPermissionManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<UserPermissionManager> registered;

}
