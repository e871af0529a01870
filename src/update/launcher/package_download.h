#pragma once

#include "core/singleton.h"
#include "update/config/config_records.h"
#include "update/download/download_proxy.h"
#include "update/download/md5_checker_request.h"
#include "update/launcher/launcher_window.h"

namespace Draxen::InitScene
{

/// Downloads a new application package inside the launcher and names the file. The player installs it.
class PackageDownload : public Utility::TSingleton<PackageDownload>
{
public:
    using ResultCode = Update::DownloadProxy::ResultCode;

    static constexpr char PACKAGE_DOWNLOAD_PATH[] = "InitScene/Prefabs/PackageDownload";

    ResultCode resultCode = ResultCode::Success;  // of the last download

    /// Ends only when the disk is too small: the game doesn't go on past this window.
    Routine Show(Update::PackageDownloadUrlItem package);
    void OnUpdate();  // every frame, by the update state
    void InitView();
    void Dismiss() { window.Close(); }

    void OnOpenUrl() const;
    void OnRightBtnClick();  // retries after a failure

private:
    Routine CheckLocalFile(Callback<void(bool needDownload)> callback);
    Routine StartDownload();
    Routine DownloadPass();
    Routine Attempt();
    Routine AskForMobileData();
    void CheckDownloadResult();

    void ShowCheckProgress();
    void ShowDownloadProgress();
    void ShowProgress(float part, std::string_view title, std::optional<std::string_view> remainTime);

    Update::PackageDownloadUrlItem info;
    std::string localPath, displayLocalPath;
    LauncherWindow window;
    Held<Update::DownloadProxyRequest> currentReq;
    Update::DownloadProxy::NetworkState networkState = Update::DownloadProxy::NetworkState::EnableWifi;
    bool start = false;  // a download is wanted
    const Held<Request::MD5CheckerRequest> md5Checker = Make<Request::MD5CheckerRequest>();
};

}
