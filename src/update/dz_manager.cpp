#include "update/dz_manager.h"

#include "core/game_log.h"
#include "host/assets/packed_files.h"
#include "update/download/download_proxy.h"
#include "update/download/md5_checker_request.h"
#include "update/download/zentro_bridge.h"
#include "update/dz_util.h"
#include "update/init_ui_view.h"
#include "update/updater_model.h"

#include <algorithm>
#include <cmath>

namespace Draxen::Update
{

static double Share(int64_t done, int64_t total)
{
    return total < 1 ? 0 : std::clamp(static_cast<double>(done) / static_cast<double>(total), 0.0, 1.0);
}

static int Percent(double share)
{
    return static_cast<int>(std::floor(100 * std::clamp(share, 0.0, 1.0)));
}

DzManager::DzManager() : md5Checker(Make<Request::MD5CheckerRequest>()) {}

DzManager::~DzManager() = default;

void DzManager::OnCreateInstance()
{
    KwolFileUtil::SetSizePerPackage(SIZE_PER_DZ);
    KwolFileUtil::SetDebugMode(false);
    // TODO(update/repair): follow `KwolFileUtil::actionProgress` in `currentDownloadSize`
    KwolFileUtil::EnableActionProgressCallback(true);
    KwolFileUtil::SetActionProgressThreshold(0.005f);
}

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

void DzManager::OnUpdateUI(InitScene::UpdaterModel& model) const
{
    using enum ResFlowState;
    const double deployed = Share(deployThreadCurrentDeploySize, deployThreadTotalDeploySize);
    switch (FlowState) {
        case Downloading:
            if (currentReq) model.downloadSpeed = std::max<int64_t>(0, currentReq->downloadSpeed / 1024);
            model.totalDownloadSize = totalDownloadSize;
            model.currentDownloadedSize = currentDownloadSize + (currentReq ? currentReq->GetDownloadSize() : 0);
            break;
        case Checking:
            model.decrompressPercent = Percent(Share(currentDownloadSize + md5Checker->ProcessedSize, totalDownloadSize));
            break;
        case Deploying:
        case ResPreDownloadUnzip: model.decrompressPercent = Percent(deployed); break;
        case ResPreDownloadDeploy:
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
        case None:
        case Applying:
        case ExtractBinaryPatch: break;
    }
}

}
