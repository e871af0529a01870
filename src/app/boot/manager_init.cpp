/*
 * Brings the managers up and passes on to ResUpdate, both at the first start of the process and
 * after a restart. The first start also creates the managers, notes the settings that restarts
 * return to, reports installation and activation, and starts the asset uploads. A restart comes
 * from GameClean, which passes false, and only initialises the existing managers again.
 */
#include "app/boot/manager_init.h"

#include "app/app_facade.h"
#include "app/boot/game_clean.h"
#include "app/const/branches.h"
#include "app/game_manager.h"
#include "core/device/device_util.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "host/object/describe.h"
#include "host/scene/application.h"
#include "platform/hub_sdk_manager.h"
#include "resources/collect/asset_collector.h"
#include "resources/collect/asset_uploader.h"
#include "resources/collect/event_serializers.h"
#include "resources/collect/path_serializers.h"
#include "update/config/version_manager.h"
#include "update/dz_util.h"
#include "update/res_update.h"

namespace Draxen::GameState
{

using namespace DZ::AssetCollect;
using Utility::PrefsUtil;

void ManagerInit::OnEnter()
{
    AppFacade& facade = AppFacade::instance();
    const bool isFirstStart = Data.OrDefault<bool>();
    if (isFirstStart) {
        facade.SetupManager();
        // Needs the managers from SetupManager, since it notes their fields as well, and must run
        // before scripts can change them.
        GameClean::NoteSettings();
    }
    // Runs at every start, because GameClean destroys the managers but keeps their instances.
    facade.InitAllManager();

    if (isFirstStart) {
        HubSdkManager& sdk = *AppFacade::hubSdkManager;
        // A missing key counts as true, so a fresh installation enters this block.
        if (PrefsUtil::GetBool(Utility::PrefsKey::IS_INSTALL, true)) {  // the first run after installation
            sdk.SetInstallTime();
            sdk.GenInstall();
            ReportDeviceCompatiblilty();
            // Written after the reports: if the process ends before this line, the next start
            // reports the installation again.
            PrefsUtil::SetBool(Utility::PrefsKey::IS_INSTALL, false);
        }
        sdk.SetActivationTime();
        sdk.GenActivation();
        PrefsUtil::SetBool(Utility::PrefsKey::FIRST_OPEN_CLIENT, false);
        InitAssetUpload();
        InitAssetResLevelUpload();
        Update::DzUtil::ClearAndroidIl2cppLoadSession();
    }
    // Follows the uploads and reports, so those are under way before the resource update begins.
    Controller->ChangeState<ResUpdate>();
}

void ManagerInit::ReportDeviceCompatiblilty()
{
    const bool astc = Utility::DeviceUtil::SupportASTC(false);
    const bool linear = Utility::DeviceUtil::SupportLinearSpace();
    AppFacade::hubSdkManager->GenDeviceCompatiblity(astc, linear);
}

// Starts the uploader and then has the game manager try to send the collected file. The uploader
// takes over the serializer.
void ManagerInit::InitAssetUpload()
{
    if (!Manager::GameManager::CanUpload()) return;
    const std::string& branch = Update::VersionManager::Instance().AppBranchName;
    auto serializer = std::make_unique<Serialize::AssetPathFileSerializer>(HubSdkManager::GetUdid());
    AssetUploader::Instance().Start("qz31", branch, std::to_string(Application::platformNumber), std::move(serializer), 1);
    // The uploader has to be started first; without a game manager it is started but nothing is
    // sent from here.
    if (AppFacade::gameManager) AppFacade::gameManager->TryUploadAssetCollectFile();
}

void ManagerInit::InitAssetResLevelUpload()
{
    if (!Manager::GameManager::CanUpload()) return;
    const std::string& branch = Update::VersionManager::Instance().AppBranchName;
    // Level data is collected from the trunk branch only, unlike the paths above, which go up from
    // any branch that may upload.
    if (branch != Const::GameConst::BRANCH_TRUNK) return;
    auto serializer = std::make_unique<Serialize::AssetPathLevelSerializer>(HubSdkManager::GetUdid());
    AssetResLevelUploader::Instance().Start("qz31", branch, std::to_string(Application::platformNumber), std::move(serializer),
                                            1);
    if (AppFacade::gameManager) AppFacade::gameManager->TryUploadAssetResLevelCollectFile();
}

// Sets up the collector for missing assets. It identifies the platform by name, where the
// uploaders use the platform number as text.
void ManagerInit::InitAssetCollect()
{
    auto serializer = std::make_unique<Serialize::AssetFileSerializer>("missing_asset_collect_");
    AssetCollector::Instance().Start("qz31", Update::VersionManager::Instance().AppBranchName, Utility::PUtil::GetPlatformName(),
                                     std::move(serializer), 1);
}

void ManagerInit::Describe(TypeBuilder<ManagerInit>& t)
{
    t.Name("Draxen.GameState.ManagerInit").Base<State>();
}

static const Registered<ManagerInit> registered;

}
