#include "app/app_facade.h"
#include "app/const/services.h"
#include "app/game_manager.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/utils.h"
#include "host/codecs/zip.h"
#include "host/jobs/workers.h"
#include "host/net/http_client.h"
#include "host/net/http_fetch.h"
#include "host/net/multipart_form.h"
#include "resources/collect/collector_util.h"
#include "tools/console/socket_manager.h"

#include <filesystem>
#include <mutex>

namespace Draxen::Manager
{

using DZ::AssetCollect::CollectorUtil;
using DZ::Utils::Utils;
namespace fs = std::filesystem;

namespace
{

std::vector<std::string> RecordsIn(const std::string& folder, std::string_view prefix)
{
    std::vector<std::string> files;
    if (!fs::is_directory(folder)) return files;
    for (const auto& entry : fs::directory_iterator(folder)) {
        const std::string name = entry.path().filename().string();
        if (name.starts_with(prefix) && name.ends_with(".txt") && !entry.is_directory()) files.push_back(entry.path().string());
    }
    std::sort(files.begin(), files.end());
    return files;
}

/// Zips and sends one record, which is then deleted, whatever the service has answered.
void UploadRecord(const std::string& path)
{
    std::string zipPath = Replace(path, ".txt", ".zip");
    if (zipPath == path) zipPath += ".zip";  // scripts may send any file
    GameLog::Debug("UploadAssetCollectFileImpl compress {0} -> {1}", path, zipPath);
    Utils::DeletePathEx(zipPath, 3);
    try {
        WriteZip(zipPath, path, fs::path(path).filename().string());
    } catch (const std::exception& error) {
        GameLog::DevError("UploadAssetCollectFileImpl compress {0}", error.what());
        return;
    }

    GameLog::Debug("UploadAssetCollectFileImpl upload {0}", zipPath);
    if (!GameManager::UploadAssetCollectFileToServer(fs::path(zipPath).filename().string(), zipPath)) return;
    GameLog::Debug("UploadAssetCollectFileImpl delete {0}", zipPath);
    GameLog::Debug("UploadAssetCollectFileImpl delete {0}", path);
    Utils::DeletePathEx(zipPath, 3);
    Utils::DeletePathEx(path, 3);
}

void UploadAssetCollectFileImpl(const std::vector<std::string>& files)
{
    static std::mutex onePass;  // two may have got the same files
    const std::lock_guard guard(onePass);
    for (const std::string& path : files) {
        if (Workers::isClosing()) return;  // the rest stays for the next start
        if (fs::exists(path)) UploadRecord(path);
    }
}

}

bool GameManager::CanUpload()
{
    using namespace GameConst;
    return !ASSET_UPLOAD_URL_TEMPLATE.empty() && !ASSET_UPLOAD_ACCESS_KEY.empty() && !ASSET_UPLOAD_ACCESS_SECRET.empty();
}

void GameManager::TryUploadAssetCollectFile()
{
    UploadAssetCollectFile(RecordsIn(CollectorUtil::GetSerializeFileFolder(), GameConst::ASSET_UPLOAD_COLLECT_FILE_PREFIX));
}

void GameManager::TryUploadAssetResLevelCollectFile()
{
    UploadAssetResLevelCollectFile(
        RecordsIn(CollectorUtil::GetAssetResLevelFileFolder(), GameConst::ASSET_RES_LEVEL_UPLOAD_COLLECT_FILE_PREFIX));
}

void GameManager::UploadAssetCollectFile(const std::vector<std::string>& files)
{
    if (!CanUpload()) return;
    std::vector<std::string> sendable;
    for (const std::string& path : files) {
        std::error_code none;
        const uintmax_t size = fs::file_size(path, none);
        if (!none && size <= GameConst::ASSET_UPLOAD_MAX_SIZE) sendable.push_back(path);
    }
    Workers::RunWaiting([sendable = std::move(sendable)] { UploadAssetCollectFileImpl(sendable); });
}

bool GameManager::UploadAssetCollectFileToServer(const std::string& fileName, const std::string& filePath)
{
    try {
        HttpRequest request{.url = Format(GameConst::ASSET_UPLOAD_URL_TEMPLATE, Utils::UrlEncode(fileName)), .timeoutMs = 30000};
        MultipartForm form;
        form.AddFile("file", fileName, "application/octet-stream", Utility::FileUtil::ReadFile(filePath).value());
        form.PutInto(request);
        request.SetHeader("AUTH-TOKEN", CollectorUtil::GenerateAuthToken(GameConst::ASSET_UPLOAD_ACCESS_SECRET, fileName));
        request.SetHeader("access_key", GameConst::ASSET_UPLOAD_ACCESS_KEY);
        GameLog::Debug("UploadAssetCollectFileToServer {0}", HttpClient::Send(request).body);
    } catch (const std::exception& error) {
        GameLog::DevError("UploadAssetCollectFileToServer {0}", error.what());
        if (Workers::isClosing()) return false;
    }
    return true;
}

void GameManager::CheckInnerNetPermission()
{
    using namespace GameConst;
    if (INNER_WEB_TELNET_TOKEN_URL.empty() || INNER_WEB_TELNET_TOKEN.empty() || AES_KEY.empty()) return;
    StartRoutine(CheckInnerNetPermissionImpl());
}

Routine GameManager::CheckInnerNetPermissionImpl()
{
    const auto fetch = Make<HttpFetch>(GameConst::INNER_WEB_TELNET_TOKEN_URL);
    fetch->request.timeoutMs = 5000;
    fetch->Send();
    co_await fetch;
    if (fetch->result != HttpFetch::Result::Success || fetch->data.empty()) co_return;

    try {
        const std::string token = Utility::FileUtil::AESDecrypt(fetch->data, GameConst::AES_KEY, GameConst::AES_IV);
        if (!GameConst::INNER_WEB_TELNET_TOKEN.Matches(token)) co_return;
    } catch (const std::exception& error) {
        GameLog::Error("{0}\n{1}", fetch->request.url, error.what());
        co_return;
    }
    AppFacade::socketManager->Enable(true);
    isInnerNet = true;
}

}
