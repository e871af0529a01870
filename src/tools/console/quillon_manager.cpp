#include "tools/console/quillon_manager.h"

#include "app/app_facade.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

void QuillonManager::OnQuillonServer(std::string_view json)
{
    AppFacade::instance().CallLuaFunc("clientUtils.onQuillonServer", json);
}

void QuillonManager::Describe(TypeBuilder<QuillonManager>& t)
{
    t.Name("Draxen.Manager.QuillonManager").Base<DZ::Core::BaseManager>();
}

static const Registered<QuillonManager> registered;

}
