#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/const/files.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/device/whole_file.h"
#include "host/object/finally.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/const_prop.h"
#include "resources/requests/build_in_file_loader.h"
#include "update/database/sqlite_controller.h"
#include "update/dz_util.h"

namespace Draxen::Utility
{

static Routine Copy(std::string from, std::string to, bool asText, Callback<void(bool)> callback)
{
    using Load::BuildInFileLoader;
    const auto loader = Make<BuildInFileLoader>(from);
    const Finally release([loader] { loader->Dispose(); });
    co_await AppFacade::asyncManager->StartRequest(loader);
    bool copied = false;
    if (loader->state() == BuildInFileLoader::RequestState::Success) {
        try {
            FileUtil::CreateParentDirectory(to);
            ReplaceFileDurably(to, asText ? loader->text() : loader->data());
            copied = true;
        } catch (const std::exception& error) {
            GameLog::Error("InitSceneEntry.CopyFilesFromAppToSandbox Error, write file error {0} {1}", to, error.what());
        }
    } else {
        GameLog::Error("InitSceneEntry.CopyFilesFromAppToSandbox Error, load file error {0}", from);
    }
    callback(copied);
}

Routine FileUtil::CopyBuiltinFile(std::string from, std::string to)
{
    co_await Copy(from, to, true, {});
}

Routine FileUtil::CopyBuiltinFile(std::string from, std::string to, Callback<void(bool)> callback)
{
    co_await Copy(from, to, false, callback);
}

Routine FileUtil::ClearAllLocalData(bool fullClear, bool needUnload)
{
    AppFacade::hubSdkManager->GenLog(KrHubSdk::ConstProp::LogType::CleanupSandbox);
    SqliteController::DropFileIndexTable();
    for (const char* name :
         {"version.json", "update.json", "server_list_info.json", "file_index.txt", "patch_list.json", "res_list.json",
          "res_pack_file_index.txt", "res_type_version_cache.json", "package_res_index_version.txt", "package_res_index.txt",
          "patch_res_index.dat", "package_download_url.json", GameConst::UNINSTALL_FASHION_FILE_NAME,
          GameConst::UNINSTALL_FASHION_SAVE_FILE_NAME, GameConst::UNINSTALL_RES_PACK_FILE_NAME, "local_dz_list.json"}) {
        DZ::Utils::Utils::DeletePath(PUtil::persistentDataPath() + "/" + name);
    }
    co_await Update::DzUtil::ClearLocalDzFiles(fullClear, needUnload);
}

}
