#include "tools/qa/quillon_manager.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "net/http_manager.h"
#include "platform/kit/rer_e3d.h"

namespace Draxen::Manager
{

void QuillonManager::DoExtendFunc(std::string_view json)
{
    KrHubSdk::RerE3d::krExtendFunc(json);
}

void QuillonManager::PostQuillonLog(std::string logUrl, std::string json)
{
    constexpr int Timeout = 3000;
    AppFacade::httpManager->SendPostRequest(std::move(logUrl), std::move(json), {}, false, false, Timeout, "application/json");
}

void QuillonManager::OnQuillonServer(std::string_view json)
{
    AppFacade::instance().CallLuaFunc("clientUtils.onQuillonServer", json);
}

void QuillonManager::Describe(TypeBuilder<QuillonManager>& t)
{
    t.Name("Draxen.Manager.QuillonManager").Base<DZ::Core::BaseManager>();
    t.Method("DoExtendFunc", &QuillonManager::DoExtendFunc);
    t.Method("PostQuillonLog", &QuillonManager::PostQuillonLog);
}

static const Registered<QuillonManager> registered;

}
