#include "update/version_interface.h"

#include "host/object/describe.h"
#include "update/version_manager.h"

namespace Draxen::Update
{

std::string VersionInterface::GetBranchName()
{
    return VersionManager::Instance().LocalBranchName.value_or("");
}

void VersionInterface::Describe(TypeBuilder<VersionInterface>& t)
{
    t.Name("Draxen.Update.VersionInterface");
    t.Method("GetBranchName", &VersionInterface::GetBranchName);
}

static const Registered<VersionInterface> registered;

}
