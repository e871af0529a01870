/*
 * Defines how an update passes its progress and news to the launcher. Sizes, speed and the current
 * step are plain fields, while messages, errors and stages go through virtual methods. The base
 * model drops messages and stages and only logs errors. UpdaterUIModel overrides these methods to
 * build text, which is read back through message and importentMessage.
 */
#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string>

namespace Draxen::InitScene
{

class InitSceneUIManager;

enum class UpdaterStage {
    UpdaterInitializing,
    OverwriteInstall,
    ResUpdating,
    Finished,
    AbortByPackageUpdate,
    LocalOptimizing,
    WaitDownload,
    ProcessResPackUninstall,
    ProcessResPackUninstallFromRepair,
    ProcessRepairClient,
    ProcessNextPatch,
    ProcessPreDownloadRes,
    DownloadingBaseRes,
    DownloadingLanguageRes,
    WarmupShaders,
    EnterGame,
    DebugWait,
};

enum class UpdaterMessage {
    OpenDownloadPanel,
    CurrentPkgVersion,
    NewPkgVersion,
    NewResVersion,
    StartDownload,
    StartPatch,
    VerifyFault
};

// The values index the name table in updater_model.cpp, so the order has to match there.
enum class UpdaterErrorType { WebRequestError, FileException, ParseException, VerifyFault };

/// What the update tells the launcher.
class UpdaterModel : public Shared
{
public:
    // From DOWNLOAD_PATCH at 3 the values count up, which makes DEPLOY_RES_PACK 8 and DZ_REPAIR
    // 24. A step inserted among them shifts those after it, except the last two, which have fixed
    // values.
    enum class UPDATE_STATE {
        None,
        CHECK_VERSION,
        DOWNLOAD_PATCH = 3,
        CHECK_PATCH_MD5,
        APPLY_PATCH,
        CHECK_RES_PACK_VERSION,
        DOWNLOAD_RES_PACK,
        DEPLOY_RES_PACK,
        REMOVE_UNUSED_FILES,
        REPAIR_CLIENT_CHECK,
        PROCESS_NEXT_PATCH,
        PRE_DOWNLOAD_RES_CHECK_DOWNLOAD_FILE,
        PRE_DOWNLOAD_RES_UNZIP_DOWNLOAD_FILE,
        PRE_DOWNLOAD_RES_CHECK_RES_PACK_FILE,
        PRE_DOWNLOAD_RES_DEPLOY_RES_PACK,
        DEPLOY_BINARY_PATCH,
        EXTRACT_BINARY_PATCH,
        BACKUP_PATCH_RES,
        PROCESS_OLD_PATCH,
        CHECK_RES_PACK_MD5,
        DEFRAGMENT,
        RES_OP,
        WARMUP_SHADERS,
        DZ_REPAIR,
        WAIT_DOWNLOAD = 100,
        DEBUG_WAIT = 999,
    };

    int64_t totalDownloadSize = 0, currentDownloadedSize = 0;  // bytes
    int64_t downloadSpeed = 0;                                 // KiB a second
    int decrompressPercent = 0;                                // of a step without a download
    UPDATE_STATE updateState = UPDATE_STATE::CHECK_VERSION;

    // The empty bodies let an update report to this base model when there is no text to show.
    virtual void ClearMessage() {}
    virtual void PushMessage(UpdaterMessage message, std::string_view obj = {}) {}
    virtual void ReportError(UpdaterErrorType errorType, std::string_view file, std::string_view error);
    virtual void ChangeStage(UpdaterStage stage) {}
};

/// The same with the launcher's two lines of text, in the player's language.
class UpdaterUIModel : public UpdaterModel
{
public:
    Ref<InitSceneUIManager> initSceneUIManager;

    const std::string& message() const { return _message; }                    // the stage
    const std::string& importentMessage() const { return _importentMessage; }  // the notes

    void ClearMessage() override { _importentMessageBuilder.clear(); }  // the old notes show until there is a new one
    void PushMessage(UpdaterMessage message, std::string_view obj = {}) override;
    void ReportError(UpdaterErrorType errorType, std::string_view file, std::string_view error) override;
    void ChangeStage(UpdaterStage stage) override;

private:
    // The builder gathers the notes since the last clear and is copied into _importentMessage with
    // each new one. Keeping the two apart is what lets the old notes stay visible after a clear.
    std::string _message, _importentMessage, _importentMessageBuilder;
};

}
