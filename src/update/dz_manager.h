#pragma once

#include "core/singleton.h"
#include "host/object/callback.h"
#include "host/scene/routine.h"
#include "update/update_routine_state.h"

#include <map>
#include <string>

namespace Draxen::InitScene
{
class InitUIView;
}

namespace Draxen::Update
{

enum class DownloadType;

/// Mounts the resource packages: those built into the application, the installed ones, and the one that updates write to.
class DzManager : public Utility::TSingleton<DzManager>
{
public:
    enum class ActionType { None = 0, Check = 1, Defragment = 2, Repair = 3, ResOp = 101 };

    ActionType CurrentActionType = ActionType::None;
    bool UpdateDzError = false;  // the client needs a repair
    bool IsDzReady = false;
    bool AllResPackInstalled = false;  // a bundle that is missing then is an error
    int UpdateDzId = -1;               // the package of the updates, -1 while it isn't mounted
    UpdateRoutineState currentRoutineState = UpdateRoutineState::Continue;
    bool HasConfirmResPatch = false;  // the player has agreed to the download

    /// Everything that the game reads. With `force` from the start.
    void InitDZ(bool force);
    void UnloadAllDzs();

    void RegisterUI(InitScene::InitUIView* view);  // the launcher, which shows what goes on
    void UnRegisterUI();

    enum class HotfixState { None = 1, Dz = 2, Patch = 3 };  // where a hot fix was put: the update package, or a loose file
    /// Moves a downloaded hot fix of the bundle into place, when one is waiting.
    HotfixState TryUseHotfix(std::string_view assetBundleName, const std::string& patchBundlePath);

    void OnGetStoragePermission(bool granted) {}  // TODO(update): end the wait for the permission

    /// Is told `Continue` when the file has arrived, which it may reject by false, and `Break` when the download is given up.
    using DownloadFileCallback = Callback<bool(UpdateRoutineState)>;
    /// Fetches a list or an index. After three attempts the player retries or quits, unless it is silent.
    Routine DownloadFile(DownloadType type, std::string url, std::string filePath, std::string md5, int32_t size, bool silent,
                         std::string errorTips, DownloadFileCallback callback);
    void UpdateFileIndexWhenUpdateConfigRecv();

    void ClearHotfix();
    void SetDownloadSpeed(std::string_view resType, int speedType) {}
    void ClearFuncResMissingGuard() {}  // missing packages are reported once more
    void OnQuit() {}                    // saves what an unfinished download has got; nothing is downloaded yet

private:
    int AddFileSystem(const std::string& resType);
    int AddFileSystemUpdate();

    Ref<InitScene::InitUIView> initUI;
    std::map<std::string, int, std::less<>> addedDz;  // package ids by resource type
};

}
