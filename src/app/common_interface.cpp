/*
 * Publishes a flat list of small functions to the scripts, all under the one type name that
 * `Describe` registers, with five helpers that add them by subject. Typically a function only
 * converts its arguments and passes the call to a manager. Managers held by `AppFacade` are
 * checked for null, and several singletons are asked whether they exist, so such a call does
 * nothing or returns a default while its manager is absent. Scripts find the functions by the
 * registered text, so renaming one here means changing the scripts too.
 */
#include "app/common_interface.h"

#include "app/app_facade.h"
#include "app/boot/game_clean.h"
#include "app/boot/root.h"
#include "app/game_manager.h"
#include "audio/music/musician_config.h"
#include "character/pose/custom_pose_config.h"
#include "character/pose/custom_pose_constraint_fixer.h"
#include "core/device/disk_utils.h"
#include "core/device/init_args_util.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/string_util.h"
#include "effects/manager/scene_effect_manager.h"
#include "entities/managers/entity_lod_manager.h"
#include "host/device/screen_info.h"
#include "host/device/system_info.h"
#include "host/object/describe.h"
#include "host/object/no_case.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"
#include "host/render/quality_settings.h"
#include "platform/account/server_list_updater.h"
#include "platform/device/cloud_game_helper.h"
#include "platform/hub_sdk_manager.h"
#include "platform/review/env_manager.h"
#include "render/pipeline/static_render_manager.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/caches/effect_cache.h"
#include "resources/collect/asset_uploader.h"
#include "resources/resources_manager.h"
#include "script/lua_utils.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "update/config/update_config.h"
#include "update/dz_manager.h"
#include "update/launcher/init_ui_view.h"

namespace Draxen
{

using DZ::AssetCollect::AssetResLevelUploader;
using DZ::AssetCollect::AssetUploader;
using Manager::CloudGameHelper;
using Manager::ResourcesManager;
using Manager::SceneEffectManager;
using Update::DzManager;
using Update::UpdateConfig;
using Utility::InitArgsUtil;

namespace
{

// `EnableVulkan` writes this argument as "0" or "1", and `GetVulkanState` reads it. Only "1" rules
// Vulkan out.
constexpr char FORCE_GLES[] = "force-gles";

// Gives null without a resource manager. The default arguments serve callers in C++ only, because
// a function pointer doesn't carry them. That is why `LoadAsset` is registered through a lambda
// with three parameters, while `LoadAssetEx` registers this function itself and takes all five.
Ref<Object> LoadAsset(std::string_view bundleName, const Type& type, std::string_view assetName, int sessionKey = -1,
                      bool forceUnloadAssetBundle = false)
{
    const auto& res = AppFacade::resManager;
    return res ? res->LoadAsset(bundleName, type, assetName, sessionKey, forceUnloadAssetBundle) : nullptr;
}

int64_t LoadAssetAsync(std::string_view bundleName, std::string_view assetName, const Type& type,
                       ResourcesManager::LoadAssetCallback luaCallBack, int sessionKey, bool forceUnloadAssetBundle)
{
    // Stays 0 when there is no resource manager, and the callback is then dropped without being
    // called. A script that waits for the callback should therefore check the result first.
    // Otherwise the number is what `CancelAssetAsyncTask` takes.
    int64_t taskId = 0;
    if (const auto& res = AppFacade::resManager)
        res->LoadAssetAsync(bundleName, assetName, type, taskId, std::move(luaCallBack), sessionKey, forceUnloadAssetBundle);
    return taskId;
}

/// The name is in lower case, and may be a part of the font's.
bool IsOSFontExists(std::string_view fontName)
{
    // Built on the first call and kept, so a font installed later isn't noticed before the next
    // start. Lowering the names once here spares each call the work.
    static const std::vector<std::string> osFontNames = [] {
        std::vector<std::string> names = SystemInfo::current().fonts;
        for (std::string& name : names) name = NoCase::Lower(name);
        return names;
    }();
    // Finds a part anywhere in a name: "sans" matches "noto sans cjk". Only the device's names are
    // lowered, so a capital letter in the argument prevents a match. An empty argument matches as
    // soon as the device lists one font.
    return std::any_of(osFontNames.begin(), osFontNames.end(),
                       [&](const auto& name) { return name.find(fontName) != name.npos; });
}

/// Calls a method of a singleton that is there already.
template <class T, class C, class... P, class... A>
void IfPresent(void (C::*method)(P...), const A&... args)
{
    // `C` is deduced apart from `T`, so a method inherited from a base class fits too. `P` and `A`
    // are also separate, so the arguments need only convert to the parameter types, not equal
    // them. Without an instance the call is lost and isn't repeated once the instance exists.
    if (T::HasInstance()) (T::Instance().*method)(args...);
}

void DescribeResources(TypeBuilder<CommonInterface>& t)
{
    t.Method("LoadAssetAsync", &LoadAssetAsync);
    t.Method("LoadAsset", [](std::string_view bundleName, const Type& type, std::string_view assetName) {
        return LoadAsset(bundleName, type, assetName);
    });
    t.Method("LoadAssetEx", &LoadAsset);
    t.Method("LoadEffectMaterialAsset", &CommonInterface::LoadEffectMaterialAsset);
    t.Method("UnloadAsset", [](Ref<Object> asset, int sessionKey) {
        // The manager is looked up at each call and not when the method is registered, so
        // registration may run before the manager exists, and a replaced manager is picked up.
        if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(asset, sessionKey);
    });
    t.Method("CancelAssetAsyncTask", [](int64_t taskId) {
        if (AppFacade::resManager) AppFacade::resManager->CancelAssetAsyncTask(taskId);
    });
    t.Method("GetResConfigLevel", [] { return static_cast<int>(ResourcesManager::resConfigLevel); });
    t.Method("IsAssetsExtraFileExists", [](std::string_view relPath) {
        // Only filled because the lookup demands it. The answer lies in the load method, where
        // `None` means that the file wasn't found.
        std::string loadPath;
        return ResourcesManager::GetAssetsExtraFilePath(relPath, loadPath) != ResourcesManager::LoadMethod::None;
    });
    t.Method("DisableCacheSystem", [](bool disable) {});
    t.Method("DumpAssetCache", [](bool enableDiff) {});
    t.Method("SyncEffectCostCount", [](int cost) {
        if (AppFacade::resManager) AppFacade::resManager->effectCostCount = cost;
    });
    // A result of 0 can mean an empty cache or no cache at all; scripts can't tell the two apart.
    // The same goes for the maximum below.
    t.Method("GetEffectCacheCount", [] { return Load::EffectCache::HasInstance() ? Load::EffectCache::Instance().Count() : 0; });
    t.Method("GetEffectCacheMaxCount",
             [] { return Load::EffectCache::HasInstance() ? Load::EffectCache::Instance().MaxCount() : 0; });
    t.Method("EnableSyncOverAsync", [](bool enable) { Load::AssetBundles::AssetBundleManager::EnableSyncOverAsync = enable; });
    t.Method("CheckLODActive", [](int lodType, std::string_view assetName) {
        const auto& lods = AppFacade::entityLodMgr;
        // False without a manager or a name. The cast doesn't check the number, so scripts must
        // pass a value of `LODType`.
        return lods && !assetName.empty() && lods->CheckLODActive(static_cast<LODType>(lodType), assetName);
    });

    // The upload switches aren't remembered here. Enabling an uploader before it has been made has
    // no effect on it later, so scripts must call this after the uploaders exist.
    t.Method("EnableAssetUpload", [](bool enable) { IfPresent<AssetUploader>(&AssetUploader::SetEnable, enable); });
    t.Method("EnableAssetResLevelUpload",
             [](bool enable) { IfPresent<AssetResLevelUploader>(&AssetResLevelUploader::SetEnable, enable); });
    t.Method("ClearAssetUpload", [] { IfPresent<AssetUploader>(&AssetUploader::Clear); });
    t.Method("ClearAssetResLevelUpload", [] { IfPresent<AssetResLevelUploader>(&AssetResLevelUploader::Clear); });
    t.Method("FlushAssetUpload",
             [](std::string_view server, int level) { IfPresent<AssetUploader>(&AssetUploader::Flush, server, level); });
    t.Method("FlushAssetResLevelUpload", [](std::string_view server, int level) {
        IfPresent<AssetResLevelUploader>(&AssetResLevelUploader::Flush, server, level);
    });
    t.Method("LoginCheckAssetCache", [] {});
}

void DescribeScenes(TypeBuilder<CommonInterface>& t)
{
    // Sets the current scene's id only. Announcing the next scene is a separate call,
    // `OnSceneWillChange`, which passes its id to the effect manager and doesn't write this field
    // here, so scripts have to make both calls.
    t.Method("SyncSceneId", [](int sceneId) { Manager::GameManager::currentSceneId = sceneId; });
    t.Method("OnSceneWillChange", [](int nextSceneId) { SceneEffectManager::Instance().OnSceneWillChange(nextSceneId); });
    t.Method("PlaySceneEffect",
             [](const Manager::SceneEffectItemData* data) { return SceneEffectManager::Instance().PlayEffect(data); });
    t.Method("StopSceneEffect", [](int effectID) { return SceneEffectManager::Instance().StopEffect(effectID); });
    t.Method("GetSceneEffectTran", [](int effectID) { return SceneEffectManager::Instance().GetEffectTran(effectID); });
}

void DescribePlatform(TypeBuilder<CommonInterface>& t)
{
    t.Method("GenLog", [](std::string_view logType) {
        if (AppFacade::hubSdkManager) AppFacade::hubSdkManager->GenLog(logType);
    });
    // The overload with a status has a name of its own, so a script chooses by name and not by the
    // number of its arguments.
    t.Method("GenLogStatus", [](std::string_view logType, int status, bool timestamp) {
        if (AppFacade::hubSdkManager) AppFacade::hubSdkManager->GenLog(logType, status, timestamp);
    });
    t.Method("GenInstallResPack", [](std::string_view resType, int status) {
        if (AppFacade::hubSdkManager) AppFacade::hubSdkManager->GenInstallResPack(resType, status);
    });

    t.Method("StartInitGloudGameEnv", &CloudGameHelper::StartInitGloudGameEnv);
    t.Method("ReqEventTracking", &CloudGameHelper::ReqEventTracking);
    t.Method("OpenURL", [](std::string_view url) {
        constexpr int OpenAddress = 18;
        // Nothing is opened here: the address travels as the text of an event of type 18, and
        // `ReqEventTracking` takes it from there.
        CloudGameHelper::ReqEventTracking(OpenAddress, url);
    });
    t.Method("SetUpdateActive", &CloudGameHelper::SetUpdateActive);
    t.Method("GetCloudGameProp", [](int prop) { return CloudGameHelper::GetProp(static_cast<CloudGameHelper::PropType>(prop)); });
    t.Method("CloudGameWSSend", [](std::string_view eventType, std::string_view data) {});

    t.Method("SetDownloadSpeed", [](std::string_view resType, int speedType) {
        // Without a download manager the speed is dropped, not stored for later.
        IfPresent<DzManager>(&DzManager::SetDownloadSpeed, resType, speedType);
    });
    t.Method("ClearFuncResMissingGuard", [] { IfPresent<DzManager>(&DzManager::ClearFuncResMissingGuard); });
    t.Method("RegisterUrl",
             [](std::string_view urlName, std::string_view url) { UpdateConfig::Instance().SetUrl(urlName, url); });
    t.Method("EnableAccountQuery", [] { return UpdateConfig::Instance().EnableAccountQuery(); });
    t.Method("GetAndroidChannelOverrideRegionKey", [] { return Manager::ServerListUpdater::instance().OverrideRegionKey; });
    t.Method("GetInitLoadingImageId", [] { return InitScene::InitUIView::currentLoadingImageId; });
    t.Method("ChangeToGameClean", [] {
        // Deferred to the end of the root's next `Update`. An immediate change would exit the
        // current state and enter `GameClean` while the script that asked for it is still running.
        if (GameState::Root::HasInstance()) GameState::Root::Instance().ChangeStateAsync<GameState::GameClean>();
    });
    t.Method("SetProtocolKey", &LuaUtils::SetProtocolKey);
    t.Method("InitRodADU", [](std::string_view gameId, std::string_view secretKey) {
        if (AppFacade::envManager) AppFacade::envManager->InitSdk(gameId, secretKey);
    });
}

void DescribeDevice(TypeBuilder<CommonInterface>& t)
{
    // Gives the name of the enum value as its type description has it, not the number, so scripts
    // that compare the result depend on those names.
    t.Method("GetGraphicsDeviceType",
             [] { return TypeOf<GraphicsApi>().ValueName(static_cast<int64_t>(DeviceCaps::current().api)); });
    t.Method("EnableVulkan", [](bool enabled) {  // from the next start on
        // The argument says the opposite of the parameter: enabling Vulkan writes "0", disabling
        // it writes "1".
        InitArgsUtil::Set(FORCE_GLES, enabled ? "0" : "1", false);
        // Saved at once, since the value matters only to a later start of the process.
        InitArgsUtil::SaveArgs();
    });
    // Tells whether Vulkan is permitted, not whether it is in use; `GetGraphicsDeviceType` answers
    // that. After a switch the two can disagree until the next start.
    t.Method("GetVulkanState", [] { return DeviceCaps::current().inVulkanWhiteList && InitArgsUtil::Get(FORCE_GLES) != "1"; });
    // Asks more than the list itself: an emulator gives false even if its device is listed. A
    // missing SDK manager gives false as well, because the question about the emulator then has no
    // answer.
    t.Method("IsInVulkanWhiteList", [] {
        const auto& sdk = AppFacade::hubSdkManager;
        return sdk && !sdk->IsEmulator() && DeviceCaps::current().inVulkanWhiteList;
    });
    t.Method("SetForceSRPBatcher", &CommonInterface::SetForceSRPBatcher);
    t.Method("EnableShaderBatch", &CommonInterface::EnableShaderBatch);
    t.Method("EnableAutoInstancing", &CommonInterface::EnableAutoInstancing);
    t.Method("EnableShadowAutoInstancing", &CommonInterface::EnableShadowAutoInstancing);
    t.Method("EnableForceRequestAtlas", [](bool enable) { Manager::UISpriteAtlasManager::EnableForceRequestAtlas = enable; });
    t.Method("GetCurrentRefreshRate", [] { return ScreenInfo::refreshRate; });
    t.Method("IsOSFontExists", &IsOSFontExists);
    t.Method("GetPersistentDiskFreeSpace", &Plugin::DiskUtils::GetPersistentDiskFreeSpace);
    t.Method("EnableSample", &SampleUtil::EnableSample);

    t.Method("FileExists", &Utility::PUtil::CheckFileExists);
    t.Method("DirExists", &Utility::PUtil::CheckDirectoryExists);
    t.Method("EnsureDir", [](const std::string& dirPath) { Utility::FileUtil::CreateDirectory(dirPath); });
}

/// Tables that the scripts have put into the shared array.
void DescribeTables(TypeBuilder<CommonInterface>& t)
{
    // Each call loads one table, chosen by `type` from 1 to 4; any other number does nothing.
    // `param` counts only for type 3. The scripts must have put the matching table into the shared
    // array before the call.
    t.Method("InitMusicianConfig", [](int type, int param) {
        Musician::MusicianConfig& config = Musician::MusicianConfig::Inst();
        switch (type) {
            case 1: return config.InitConfigMisc();
            case 2: return config.InitConfigBeatStrength();
            case 3: return config.InitConfigResMap(param);
            case 4: return config.InitConfigNoteTail();
        }
    });
    t.Method("LoadCustomPoseCfg", [] { Game::CustomPoseConfig::Inst().LoadConfigFromShareMem(); });
    t.Method("LoadCustomPoseConstraints", &Game::CustomPoseConstraintFixer::LoadConfigFromShareMem);
}

}

Ref<Material> CommonInterface::LoadEffectMaterialAsset(std::string_view path)
{
    const size_t slash = path.rfind('/');
    // Must come before the split. `npos + 1` wraps to 0, so "burn.mat" would otherwise be looked
    // up as "burn.mat" in a bundle "burn.mat.nm".
    if (slash == std::string_view::npos) throw std::invalid_argument("no bundle in the path " + std::string(path));
    // Splits at the last slash: "effect/fire/burn.mat" loads "burn.mat" from the bundle
    // "effect/fire.nm".
    return LoadAsset(std::string(path.substr(0, slash)) + ".nm", TypeOf<Material>(), path.substr(slash + 1)).As<Material>();
}

void CommonInterface::GenGBIDLogStatus(std::string_view logType, std::string_view gbId, int status)
{
    // The id is the caller's and not the synced `GbId`, so a record can be written before
    // `SyncPlayerInfo` has run.
    if (AppFacade::hubSdkManager) AppFacade::hubSdkManager->GenLog(logType, gbId, status, false);
}

void CommonInterface::ChangeFPSState(int newState)
{
    using FPSState = StaticScene::StaticRenderManager::FPSState;
    // The number is cast without a check and must be a value of `FPSState`. Without a render
    // manager the request is dropped.
    if (AppFacade::staticRenderMgr) AppFacade::staticRenderMgr->ChangeFPS(static_cast<FPSState>(newState));
}

// This switch and the two below each write one global setting and leave the others alone, so any
// combination of them can be on.
void CommonInterface::EnableShaderBatch(bool enable)
{
    GameLog::Debug("EnableShaderBatch {0}", enable);
    QualitySettings::forwardBatcher = enable;
}

void CommonInterface::EnableAutoInstancing(bool enable)
{
    GameLog::Debug("EnableAutoInstancing {0}", enable);
    QualitySettings::autoInstancing = enable;
}

void CommonInterface::EnableShadowAutoInstancing(bool enable)
{
    GameLog::Debug("EnableShadowAutoInstancing {0}", enable);
    QualitySettings::shadowAutoInstancing = enable;
}

void CommonInterface::Describe(TypeBuilder<CommonInterface>& t)
{
    t.Name("Draxen.CommonInterface");
    t.Method("SyncPlayerInfo", [](std::string_view username, std::string_view gbId, int lv, int serverId) {
        // Assigning a view to a `std::string` copies the text, so the values outlive the call.
        // Until the first call both texts are empty, and level and server are -1.
        Username = username, GbId = gbId;
        Lv = lv, ServerId = serverId;
    });
    t.Method("SyncPlayerLv", [](int lv) { Lv = lv; });
    DescribeResources(t);
    DescribeScenes(t);
    DescribePlatform(t);
    DescribeDevice(t);
    DescribeTables(t);
}

static const Registered<CommonInterface> registered;

}
