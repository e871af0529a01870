#include "app/app_facade.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/scene/application.h"
#include "platform/hub_sdk_manager.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/download/download_task.h"
#include "update/dz_manager.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"
#include "update/launcher/package_download.h"

#include <filesystem>

namespace Draxen::Update
{

using DZ::Utils::Utils;
using InitScene::MessageBoxProxy;
using Utility::PUtil;

namespace
{

enum class Fallback { First, Last };

/// The last item of this platform for the channel, or else one for all other channels.
const PackageDownloadUrlItem* FindPackage(const PackageDownloadUrlModel& model, std::string_view channel, Fallback which)
{
    const std::string platform = PUtil::GetPlatformName();
    const PackageDownloadUrlItem *match = nullptr, *fallback = nullptr;
    for (const PackageDownloadUrlItem& item : model.items) {
        if (item.platform != platform) continue;
        if (NoCase::Equal(item.channel, channel)) match = &item;
        if (NoCase::Equal(item.channel, UpdateConfig::FallBackOtherName) && (!fallback || which == Fallback::Last))
            fallback = &item;
    }
    return match ? match : fallback;
}

Held<Load::MessageBoxRequest> OfferPackage(const PackageDownloadUrlItem& item, bool isMinVersionValid)
{
    return MessageBoxProxy::Instance().Ask(
        {.title = Language::NEW_PKG_VER_TITLE,
         .content = isMinVersionValid ? Language::NEW_PKG_VER_CONTENT : Language::NEW_PKG_VER_CONTENT_MIN_VERSION,
         .leftBtnLabel = item.url.empty() ? Language::BTN_REDIRECT : Language::BTN_DOWNLOAD_PKG,
         .rightBtnLabel = item.shopUrl.empty() ? std::string() : Language::BTN_GOTO_SHOP,
         .hideWifiNotice = false,
         .enableRepairBtn = true,
         .wifiText = Language::DOWNLOAD_WIFI_NOTICE_PKG});
}

}

Routine UpdateConfig::GetPackageDownloadInfo(std::string channel, Callback<void(const PackageDownloadUrlItem*)> callback)
{
    if (const auto* known = FindPackage(packageDownloadUrlModel, channel, Fallback::Last)) {
        callback(known);
        co_return;
    }

    const std::string path = SandboxPath(PACKAGE_DOWNLOAD_URL_MODEL_FILE_NAME);
    Utils::DeletePathEx(path);
    bool isRead = false;
    co_await DzManager::Instance().DownloadFile(
        DownloadType::List, AppDownloadUrl, path, "", 0, false, std::string(Language::PACKAGE_DOWNLOAD_CONFIG_ERROR),
        [&](UpdateRoutineState state) { return isRead = state == UpdateRoutineState::Continue && ReadPackageList(path); });
    if (isRead)
        callback(FindPackage(packageDownloadUrlModel, channel, Fallback::First));
    else
        GameLog::DevError(
            "GetPackageDownloadUrl Error, fail or packageDownloadUrlModel is null or packageDownloadUrlModel.items is null ");
}

bool UpdateConfig::ReadPackageList(const std::string& path)
{
    try {
        auto model = ParseRecord<PackageDownloadUrlModel>(Utility::FileUtil::ReadText(path).value_or(""));
        if (model) packageDownloadUrlModel = *std::move(model);
        return model.has_value();
    } catch (const JsonError&) {
        return false;
    }
}

Routine UpdateConfig::GetPackageDownloadUrl(std::string channel, bool isMinVersionValid)
{
    std::optional<PackageDownloadUrlItem> item;
    co_await GetPackageDownloadInfo(channel, [&](const PackageDownloadUrlItem* found) {
        if (found) item = *found;
    });
    if (!item) {
        GameLog::Error("GetPackageDownloadUrl Error, target url not exists {0} {1}", PUtil::GetPlatformName(), channel);
        co_await MessageBoxProxy::Instance().Ask({.title = Language::NETWORK_EXCEPTION_TITLE,
                                                  .content = Language::PACKAGE_DOWNLOAD_CONFIG_ERROR,
                                                  .leftBtnLabel = Language::BTN_QUIT});
        PUtil::RebootGame(1000);
        co_return;
    }

    GameLog::Debug("Package Download Url {0} {1}", item->url, item->shopUrl);
    AppFacade::hubSdkManager->UpdateClientLog(-1, 0);
    const auto answer = OfferPackage(*item, isMinVersionValid);
    co_await answer;
    if (answer->isRightButtonClicked && !item->shopUrl.empty()) {
        Application::OpenUrl(item->shopUrl);
        PUtil::QuitGame();
    } else if (item->size > 0 && !item->md5.empty()) {
        co_await InitScene::PackageDownload::Instance().Show(*item);
    } else {
        Application::OpenUrl(item->url.empty() ? item->shopUrl : item->url);
    }
}

/// Address and channel come from the server, so neither may bring a folder.
std::string UpdateConfig::GetPackageDownloadFileName(const PackageDownloadUrlItem& item)
{
    constexpr std::string_view Extension = ".apk";
    const size_t at = item.url.find(Extension);
    const bool isNamed = at != std::string::npos && at >= 1;
    const std::string name = isNamed ? item.url.substr(0, at + Extension.size()) : Format("zvk_{0}{1}", item.channel, Extension);
    return std::filesystem::path(name).filename().string();
}

bool UpdateConfig::EncryptGDLUrl(std::string_view url, std::string& encryptedUrl)
{
    encryptedUrl = url;
    const std::string_view host = GDLEncryptDomain;
    const size_t hostAt = url.find(host);
    if (host.empty() || hostAt == std::string_view::npos) return false;

    const std::string_view behindHost = url.substr(hostAt + host.size());
    const std::string_view path = behindHost.substr(0, behindHost.find('?'));
    if (path.empty()) return false;

    const std::string expiry = NoCase::Lower(Format("{0:X}", int64_t{HubSdkManager::CurrentTimestamp()} + KeyExpiredTime));
    const std::string key1 = Utils::GetMD5(Format("{0}{1}{2}", std::string_view(GDLPrivateKey), path, expiry));
    const char* joint = path == behindHost ? "?" : url.ends_with('&') || url.ends_with('?') ? "" : "&";
    encryptedUrl += Format("{0}key1={1}&key2={2}", joint, key1, expiry);
    return true;
}

}
