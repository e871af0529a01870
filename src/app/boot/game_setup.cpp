/*
 * Runs the setup as one routine on Root, from mounting the packs to entering GamePlay. The order
 * carries the dependencies: packs come first, then crash reporting, then the scripts, and after
 * them the resource managers, audio and settings. Awaited steps hold up the change to GamePlay,
 * while the sound housekeeping at the end runs beside it. When the scripts fail to start, the
 * routine ends after the repair prompt and never reaches GamePlay. Leaving the state stops the
 * routine.
 */
#include "app/boot/game_setup.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/boot/game_play.h"
#include "app/boot/root.h"
#include "app/common_interface.h"
#include "app/const/assets.h"
#include "app/const/files.h"
#include "app/const/services.h"
#include "app/coroutine_manager.h"
#include "audio/runtime_manager.h"
#include "character/animation/cloth_physic_util.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "effects/gpu_particles/universal_particle_system_manager.h"
#include "entities/managers/entity_lod_manager.h"
#include "host/device/log.h"
#include "host/net/http_fetch.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "platform/account/server_list_updater.h"
#include "platform/kit/sdk_login_manager.h"
#include "platform/reporting/crash_warden.h"
#include "render/utility/shader_variants_collection_asset.h"
#include "resources/requests/build_in_file_loader.h"
#include "resources/resources_manager.h"
#include "script/logic/core_manager.h"
#include "script/lua_exception.h"
#include "script/lua_utils.h"
#include "tools/log/client_log.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/inject_fix_manager.h"
#include "update/launcher/init_scene_manager.h"
#include "update/version_interface.h"
#include "world/boids/boids_manager.h"

namespace Draxen::GameState
{

using namespace Update;
using DZ::Utils::GameLog;
using SDK::HubSdk::SdkLoginManager;
namespace GameConst = Const::GameConst;

void GameSetup::OnEnter()
{
    // The handle is kept so that OnExit can stop the routine. The state's data says whether
    // resources were updated before this setup.
    setup = Root::Instance().StartCoroutineJob(DoGameSetup(Data.OrDefault<bool>()));
}

void GameSetup::OnExit()
{
    Root::Instance().StopCoroutineJob(setup);  // a restart may come in its middle
}

Routine GameSetup::DoGameSetup(bool isResUpdated)
{
    InjectFixManager::LoadBytesPatch();
    SdkLoginManager::Instance().EnablePreLogin = false;
    // The launcher's UI may be gone by now, hence the test.
    if (const auto launcher = InitScene::InitSceneManager::Instance().InitUI) launcher->ShowHubsdkArea(false);
    co_await NextFrame{};
    co_await NextFrame{};

    DzManager& packs = DzManager::Instance();
    packs.UnRegisterUI();
    packs.InitDZ(true);
    if (packs.UpdateDzError) co_await DzUtil::ShowForceRepair();
    // Comes before the scripts start, so that a crash during their start is already reported with
    // version and branch.
    co_await InitCrashWarden();

    // The failure is carried out of the handler in a flag because C++ does not allow co_await
    // inside a catch block.
    bool hasStarted = true;
    try {
        AppFacade::coreManager->InitStart();
        // Reached only when InitStart has not thrown, so scripts that failed halfway are not
        // marked as initialised.
        LuaUtils::SignLuaScriptAsInited();
    } catch (const LuaException& error) {
        if (GameLog::ErrorEnabled()) GameLog::LogException(error);
        hasStarted = false;
    }
    if (!hasStarted) {
        co_await DzUtil::ShowForceRepair();
        co_return;
    }

    // Stands after the check above: when the scripts fail to start, the hotfix is not cleared.
    if (isResUpdated) packs.ClearHotfix();
    if (UpdateConfig::Instance().EnableShaderBatchSetup()) SetupShaderBatch();

    Manager::ResourcesManager& resources = *AppFacade::resManager;
    resources.InitResourcesManager();
    resources.InitAssetManager();
    resources.InitShaderMap();
    Game::ClothPhysicUtil::OverrideClothSetting();
    resources.InitShaderBlobPath();

    Game::ClientLog::Instance().SwitchLogTrace(VersionInterface::GetBranchName());
    Audio::RuntimeManager::SetEnableInitAsset(true);
    Audio::RuntimeManager::InitFmodEnv();
    AppFacade::instance().CallLuaFunc("dz.global.initLocalSettings");
    UniversalParticleSystemManager::TryInit();

    // Awaited, so a slow server delays the start of the game, though by no more than the request's
    // timeout.
    co_await RefreshVulkanWhiteList();
    co_await Manager::ServerListUpdater::instance().LoadAndroidChannelOverrideConfig();
    AppFacade::entityLodMgr->LoadLodSettings();
    Boids::BoidsManager::instance().RefreshBoidsSystemEnable();

    Audio::RuntimeManager::InitRemoteSoundCfg();
    // Started without co_await: the change to GamePlay does not wait for either routine. They
    // belong to the coroutine manager, not to this state, so OnExit does not stop them through its
    // handle.
    AppFacade::coroutineManager->StartRoutine(Audio::RuntimeManager::ClearOldRemoteSoundRes(false));
    AppFacade::coroutineManager->StartRoutine(Audio::RuntimeManager::checkUpdateLocalResMd5(true));

    Controller->ChangeStateAsync<GamePlay>();
}

// Builds the version under which crashes are reported. With a local branch name, the engine
// version read from the package and the branch are put before the client version; without one, the
// client version stands alone, or an empty text if that is missing too.
Routine GameSetup::InitCrashWarden()
{
    const VersionManager& versions = VersionManager::Instance();
    std::string clientVer = versions.LocalVersion ? versions.LocalVersion->ToString() : "";
    const std::string branchName = versions.LocalBranchName.value_or("");
    if (versions.LocalBranchName) {
        const std::string path = DZ::Utils::Utils::streamingAssetsUrl() + "/engine_version.txt";
        const auto loader = Make<Load::BuildInFileLoader>(path);
        // The request manager may put the start off to a later frame, so the text is read only
        // after the wait.
        co_await AppFacade::asyncManager->StartRequest(loader);
        std::string engine = loader->text();
        if (loader->state() != Load::BuildInFileLoader::RequestState::Success) {
            Log::Write(LogType::Error, "InitSceneEntry.InitCrashWarden Error, load file error " + path);
            // A missing engine version does not stop the setup; the reported version then begins
            // with 0.
            engine = "0";
        }
        // Engine 12, branch trunk and client version 1.2.3 give 12_trunk.1.2.3.
        clientVer = Format("{0}_{1}.{2}", engine, branchName, clientVer);
    }
    // Without a version of the base resources, one made from 0, 0 and 1 is reported, so the value
    // is never absent.
    const Version resVersion = versions.GetResVersion("base").value_or(*Version::Create(0, 0, 1));
    KrHubSdk::CrashWarden::SetVersion(clientVer, resVersion.ToString());
    KrHubSdk::CrashWarden::SetBranch(branchName);
}

/// The engine asks the list whether the device may use Vulkan. Without a new one the old one stays.
Routine GameSetup::RefreshVulkanWhiteList()
{
    if (GameConst::VULKAN_WHITELIST_URL.empty()) co_return;
    // The changing query makes requests at different moments of a run differ, so a cache keyed by
    // address does not answer with an older list.
    const std::string url =
        Format("{0}?timestamp={1}", std::string_view(GameConst::VULKAN_WHITELIST_URL), Time::realtimeSinceStartup());
    const auto fetch = Make<HttpFetch>(url);
    // Five seconds at most, since the whole setup waits for this request.
    fetch->request.timeoutMs = 5000;
    fetch->Send();
    co_await fetch;
    // Returning before the write is what keeps the old file in place.
    if (!fetch->error.empty()) {
        GameLog::Error("RefreshVulkanWhiteList error, {0} {1}", url, fetch->error);
        co_return;
    }
    Utility::FileUtil::WriteText(Utility::PUtil::persistentDataPath() + "/" + GameConst::VULKAN_WHITELIST_PATH, fetch->data);
}

void GameSetup::SetupShaderBatch()
{
    CommonInterface::SetForceSRPBatcher(false);
    CommonInterface::EnableShaderBatch(true);
    CommonInterface::EnableAutoInstancing(true);
    CommonInterface::EnableShadowAutoInstancing(true);
}

// Compiles the shaders ahead of use and shows the progress in the launcher's UI if that is still
// there. Without a view the model is null too, and the warm-up runs with no display.
Routine GameSetup::WarmupAllShaders()
{
    GameLog::Debug("WarmupAllShaders start at {0}", Time::realtimeSinceStartup());
    InitScene::InitSceneManager& launcher = InitScene::InitSceneManager::Instance();
    const Ref<InitScene::InitUIView> view = launcher.IsInitUIValid() ? launcher.InitUI : nullptr;
    const Held<InitScene::UpdaterModel> model = view ? launcher.UpdateUIModel : nullptr;
    if (view) {
        model->ChangeStage(InitScene::UpdaterStage::WarmupShaders);
        model->updateState = InitScene::UpdaterModel::UPDATE_STATE::WARMUP_SHADERS;
        view->ShowDownLoadPanel(true);
        view->ChangeState();
        // Gives the panel a frame to appear before the warm-up begins.
        co_await NextFrame{};
    }

    // The callback holds its own reference to the model, so the model outlives the launcher's use
    // of it. Progress arrives as a fraction and the cast cuts it off: 0.5 becomes 50 and 0.999
    // becomes 99.
    co_await Utility::ShaderVariantsCollectionAsset::WarmUp(GameConst::SHADER_COLLECTION_PATH, [model](bool, float progress) {
        if (model) model->decrompressPercent = static_cast<int>(progress * 100);
    });

    // The view is tested again because it is a plain reference and its object may have ended
    // during the warm-up.
    if (view && model) {
        view->ShowDownLoadPanel(false);
        view->ShowMiddleText(false);
        model->ChangeStage(InitScene::UpdaterStage::EnterGame);
        co_await NextFrame{};
    }
    GameLog::Debug("WarmupAllShaders end at {0}", Time::realtimeSinceStartup());
}

void GameSetup::Describe(TypeBuilder<GameSetup>& t)
{
    t.Name("Draxen.GameState.GameSetup").Base<State>();
}

static const Registered<GameSetup> registered;

}
