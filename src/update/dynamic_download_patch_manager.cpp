#include "update/dynamic_download_patch_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> DynamicDownloadPatchManager::GetDeps()
{
    return {&typeOf<HttpManager>, &typeOf<LuaManager>};
}

void DynamicDownloadPatchManager::Describe(TypeBuilder<DynamicDownloadPatchManager>& t)
{
    t.Name("Draxen.Manager.DynamicDownloadPatchManager").Base<DZ::Core::BaseManager>();
}

static const Registered<DynamicDownloadPatchManager> registered;

}
