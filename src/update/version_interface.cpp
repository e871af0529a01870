#include "update/version_interface.h"

#include "host/object/describe.h"
#include "update/config/version_manager.h"
#include "update/download/download_proxy.h"
#include "update/download/zentro_bridge.h"

namespace Draxen::Update
{

std::string VersionInterface::GetBranchName()
{
    return VersionManager::Instance().LocalBranchName.value_or("");
}

void VersionInterface::EnableBackgroundDownload(bool enable)
{
    if (!DownloadProxy::Instance().UseWebRequest) ZentroBridge::EnableBackgroundDownload(enable);
}

void VersionInterface::Describe(TypeBuilder<VersionInterface>& t)
{
    t.Name("Draxen.Update.VersionInterface");
    t.Method("GetBranchName", &VersionInterface::GetBranchName);
    t.Method("EnableBackgroundDownload", &VersionInterface::EnableBackgroundDownload);
}

static const Registered<VersionInterface> registered;

}
