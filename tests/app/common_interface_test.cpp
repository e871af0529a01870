/*
 * Runs Lua chunks against the interface that scripts see here as common, then looks at the
 * returned text or at the C++ state behind it. Several answers are often joined into one string,
 * so a single comparison covers them. Some tests run without the services they ask for and expect
 * a plain default. Statics outlive a test, so changed ones are put back, often by std::exchange in
 * the line that reads them.
 */
#include "app/common_interface.h"
#include "character/pose/custom_pose_config.h"
#include "core/string_util.h"
#include "effects/manager/scene_effect_manager.h"
#include "host/render/device_caps.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/collect/asset_uploader.h"
#include "support/captured_log.h"
#include "support/running_scripts.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "update/config/update_config.h"

using namespace Draxen;

namespace
{

// The global common is set after Start has brought the scripts up; without it the chunks below
// would index nil.
struct CommonInterfaceTest : testing::Test, RunningScripts {
    CommonInterfaceTest()
    {
        Start();
        scripts->DoString("common = Draxen.CommonInterface");
    }
    std::string Run(const std::string& chunk) { return scripts->DoString<std::string>(chunk); }
};

}

TEST_F(CommonInterfaceTest, ForwardsWhatScriptsAsk)
{
    const CapturedLog log;
    scripts->DoString("common.SyncPlayerInfo('ada', 'g7', 12, 3) common.SyncPlayerLv(30) common.SyncSceneId(9)");
    EXPECT_EQ(CommonInterface::Username + CommonInterface::GbId, "adag7");
    EXPECT_EQ(CommonInterface::Lv, 30);
    EXPECT_EQ(CommonInterface::ServerId, 3);
    EXPECT_EQ(std::exchange(Manager::GameManager::currentSceneId, 1), 9);

    EXPECT_EQ(Run("return common.GetGraphicsDeviceType() .. common.GetCloudGameProp(7)"), "Vulkan");
    EXPECT_EQ(Run("return tostring(common.IsOSFontExists('roboto')) .. tostring(common.IsOSFontExists('Roboto'))"), "truefalse");
    EXPECT_EQ(Run("common.EnableVulkan(false) local off = common.GetVulkanState() common.EnableVulkan(true) "
                  "return tostring(off) .. tostring(common.GetVulkanState())"),
              "falsetrue");
    // EnsureDir makes the missing parent folder as well, and FileExists says no to a directory.
    EXPECT_EQ(Run("common.EnsureDir('" + folder.path + "/a/b') return tostring(common.DirExists('" + folder.path +
                  "/a/b')) .. tostring(common.FileExists('" + folder.path + "/a/b'))"),
              "truefalse");
    scripts->DoString("common.OpenURL('http://a')");
    EXPECT_EQ(log.Count(LogType::Error, "SessionUUID is null"), 1);
}

TEST_F(CommonInterfaceTest, MissingServicesAnswerTheirDefaults)
{
    DZ::AssetCollect::AssetUploader::TryResetInstance();
    scripts->DoString("common.EnableAssetUpload(true) common.GenLog('x') common.ChangeToGameClean()");
    // Switching the upload on must not create the uploader as a side effect.
    EXPECT_FALSE(DZ::AssetCollect::AssetUploader::HasInstance());
    EXPECT_FALSE(scripts->DoString<bool>("return common.IsInVulkanWhiteList()"));
    // No asset gives nil, while the config level and the result of the async call are 0: joined,
    // nil00.
    EXPECT_EQ(Run("return tostring(common.LoadAsset('a', Host.Material, 'b')) .. common.GetResConfigLevel() .. "
                  "common.LoadAssetAsync('a', 'b', Host.Material, function() end, -1, false)"),
              "nil00");
    // This call raises a script error. The outer parentheses keep only pcall's first result, the
    // false, and drop the message.
    EXPECT_FALSE(scripts->DoString<bool>("return (pcall(common.LoadEffectMaterialAsset, 'nofolder'))"));
}

TEST_F(CommonInterfaceTest, TablesComeThroughTheSharedArray)
{
    // LoadCustomPoseCfg takes no arguments: it reads the array handed over with
    // SetCommonArrAccess, so that call has to come first. The second slot, sit, becomes the action
    // checked below.
    scripts->DoString(
        "local slots, access = share(3, '') slots[1], slots[2], slots[3] = 'stand', 'sit', 'lie' "
        "Draxen.Utility.PUtil.SetCommonArrAccess(access) "
        "common.LoadCustomPoseCfg()");
    EXPECT_EQ(Game::CustomPoseConfig::Inst().BASE_POSE_ACTION_10005, "sit");
}

TEST_F(CommonInterfaceTest, AnswersWithoutItsManagers)
{
    const std::pair<const char*, const char*> cases[] = {
        {"common.LoadAssetEx('a', Host.Material, 'b', -1, false)", "nil"},
        {"common.UnloadAsset(nil, -1)", "nil"},
        {"common.CancelAssetAsyncTask(7)", "nil"},
        {"common.IsAssetsExtraFileExists('none')", "false"},
        {"common.GetEffectCacheCount() + common.GetEffectCacheMaxCount()", "0"},
        {"common.CheckLODActive(1, 'Character/10001')", "false"},
        {"common.PlaySceneEffect(nil)", "-1"},
        {"common.StopSceneEffect(4)", "-1"},
        {"common.GetSceneEffectTran(4)", "nil"},
        {"common.GenLogStatus('a', 1, true)", "nil"},
        {"common.GenInstallResPack('base', 1)", "nil"},
        {"common.InitRodADU('game', 'key')", "nil"},
        {"common.GetAndroidChannelOverrideRegionKey()", ""},
    };
    // The inner parentheses turn a call that returns no value into one nil; a bare tostring()
    // would raise an error instead.
    for (const auto& [call, answer] : cases) EXPECT_EQ(Run("return tostring((" + std::string(call) + "))"), answer) << call;
    Manager::SceneEffectManager::TryResetInstance();
}

TEST_F(CommonInterfaceTest, SwitchesReachTheirServices)
{
    scripts->DoString(
        "common.EnableSyncOverAsync(false) common.EnableSample(true) common.EnableForceRequestAtlas(true) "
        "common.RegisterUrl('shop', 'https://shop')");
    // The exchanges read a switch and restore its default in one go, so a failed check can't leak
    // into other tests.
    EXPECT_FALSE(std::exchange(Load::AssetBundles::AssetBundleManager::EnableSyncOverAsync, true));
    EXPECT_EQ(std::exchange(SampleUtil::mode, SampleUtil::Off), SampleUtil::EngineProfiler);
    EXPECT_TRUE(std::exchange(Manager::UISpriteAtlasManager::EnableForceRequestAtlas, false));
    EXPECT_EQ(Update::UpdateConfig::Instance().GetUrl("shop"), "https://shop");
}

TEST_F(CommonInterfaceTest, TheRhythmEditorPicksNoFile)
{
    // Both readers must return strings, since joining a nil would raise an error; they add no
    // text, and only the false of SaveRhythmFile shows.
    EXPECT_EQ(Run("editor = Host.GameObject.Create('editor') local files = editor:AddComponent(Draxen.RhythmEditorBridge) "
                  "local answer = files:OpenMusicFile() .. files:LoadRhythmFile() .. tostring(files:SaveRhythmFile('a')) "
                  "editor:Destroy() return answer"),
              "false");
}
