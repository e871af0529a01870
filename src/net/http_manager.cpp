#include "net/http_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> HttpManager::GetDeps()
{
    return {&typeOf<GameManager>, &typeOf<CoroutineManager>};
}

void HttpManager::Describe(TypeBuilder<HttpManager>& t)
{
    t.Name("Draxen.Manager.HttpManager").Base<DZ::Core::BaseManager>();
}

static const Registered<HttpManager> registered;

}
