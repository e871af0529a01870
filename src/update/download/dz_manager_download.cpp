/*
 * Downloads one file as a routine and lets the callback judge what arrived. It makes a round of
 * attempts with a pause after each failure. When the round fails, a silent call gives up, while
 * otherwise the player chooses between another round and quitting. Giving up is reported to the
 * callback as `Break`.
 */
#include "app/const/time.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "update/download/download_proxy.h"
#include "update/dz_manager.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"

#include <filesystem>

namespace Draxen::Update
{

using InitScene::MessageBoxProxy;
using Utility::PUtil;

// The texts are taken by value, because the routine goes on after the caller's own arguments may
// be gone.
Routine DzManager::DownloadFile(DownloadType type, std::string url, std::string filePath, std::string md5, int32_t size,
                                bool silent, std::string errorTips, DownloadFileCallback callback)
{
    GameLog::Debug("DownloadFile {0} filePath {1} md5 {2} size {3}", url, filePath, md5, size);
    if (url.empty() || filePath.empty()) {
        callback(UpdateRoutineState::Break);
        co_return;
    }

    for (;;) {
        DownloadResult result = DownloadResult::None;
        for (int attempt = 0; attempt < DownloadProxy::MAX_RETRY_TIMES; ++attempt) {
            const auto download = DownloadProxy::Instance().FetchAnew(type, url, filePath, md5, size);
            co_await download;
            // Disposed after each attempt, also a successful one; the handle keeps the object, so
            // its result can still be read.
            download->Dispose();
            result = download->resultCode;
            if (result == DownloadResult::Success) {
                // Arrival alone is not enough: the callback can refuse the file, and is then asked
                // again after the next successful attempt. A refusal counts as `Error`, so the
                // message box shows `errorTips`.
                if (PUtil::CheckFileExists(filePath) && callback(UpdateRoutineState::Continue)) co_return;
                GameLog::DevError("DownloadFile Error {0}", std::filesystem::path(filePath).filename().string());
                result = DownloadResult::Error;
            }
            GameLog::DevError("DownloadFile Error retry {0}", NameOf(result));
            co_await GameConst::WAIT_SEC_ONE;
        }
        if (silent) break;

        // The last attempt of the round alone decides which message is shown.
        const bool isOffline = result == DownloadResult::NetworkLost;
        MessageBoxProxy& boxes = MessageBoxProxy::Instance();
        const auto answer = boxes.Ask({.title = isOffline ? Language::NETWORK_EXCEPTION_TITLE : std::string(),
                                       .content = isOffline ? Language::NETWORK_LOST_CONNECTION : errorTips,
                                       .leftBtnLabel = Language::BTN_QUIT,
                                       .rightBtnLabel = Language::BTN_RETRY});
        co_await answer;
        // An answer with neither button starts a new round too, without the loading display.
        if (answer->isLeftButtonClicked) break;
        if (answer->isRightButtonClicked)
            co_await boxes.ShowLoading(std::string(isOffline ? Language::NETWORK_RETRY_WAIT : Language::DOWNLOAD_RETRY_WAIT), 5);
    }
    // The callback hears of the end before the game quits.
    callback(UpdateRoutineState::Break);
    if (!silent) PUtil::QuitGame();
}

}
