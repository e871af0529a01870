#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/const/services.h"
#include "app/const/time.h"
#include "app/coroutine_manager.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "resources/requests/build_in_file_loader.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/download/download_proxy.h"
#include "update/dz_manager.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"

namespace Draxen::Update
{

using InitScene::MessageBoxProxy;
using Load::BuildInFileLoader;
using Utility::FileUtil;
using Utility::PUtil;

static std::string Decipher(std::string_view bytes)
{
    return DecodeText(FileUtil::AESDecrypt(bytes, GameConst::AES_KEY, GameConst::AES_IV));
}

Routine UpdateConfig::Initialize(bool silent)
{
    co_await LoadLocalConfig();
    co_await RefreshUpdateConfig(silent);
    InitDzPatchWriteBack();
}

Routine UpdateConfig::LoadLocalConfig()
{
    const std::string sandboxFile = SandboxPath(UPDATE_FILE_NAME);
    try {
        const auto bytes = ReadWholeFile(sandboxFile);
        if (bytes && ReadLocalCopy(*bytes)) co_return;
    } catch (const std::exception& error) {
        GameLog::Error("{0}\n{1}", sandboxFile, Log::TextOf(error));
        co_return;
    }

    const auto loader = Make<BuildInFileLoader>(DZ::Utils::Utils::streamingAssetsUrl() + "/" + UPDATE_FILE_NAME);
    co_await AppFacade::asyncManager->StartRequest(loader);
    const bool isLoaded = loader->state() == BuildInFileLoader::RequestState::Success;
    const std::string bytes = loader->data();
    loader->Dispose();
    if (!isLoaded) {
        GameLog::Error("{0}\n{1}", loader->path, loader->error);
        co_return;
    }
    try {
        ReadLocalCopy(bytes);
        ReplaceFileDurably(sandboxFile, bytes);
    } catch (const JsonError& error) {
        GameLog::Error("{0}\n{1}", loader->path, error.what());
    } catch (const std::exception& error) {
        throw std::runtime_error(loader->path + ": " + error.what());  // the file isn't enciphered, or with other keys
    }
}

/// Returns whether the copy names a list server.
bool UpdateConfig::ReadLocalCopy(std::string_view enciphered)
{
    updateContent = Decipher(enciphered);
    config = ParseRecord<UpdaterConfig>(updateContent);
    return config && !config->patchListUrl.empty();
}

Routine UpdateConfig::RefreshUpdateConfig(bool silent)
{
    LastError.clear();
    if (!config) {
        LastError = Language::UPDATE_CONTENT_ERROR;
        if (!silent) co_await OfferRepair();
        co_return;
    }
    ApplyDownloadSwitches();

    const std::string path = SandboxPath("temp/") + UPDATE_FILE_NAME;
    for (int interruptions = 0;;) {
        const auto download = DownloadProxy::Instance().FetchAnew(DownloadType::List, FormatUpdateFileUrl(), path);
        co_await download;
        download->Dispose();
        if (download->resultCode == DownloadProxy::ResultCode::Success && AcceptServerCopy(path)) break;
        const bool isInterrupted = download->resultCode == DownloadProxy::ResultCode::Stop ||   // by another download
                                   download->resultCode == DownloadProxy::ResultCode::Restart;  // the application was away
        if (isInterrupted && ++interruptions < DownloadProxy::MAX_RETRY_TIMES) {
            co_await GameConst::WAIT_SEC_ONE;
            continue;
        }
        interruptions = 0;
        if (silent) {
            LastError = Language::UPDATE_LOST_CONNECTION;
            break;
        }

        MessageBoxProxy& boxes = MessageBoxProxy::Instance();
        const auto answer =
            boxes.AskToGoOn(Language::NETWORK_EXCEPTION_TITLE, Language::UPDATE_LOST_CONNECTION, Language::BTN_RETRY);
        co_await answer;
        if (answer->isLeftButtonClicked) {
            PUtil::QuitGame();
            break;
        }
        if (answer->isRightButtonClicked)
            co_await AppFacade::coroutineManager->BeginCoroutine(boxes.ShowLoading(std::string(Language::NETWORK_RETRY_WAIT), 5));
    }
    ApplyConfig();
}

bool UpdateConfig::AcceptServerCopy(const std::string& path)
{
    try {
        const auto bytes = ReadWholeFile(path);
        if (!bytes) return false;
        std::string text = Decipher(*bytes);
        auto record = ParseRecord<UpdaterConfig>(text);
        if (!record) return false;

        updateContent = std::move(text);
        config = std::move(record);
        MoveFileDurably(path, SandboxPath(UPDATE_FILE_NAME));
        return true;
    } catch (const std::exception& error) {
        GameLog::Error("{0}\n{1}", path, Log::TextOf(error));
        return false;
    }
}

void UpdateConfig::ApplyConfig()
{
    if (!config) {  // another pass has dropped it meanwhile
        LastError = Language::UPDATE_CONTENT_ERROR;
        return;
    }
    EnableUpdate = config->enableUpdater;
    PatchRootUrl = config->patchURL;
    RemoteServerListUrl = config->serverListURL;
    AppDownloadUrl = config->pkgDownloadURL;
    RemotePatchListRootUrl = config->patchListUrl;
    ApplyDownloadSwitches();
    DzManager::Instance().UpdateFileIndexWhenUpdateConfigRecv();
}

void UpdateConfig::ApplyDownloadSwitches() const
{
    DownloadProxy& proxy = DownloadProxy::Instance();
    proxy.UseWebRequest = config->useWebRequest || IsReleaseTestEnabled;
    proxy.WebRequestMegeMode = static_cast<TaskMergeMode>(config->webRequesMergeMode);
    proxy.WebRequestMergeLimit = config->webRequestMergeLimit;
}

/// Either answer ends the game: nothing can be updated without a configuration.
Routine UpdateConfig::OfferRepair()
{
    const auto answer = MessageBoxProxy::Instance().Ask(
        {.content = Language::UPDATE_CONTENT_ERROR, .leftBtnLabel = Language::BTN_QUIT, .rightBtnLabel = Language::BTN_OK});
    co_await answer;
    DzManager::Instance().currentRoutineState = UpdateRoutineState::Break;
    if (answer->isRightButtonClicked)
        MessageBoxProxy::RepairAndReboot();
    else
        PUtil::QuitGame();
}

}
