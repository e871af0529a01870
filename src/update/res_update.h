#pragma once

#include "app/boot/state_machine.h"
#include "host/scene/routine.h"
#include "platform/kit/const_prop.h"
#include "update/dz_manager.h"

namespace Draxen::GameState
{

/// Brings the resources up to date behind the launcher. A step that fails sets `currentUpdateRoutineState` to `Break`.
class ResUpdate : public Common::StateMachine::State
{
public:
    using UpdateRoutineState = InitScene::UpdateRoutineState;

    UpdateRoutineState currentUpdateRoutineState = UpdateRoutineState::Continue;

    void Update(float delta) override;
    void OnRepairBtnClick();
    void OnDownloadBtnClick();  // begins another attempt

    // The update calls neither of these. The first installs what scripts have marked, or else the pack of the locale, if it has
    // one.
    Routine DoLanguageResPackInstall();
    static void CheckNeedUninstallBuiltInLanguageResPack(Update::DzManager::ResTypes& uninstallResTypes);

    static void Describe(TypeBuilder<ResUpdate>& t);

protected:
    void OnEnter() override;
    void OnExit() override;

private:
    using UpdateStep = KrHubSdk::ConstProp::UpdateStep;
    using UpdateStatus = KrHubSdk::ConstProp::UpdateStatus;
    static void Report(int status);  // for analytics

    bool GoesOn() const { return currentUpdateRoutineState == UpdateRoutineState::Continue; }
    void TakeOverBreak();  // of the pack manager
    bool PacksGoOn();      // the same, as a question
    void Break() { currentUpdateRoutineState = UpdateRoutineState::Break; }
    Routine RebootAfterLostConnection(std::string errorText);

    // ---- the attempt (res_update.cpp)
    void BeforeResUpdate();
    Routine DoResUpdate();
    Routine StartUpdateRoutine();
    void OfferDownload();
    Routine AfterResUpdate();

    Routine UpdateRoutine();
    void BeginAttempt();
    Routine LoadConfig();
    Routine GetRemoteVersion();
    Routine OfferNewPackage();
    void OfferFastLogin();
    Routine PrepareFileIndexes();
    Routine ConfirmMissingPacks();

    // ---- the patch and the packs (res_update_packs.cpp)
    Routine DoResPatchUpdate();
    Routine RemoveUnusedFiles();
    Routine TakeLocalPatches();
    Routine DownloadPatch();

    Routine ProcessResPackUninstall();
    Routine DoResPackInstallForMicro();
    Routine InstallMarkedPacks();
    Routine DoDzRepair();
    Routine DoResOp();
    void TakeOverFromPacks();  // also what the next update has to do

    // ---- the first start and the repairs (res_update_client.cpp)
    Routine UpdatePreCheck();
    Routine CheckNetworkReachability();
    Routine ProcessInitClient();
    Routine ResetSandbox(bool fullClear);
    Routine CopyFilesFromAppToSandbox();
    Routine CopyOldLayoutFiles();
    Routine CopyManagedData();
    Routine BeginRepair(bool overInstall);
    Routine ProcessRepairClientFast(bool overInstall);
    Routine ProcessRepairClientFull(bool overInstall);
    bool RecordApplication();
    void FailToWrite();

    Ref<InitScene::InitUIView> initUI;
    Held<InitScene::UpdaterUIModel> updaterModel;
    bool isResUpdated = false;
    bool forceResUpdate = false, forceRemoveUnusedFiles = false;  // once set, for the rest of the process

    RoutineRef attempt;
    bool isInUpdateRoutine = false;  // still set after the attempt's end when an exception has ended it
};

}
