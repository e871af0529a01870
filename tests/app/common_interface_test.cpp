#include "app/common_interface.h"
#include "character/pose/custom_pose_config.h"
#include "host/render/device_caps.h"
#include "resources/collect/asset_uploader.h"
#include "support/captured_log.h"
#include "support/running_scripts.h"

using namespace Draxen;

namespace
{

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
    EXPECT_FALSE(DZ::AssetCollect::AssetUploader::HasInstance());
    EXPECT_FALSE(scripts->DoString<bool>("return common.IsInVulkanWhiteList()"));
    EXPECT_EQ(Run("return tostring(common.LoadAsset('a', Host.Material, 'b')) .. common.GetResConfigLevel() .. "
                  "common.LoadAssetAsync('a', 'b', Host.Material, function() end, -1, false)"),
              "nil00");
    EXPECT_FALSE(scripts->DoString<bool>("return (pcall(common.LoadEffectMaterialAsset, 'nofolder'))"));
}

TEST_F(CommonInterfaceTest, TablesComeThroughTheSharedArray)
{
    scripts->DoString(
        "local slots, access = share(3, '') slots[1], slots[2], slots[3] = 'stand', 'sit', 'lie' "
        "Draxen.Utility.PUtil.SetCommonArrAccess(access) "
        "common.LoadCustomPoseCfg()");
    EXPECT_EQ(Game::CustomPoseConfig::Inst().BASE_POSE_ACTION_10005, "sit");
}
