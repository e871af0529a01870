/*
 * Runs the update as a chain of coroutines while `Update` looks on in every frame. Entering the
 * state starts an attempt, which shows the logo and then goes through the steps of
 * `UpdateRoutine`. A step returns nothing: it reports failure through `currentUpdateRoutineState`,
 * and its caller asks `GoesOn` before the next one. The pack manager has a state of its own, which
 * `PacksGoOn` takes over first. Success leads on to `GameSetup`, and a break to the download
 * button, which starts another attempt.
 */
#include "update/res_update.h"

#include "app/app_facade.h"
#include "app/boot/game_setup.h"
#include "app/boot/root.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/object/describe.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/sdk_login_manager.h"
#include "resources/resources_manager.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/init_scene_manager.h"
#include "update/launcher/message_box_proxy.h"
#include "update/launcher/package_download.h"
#include "weather/weather_context.h"

namespace Draxen::GameState
{

using namespace InitScene;
using namespace Update;
using SDK::HubSdk::SdkLoginManager;
using Utility::PUtil;

namespace
{

constexpr float LogoSeconds = 2;

}

void ResUpdate::OnEnter()
{
    isResUpdated = false;
    // Has to come before the start, since the attempt uses the view and the model that are fetched
    // here.
    BeforeResUpdate();
    attempt = Root::Instance().StartCoroutineJob(DoResUpdate());
}

void ResUpdate::OnExit()
{
    // Stopped before the model goes, which the steps still use. With the flag cleared, the stopped
    // attempt isn't taken for a failed one.
    Root::Instance().StopCoroutineJob(attempt);
    isInUpdateRoutine = false;
    updaterModel = nullptr;
}

void ResUpdate::BeforeResUpdate()
{
    Weather::WeatherContext::isGameMode = true;
    Weather::WeatherContext::isFreeWalk = false;
    Manager::ResourcesManager::InitResConfigLevel();
    InitSceneManager& launcher = InitSceneManager::Instance();
    launcher.ShowInitUI();
    initUI = launcher.InitUI;
    updaterModel = launcher.UpdateUIModel;
}

void ResUpdate::Update(float)
{
    // A finished attempt with the flag still set was ended by an exception, which skipped the line
    // that clears it. The order matters: the flag is only taken once the attempt has finished, and
    // so this runs once for each failure.
    if (attempt.finished() && std::exchange(isInUpdateRoutine, false)) {
        DzManager::Instance().AbandonFlow();
        Break();
        OfferDownload();
    }
    if (DzManager::HasInstance()) DzManager::Instance().OnUpdateUI(*updaterModel);
    if (PackageDownload::HasInstance()) PackageDownload::Instance().OnUpdate();
}

void ResUpdate::OnRepairBtnClick()
{
    MessageBoxProxy::Instance().ShowRepairMessageBox();
}

void ResUpdate::OnDownloadBtnClick()
{
    // Clicks during an attempt are ignored, so two never run side by side.
    if (!attempt.finished()) return;
    if (initUI) initUI->window.SetActive(InitUIView::DownloadButton, false);
    // Begins after the logo, which is shown only on entering the state.
    attempt = Root::Instance().StartCoroutineJob(StartUpdateRoutine());
}

Routine ResUpdate::DoResUpdate()
{
    initUI->ShowKerrowLogo(true);
    co_await NextFrame{};
    co_await WaitRealSeconds{LogoSeconds};
    initUI->ShowKerrowLogo(false);
    // Allowed for now; `OfferFastLogin` takes it back when the configuration doesn't support it.
    SdkLoginManager::Instance().EnablePreLogin = true;
    co_await StartUpdateRoutine();
}

Routine ResUpdate::StartUpdateRoutine()
{
    DzManager& packs = DzManager::Instance();
    // Comes before any step that deletes or replaces local files, such as the repairs.
    packs.UnloadAllDzs();
    // Covers `UpdateRoutine` alone, so an exception in `AfterResUpdate` doesn't bring the download
    // button back.
    isInUpdateRoutine = true;
    co_await UpdateRoutine();
    isInUpdateRoutine = false;
    if (GameLog::DebugEnabled()) VersionManager::Instance().DumpVersionInfo("Update Complete");

    // A game that is shutting down neither goes on nor offers another attempt.
    if (PUtil::isGameShutdown)
        GameLog::Error("StartUpdateRoutine currentUpdateRoutineState break");
    else if (GoesOn())
        co_await AfterResUpdate();
    else
        OfferDownload();
}

void ResUpdate::OfferDownload()
{
    updaterModel->ClearMessage();
    DzManager::Instance().ShowStep(UpdaterModel::UPDATE_STATE::WAIT_DOWNLOAD);
    updaterModel->ChangeStage(UpdaterStage::WaitDownload);
}

Routine ResUpdate::AfterResUpdate()
{
    // Comes before the change of state, because the game may be shutting down afterwards.
    if (DzManager::Instance().IsAndroidBinaryUpdated) {
        co_await DzUtil::CheckAndroidBinaryUpdate();
        if (PUtil::isGameShutdown) co_return;
    }
    co_await NextFrame{};
    Controller->ChangeStateAsync<GameSetup>(Value::Of(isResUpdated));
}

Routine ResUpdate::UpdateRoutine()
{
    // From here on a bare return is no failure: as long as the state is `Continue`,
    // `StartUpdateRoutine` goes on into the game.
    BeginAttempt();
    co_await UpdatePreCheck();
    if (GoesOn()) co_await ProcessResPackUninstall();
    if (GoesOn()) co_await LoadConfig();
    if (GoesOn()) co_await GetRemoteVersion();
    if (!GoesOn()) co_return;

    Report(UpdateStep::GET_REMOTE_VERSION);
    // An application that is too old gets no further than this, before any index or pack is
    // touched.
    if (!VersionManager::Instance().IsMinVersionValid()) {
        co_await OfferNewPackage();
        co_return;
    }
    Report(UpdateStep::CHECK_PACKAGE_UPDATE);
    OfferFastLogin();

    co_await PrepareFileIndexes();
    if (GoesOn()) co_await DoDzRepair();
    if (GoesOn()) co_await DoResPackInstallForMicro();
    // With updates switched off the attempt ends here and still counts as successful, so the game
    // starts with the resources it has.
    if (!GoesOn() || !UpdateConfig::Instance().EnableUpdate) co_return;

    updaterModel->ChangeStage(UpdaterStage::ResUpdating);
    co_await DoResPatchUpdate();
    if (!GoesOn()) co_return;
    co_await DoResOp();
    co_await ConfirmMissingPacks();
    if (!GoesOn()) co_return;
    co_await InstallMarkedPacks();

    VersionManager::Instance().SaveVersion();
    initUI->ShowDownLoadPanel(false);
    initUI->ShowMiddleText(false);
    updaterModel->ChangeStage(UpdaterStage::Finished);
    Report(UpdateStatus::Success);
}

void ResUpdate::BeginAttempt()
{
    DzManager& packs = DzManager::Instance();
    packs.RegisterUI(initUI.Get());
    // The view gets its handlers anew in each attempt.
    initUI->window.OnClick(InitUIView::RepairButton, Call(this, &ResUpdate::OnRepairBtnClick));
    initUI->window.OnClick(InitUIView::DownloadButton, Call(this, &ResUpdate::OnDownloadBtnClick));
    UpdateConfig::Instance().LoadReleaseTestSetting();
    updaterModel->ChangeStage(UpdaterStage::UpdaterInitializing);
    // Both states have to be reset. A break left over from the last attempt would end this one at
    // its first check.
    currentUpdateRoutineState = packs.currentRoutineState = UpdateRoutineState::Continue;
    packs.ClearLastError();
}

Routine ResUpdate::LoadConfig()
{
    co_await UpdateConfig::Instance().Initialize(false);
    // Shutting down during the wait is treated like a failure, so no further step begins.
    if (PUtil::isGameShutdown) Break();
    if (PacksGoOn()) AppFacade::hubSdkManager->GenLog(KrHubSdk::ConstProp::LogType::UpdateConfig);
}

Routine ResUpdate::GetRemoteVersion()
{
    VersionManager& versions = VersionManager::Instance();
    co_await versions.GetRemoteVersion();
    // Either sign is enough: no version has arrived, or the manager has noted an error.
    if (!versions.GetRemoteVersionItem() || versions.LastErrorCode == VersionManager::ErrorCode::GetRemoteVersion) {
        versions.ClearErrorCode();
        co_await RebootAfterLostConnection("failed to get remote version");
        co_return;
    }
    // The patch list comes first; the pack list is only asked for when that went well.
    co_await DzManager::Instance().TryRefreshPatchListAsync(false, false, true);
    if (PacksGoOn()) co_await DzManager::Instance().TryRefreshResPackListAsync(false);
    // `UpdateRoutine` goes on to ask only `GoesOn`, which wouldn't notice a failed pack list by
    // itself.
    TakeOverBreak();
}

/// Nothing else leads on, so the question comes again when the player returns without the package.
Routine ResUpdate::OfferNewPackage()
{
    updaterModel->PushMessage(UpdaterMessage::NewPkgVersion);
    updaterModel->ChangeStage(UpdaterStage::AbortByPackageUpdate);
    while (!PUtil::isGameShutdown) co_await UpdateConfig::Instance().GetPackageDownloadUrl(VersionManager::GetChannel(), false);
}

void ResUpdate::OfferFastLogin()
{
    const UpdateConfig& config = UpdateConfig::Instance();
    // Both the general setting and the one for the channel are needed.
    if (config.EnableFastHubsdkLogin() && config.IsChannelEnableFastHubsdkLogin())
        initUI->ShowHubsdkArea(true);
    else
        SdkLoginManager::Instance().EnablePreLogin = false;
    GameLog::Debug("ProcessPreDownloadResPack finish {0}", NameOf(DzManager::Instance().currentRoutineState));
}

Routine ResUpdate::PrepareFileIndexes()
{
    DzManager& packs = DzManager::Instance();
    // Each step below runs only if none before it has failed, here or in the pack manager.
    if (DzUtil::IsStreamingAssetsV1) co_await packs.TryReGenerateResPackFileIndex();
    if (PacksGoOn()) co_await packs.InitBinaryFileIndex();
    if (PacksGoOn()) co_await packs.TryUpgradeAndroidBinaryFormat();
    if (PacksGoOn()) Report(UpdateStep::INIT_ANDROID_BINARY);
}

/// With a combined confirmation the player agrees here to the packs that the scripts are going to fetch.
Routine ResUpdate::ConfirmMissingPacks()
{
    DzManager& packs = DzManager::Instance();
    // Whoever has already confirmed the patch isn't asked a second time.
    if (!UpdateConfig::Instance().CombineUpateConfirm() || packs.HasConfirmResPatch) co_return;
    const int64_t baseSize = packs.GetMissingPackSize(ResType::BASE_1), ext0Size = packs.GetMissingPackSize(ResType::EXT_0);
    GameLog::Debug("after DoResPatchUpdate base_1 Size:{0}", PUtil::FormatByteSize(baseSize));
    GameLog::Debug("after DoResPatchUpdate ext0Size:{0}", PUtil::FormatByteSize(ext0Size));
    // One missing pack is enough for the question: with 0 and 5 MB it asks for 5 MB.
    if (baseSize <= 0 && ext0Size <= 0) co_return;

    co_await DzUtil::RequestConfirmDownload(baseSize + ext0Size, packs.GetPatchReward(),
                                            DzUtil::FormatCombineUpdateSize(baseSize, 0, ext0Size, 0));
    // If the flow is broken after the question, the game quits instead of showing the download
    // button.
    if (!PacksGoOn()) PUtil::QuitGame();
}

void ResUpdate::TakeOverBreak()
{
    // Works in one direction only: a manager without an error doesn't undo a break of this state.
    if (DzManager::Instance().IsBroken()) Break();
}

bool ResUpdate::PacksGoOn()
{
    // This question can change the state, so its place in a condition matters.
    TakeOverBreak();
    return GoesOn();
}

void ResUpdate::Report(int status)
{
    AppFacade::hubSdkManager->UpdateClientLog(status, 0);
}

// The text is taken by value, as a coroutine may go on after what a reference names is gone.
Routine ResUpdate::RebootAfterLostConnection(std::string errorText)
{
    Report(UpdateStatus::Fail);
    GameLog::Error("InitSceneEntry.UpdateRoutine Error, {0}", errorText);
    co_await MessageBoxProxy::Instance().AskToGoOn(Language::NETWORK_EXCEPTION_TITLE, Language::UPDATE_LOST_CONNECTION,
                                                   Language::BTN_OK);
    PUtil::RebootGame(1000);
    // The restart is delayed, and until then the callers must not go on to their next steps.
    Break();
}

void ResUpdate::Describe(TypeBuilder<ResUpdate>& t)
{
    t.Name("Draxen.GameState.ResUpdate").Base<State>();
}

static const Registered<ResUpdate> registered;

}
