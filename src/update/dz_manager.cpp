/*
 * Holds the shared state of the running update flow and turns it into error codes and progress
 * figures. Failures meet in `Fail`, which stores the last error and sets `Break`; `RunGuarded`
 * brings exceptions to the same end through `AbandonFlow`. Progress is computed on demand:
 * `GetSizeProp` answers queries for one figure, while `OnUpdateUI` fills the launcher's model
 * according to `FlowState`. Both read the byte counters that the flow's routines keep up to date.
 */
#include "update/dz_manager.h"

#include "core/file_util.h"
#include "core/game_log.h"
#include "host/assets/packed_files.h"
#include "host/object/finally.h"
#include "update/download/download_proxy.h"
#include "update/download/md5_checker_request.h"
#include "update/download/zentro_bridge.h"
#include "update/dz_util.h"
#include "update/launcher/init_ui_view.h"
#include "update/packs/package_action.h"

#include <algorithm>
#include <cmath>
#include <fstream>

namespace Draxen::Update
{

// A total below 1 gives 0, which avoids a division by zero, and a count that overshoots its total
// stays at 1.
static double Share(int64_t done, int64_t total)
{
    return total < 1 ? 0 : std::clamp(static_cast<double>(done) / static_cast<double>(total), 0.0, 1.0);
}

// Rounds down, so 100 appears only when the work is really through: a share of 0.999 gives 99.
static int Percent(double share)
{
    return static_cast<int>(std::floor(100 * std::clamp(share, 0.0, 1.0)));
}

// `afterwards` runs only when the step has come to its end; an exception in the step skips it, and
// `RunGuarded` relies on that.
static Routine Then(Routine step, Callback<void()> afterwards)
{
    co_await std::move(step);
    afterwards();
}

// The checker exists from the start because the progress figures read it without a null check,
// unlike `currentReq`.
DzManager::DzManager() : md5Checker(Make<Request::MD5CheckerRequest>()) {}

DzManager::~DzManager() = default;

void DzManager::OnCreateInstance()
{
    KwolFileUtil::SetSizePerPackage(SIZE_PER_DZ);
    KwolFileUtil::SetDebugMode(false);
    KwolFileUtil::actionProgress = &PackageAction::OnDZActionProgress;
    KwolFileUtil::EnableActionProgressCallback(true);
    KwolFileUtil::SetActionProgressThreshold(0.005f);
}

// Results without a code of their own, `None` among them, become `UnknownDownloadError`.
DzErrorCode DzManager::ErrorOf(DownloadResult result)
{
    switch (result) {
        case DownloadResult::Success: return DzErrorCode::Ok;
        case DownloadResult::Stop: return DzErrorCode::StopDownload;
        case DownloadResult::NetworkLost: return DzErrorCode::NetworkLost;
        case DownloadResult::SpaceNotEnough: return DzErrorCode::SpaceNotEnough;
        case DownloadResult::ErrorSize: return DzErrorCode::ErrorSize;
        case DownloadResult::ErrorMD5: return DzErrorCode::ErrorMD5;
        case DownloadResult::NetworkChanged: return DzErrorCode::DisableCellarDownload;
        default: return DzErrorCode::UnknownDownloadError;
    }
}

void DzManager::Fail(DzErrorCode code)
{
    lastErrorCode = code;
    currentRoutineState = UpdateRoutineState::Break;
}

// Stops the download before letting go of its request. With `FlowState` back at `None`,
// `OnUpdateUI` leaves the model as it is. `Fail` replaces whatever error was recorded before.
void DzManager::AbandonFlow()
{
    DownloadProxy::Instance().StopDownload();
    currentReq = nullptr;  // its files may be gone by the time the application quits
    download = {};
    search = {};
    FlowState = ResFlowState::None;
    CurrentActionType = ActionType::None;
    IsInFlushingFileIndexToDB = false;
    Fail(DzErrorCode::UnknownDownloadError);
}

/// An exception ends a routine together with all that await it, so the step runs as a routine of its own.
Routine DzManager::RunGuarded(Routine step)
{
    // A step that fails by setting `Break` still reaches its end, so this becomes true and the
    // step's own error code survives.
    bool isThrough = false;
    const RoutineRef running = Routines::Start(nullptr, Then(std::move(step), [&isThrough] { isThrough = true; }));
    // If this routine is itself stopped while waiting, the inner one must go too, since its
    // callback writes to `isThrough` in this frame. Being declared last, the guard acts before
    // that variable is gone.
    const Finally stop([running] { Routines::Stop(running); });
    co_await running;
    if (!isThrough) AbandonFlow();
}

void DzManager::Log(const std::string& filePath, std::string_view text)
{
    Utility::FileUtil::CreateParentDirectory(filePath);
    std::ofstream file(filePath, std::ios::app);
    // A file that couldn't be opened fails here as well, and `std::endl` flushes so that a failed
    // write shows at once.
    if (!(file << text << std::endl)) throw std::runtime_error("can't write " + filePath);
}

// Both ways end in `Break`, but only the silent one sets the last error. The text is taken by
// value because it is used after the wait.
Routine DzManager::FailLocalIndex(bool silent, std::string errorText)
{
    if (silent) {
        Fail(DzErrorCode::LocalFileIndexNotFound);
        co_return;
    }
    co_await DzUtil::QuitForRepair();
    GameLog::Error("{0}", errorText);
    currentRoutineState = UpdateRoutineState::Break;
}

void DzManager::SetDownloadSpeed(std::string_view resType, int speedType)
{
    GameLog::Debug("SetDownloadSpeed {0} speedType {1}", resType, speedType);
    speedConfig[std::string(resType)] = speedType;
    // The bridge gets no resource type, so the latest call decides for it, whereas `speedConfig`
    // keeps one speed for each type.
    if (!DownloadProxy::Instance().UseWebRequest) ZentroBridge::SetDownloadSpeedType(speedType);
}

int DzManager::GetDownloadSpeed(std::string_view resType) const
{
    const auto found = speedConfig.find(resType);
    return found == speedConfig.end() ? NormalSpeed : found->second;
}

void DzManager::RegisterUI(InitScene::InitUIView* view)
{
    initUI = view;
}

void DzManager::UnRegisterUI()
{
    initUI = nullptr;
}

// Does nothing while no launcher view is registered, so the flow may call it during play too.
void DzManager::ShowStage(InitScene::UpdaterStage stage) const
{
    if (initUI) initUI->updaterModel->ChangeStage(stage);
}

void DzManager::ShowStep(InitScene::UpdaterModel::UPDATE_STATE state) const
{
    if (!initUI) return;
    initUI->updaterModel->updateState = state;
    initUI->ShowDownLoadPanel(true);
    initUI->ChangeState();
}

int64_t DzManager::GetSizeProp(UpdatePropEnum prop, std::string_view resType) const
{
    // Stands in for speed and remaining time while the request is checking files; without a
    // request they are 0.
    constexpr int64_t WhileChecking = -2;
    const auto ofRequest = [&](int64_t DownloadProxyRequest::* figure) -> int64_t {
        if (!currentReq) return 0;
        return currentReq->IsAllCheckingFile() || currentReq->IsCheckingFile(true) ? WhileChecking : (*currentReq).*figure;
    };
    using enum UpdatePropEnum;
    switch (prop) {
        case ResPackDownloadTotalSize: return GetTotalSize(GetAllDownloadResPackFiles(resType, false, false));
        case ResPackMD5CheckTotalSize: return GetTotalSize(GetAllDownloadResPackFiles(resType, true, false));
        // Leaves out files that only wait for their check, whereas the check total above still
        // counts them.
        case ResPackRemainDownloadTotalSize: return GetTotalSize(GetAllDownloadResPackFiles(resType, true, true));
        case ResPackDeployTotalSize: return GetTotalSize(GetDeployResPackFiles(resType));
        case PatchDownloadTotalSize: return GetPatchDownloadSize(resType);
        case NextPatchDownloadTotalSize: return totalDownloadSize;
        case ResPackMD5CheckCurrentSize: return currentDownloadSize + md5Checker->ProcessedSize;
        case ResPackCurrentDeploySize: return deployThreadCurrentDeploySize;
        case ResPackCurrentDownloadSize:
        case PatchCurrentDownloadSize:
        // `currentDownloadSize` covers finished files only, so the running request's bytes are
        // added: 300 finished and 50 under way give 350.
        case NextPatchCurrentDownloadSize: return currentDownloadSize + (currentReq ? currentReq->GetDownloadSize() : 0);
        case ResPackCurrentDownloadSpeed:
        case PatchCurrentDownloadSpeed:
        case NextPatchCurrentDownloadSpeed: return ofRequest(&DownloadProxyRequest::downloadSpeed);
        case ResPackCurrentDownloadRemainTime:
        case PatchCurrentDownloadRemainTime: return ofRequest(&DownloadProxyRequest::remainTime);
        default: return 0;
    }
}

void DzManager::OnUpdateUI(InitScene::UpdaterModel& model) const
{
    using enum ResFlowState;
    const double deployed = Share(deployThreadCurrentDeploySize, deployThreadTotalDeploySize);
    switch (FlowState) {
        case Downloading:
            model.totalDownloadSize = totalDownloadSize;
            model.currentDownloadedSize = currentDownloadSize;
            if (!currentReq) break;
            // A negative speed shows as 0.
            model.downloadSpeed = std::max<int64_t>(0, currentReq->downloadSpeed / 1024);
            // The request's own total may exceed the planned one. With 100 planned, 30 finished
            // and a request of 80, the total becomes 110, so the bar can't run past its end.
            model.totalDownloadSize = std::max(totalDownloadSize, currentDownloadSize + currentReq->TotalFileSize);
            model.currentDownloadedSize += currentReq->GetDownloadSize();
            break;
        case Checking:
            model.decrompressPercent = Percent(Share(currentDownloadSize + md5Checker->ProcessedSize, totalDownloadSize));
            break;
        case Deploying:
        case ResPreDownloadUnzip: model.decrompressPercent = Percent(deployed); break;
        case ResPreDownloadDeploy:
            // Each pack fills an equal part of the bar. With a part of 0.25, index 2 and half of
            // that pack deployed, 0.25 * 2.5 = 0.625 shows as 62.
            model.decrompressPercent =
                preDownloadResPackCount < 1
                    ? 0
                    : Percent(preDownloadResPackPartProgress * (preDownloadResPackProcessIndex + deployed));
            break;
        case RepairCheck:
        case ProcessNextPatch:
        case ProcessOldPatch:
        case Defragment:
        case ResOp:
        case DzRepair: model.decrompressPercent = Percent(Share(currentDownloadSize, totalDownloadSize)); break;
        // These states have no figures here, so the model keeps its last ones.
        case None:
        case Applying:
        case ExtractBinaryPatch: break;
    }
}

}
