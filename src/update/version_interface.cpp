#include "update/version_interface.h"

#include "host/object/describe.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/download/download_proxy.h"
#include "update/download/zentro_bridge.h"

namespace Draxen::Update
{

std::string VersionInterface::GetVersion(VersionType type)
{
    const VersionManager& versions = VersionManager::Instance();
    std::optional<Version> version;
    switch (type) {
        case VersionType::AppVersion: version = versions.AppVersion; break;
        case VersionType::ResBaseVersion: version = versions.GetResVersion("base"); break;
        case VersionType::RemoteVersion: version = versions.GetRemoteVersionItem(); break;
        case VersionType::RemoteNextVersion: version = versions.RemoteNextVersion; break;
        case VersionType::LocalVersion: version = versions.LocalVersion; break;
        case VersionType::ReleaseTestEnabled: return UpdateConfig::Instance().IsReleaseTestEnabled ? "true" : "false";
        default: break;
    }
    return version.value_or(Version()).ToString();
}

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
    t.Method("GetVersion", [](int type) { return GetVersion(static_cast<VersionType>(type)); });
    t.Method("GetBranchName", &VersionInterface::GetBranchName);
    t.Method("EnableBackgroundDownload", &VersionInterface::EnableBackgroundDownload);
}

static const Registered<VersionInterface> registered;

}
