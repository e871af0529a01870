#include "update/res_update.h"

#include "app/game_setup.h"
#include "app/root.h"
#include "core/putil.h"
#include "host/object/describe.h"
#include "platform/kit/sdk_login_manager.h"
#include "resources/resources_manager.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/init_scene_manager.h"

namespace Draxen::GameState
{

using InitScene::InitSceneManager;
using InitScene::UpdaterStage;

void ResUpdate::OnEnter()
{
    isResUpdated = false;
    Manager::ResourcesManager::InitResConfigLevel();
    InitSceneManager::Instance().ShowInitUI();
    update = Root::Instance().StartCoroutineJob(DoResUpdate());
}

void ResUpdate::OnExit()
{
    Root::Instance().StopCoroutineJob(update);
}

Routine ResUpdate::DoResUpdate()
{
    InitSceneManager::Instance().InitUI->ShowKerrowLogo(true);
    co_await NextFrame{};
    co_await WaitRealSeconds{2};
    InitSceneManager::Instance().InitUI->ShowKerrowLogo(false);
    SDK::HubSdk::SdkLoginManager::Instance().EnablePreLogin = true;

    co_await UpdateRoutine();
    if (!Utility::PUtil::isGameShutdown) co_await AfterResUpdate();
}

/// No server offers updates yet: what came with the application is what is installed.
Routine ResUpdate::UpdateRoutine()
{
    const InitSceneManager& launcher = InitSceneManager::Instance();
    Update::DzManager::Instance().RegisterUI(launcher.InitUI.Get());
    launcher.UpdateUIModel->ChangeStage(UpdaterStage::UpdaterInitializing);
    launcher.InitUI->ChangeState();
    co_await NextFrame{};

    Update::VersionManager& versions = Update::VersionManager::Instance();
    versions.LocalVersion = versions.AppVersion;
    versions.LocalBranchName = versions.AppBranchName;

    launcher.InitUI->ShowDownLoadPanel(false);
    launcher.InitUI->ShowMiddleText(false);
    launcher.UpdateUIModel->ChangeStage(UpdaterStage::Finished);
}

Routine ResUpdate::AfterResUpdate()
{
    co_await NextFrame{};
    Controller->ChangeStateAsync<GameSetup>(Value::Of(isResUpdated));
}

void ResUpdate::Describe(TypeBuilder<ResUpdate>& t)
{
    t.Name("Draxen.GameState.ResUpdate").Base<State>();
}

static const Registered<ResUpdate> registered;

}
