/*
 * Checks how the game judges the device, samples debug logging and switches its loading limits.
 * The device tests alter the process-wide DeviceCaps and then ask DeviceUtil, while the other two
 * work on static settings. What a test changes in shared state has to be put back, or later tests
 * in the same process would see it.
 */
#include "core/device/device_util.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/kits/java.h"
#include "host/render/device_caps.h"
#include "host/scene/game_object.h"
#include "platform/hub_sdk_manager.h"
#include "resources/async_load_config.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/instantiate/instantiate_queue_multi_frame.h"
#include "support/captured_log.h"
#include "tools/qa/debug_controller.h"

#include <gtest/gtest.h>

using namespace Draxen;
using namespace Draxen::Utility;
using DZ::Utils::GameLog;

namespace
{

class DeviceUtilTest : public testing::Test
{
protected:
    // The device tests find the SDK manager through AppFacade, so it must exist before their
    // bodies run.
    DeviceUtilTest() { AppFacade::hubSdkManager = GameObject::Create("sdk")->AddComponent<HubSdkManager>(); }
    ~DeviceUtilTest() override
    {
        DestroyNow(&AppFacade::hubSdkManager->gameObject());
        // The reference below names the current capabilities themselves, so this assignment resets
        // them for everyone.
        device = DeviceCaps::Headless();
    }

    DeviceCaps& device = DeviceCaps::current();
};

}

// The last number is the lowest minor version of OpenGL ES 3 that is good enough: 3.1 passes for 1
// and is under for 2. OpenGL ES 2 is under in any case here, and a version that can't be read
// isn't. Vulkan isn't either, even when its text says 3.0.
TEST_F(DeviceUtilTest, KnowsOldGraphics)
{
    const struct {
        GraphicsApi api;
        const char* version;
        int minVer;
        bool isUnder;
    } cases[] = {{GraphicsApi::OpenGLES2, "OpenGL ES 2.0", 1, true},  {GraphicsApi::OpenGLES3, "OpenGL ES 3.0 V@415", 1, true},
                 {GraphicsApi::OpenGLES3, "OpenGL ES 3.2", 1, false}, {GraphicsApi::OpenGLES3, "OpenGL ES 3.1", 2, true},
                 {GraphicsApi::OpenGLES3, "unknown", 1, false},       {GraphicsApi::Vulkan, "Vulkan ES 3.0", 1, false}};
    for (const auto& [api, version, minVer, isUnder] : cases) {
        device.api = api;
        device.apiVersion = version;
        EXPECT_EQ(DeviceUtil::IsUnderOpenGLES3Min(minVer), isUnder) << version;
    }
}

TEST_F(DeviceUtilTest, TriesTextureFormats)
{
    const CapturedLog log;
    EXPECT_TRUE(DeviceUtil::SupportASTC(false));
    // One missing format is enough to turn the answer to no.
    device.missingTextureFormats = 1u << static_cast<int>(TextureFormat::ASTC_6x6);
    EXPECT_FALSE(DeviceUtil::SupportASTC(false));
    EXPECT_EQ(log.lines.size(), 0u);
    EXPECT_FALSE(DeviceUtil::SupportASTC(true));
    EXPECT_EQ(log.Count(LogType::Message, "SupportASTC ASTC_5x5  True"), 1);
    EXPECT_EQ(log.Count(LogType::Message, "SupportASTC ASTC_6x6  False"), 1);
    // Passing true reports the formats one by one, where the calls with false wrote nothing.
    EXPECT_EQ(log.lines.size(), 6u);

    JavaHost::Define("com.kerrow.krhubsdk.base.HubSdkUtils").Method("isEmulator", [](const JavaObject&) { return true; });
    // On an emulator the answer is yes although the 6x6 format is still missing, and no format is
    // reported.
    EXPECT_TRUE(DeviceUtil::SupportASTC(true));
    EXPECT_EQ(log.lines.size(), 6u);
    // The Java class defined above would otherwise still claim an emulator in later tests.
    JavaHost::Reset();
}

TEST(DebugControllerTest, SamplesRuns)
{
    EXPECT_FALSE(DebugController::SetDebugLevelGlobal(0.00005f));
    EXPECT_FALSE(GameLog::ErrorEnabled());
    EXPECT_TRUE(DebugController::SetDebugLevelGlobal(100));
    EXPECT_TRUE(GameLog::DebugEnabled());
    // Captured after the level is set, so that anything written while setting it isn't counted.
    const CapturedLog log;
    GameLog::Error("seen");
    EXPECT_EQ(log.lines.size(), 1u);
}

// If the second SpeedUp saved the current limits as the normal ones, Restore would bring back 2000
// instead of 20. Restoring twice, or without a SpeedUp before, must do no harm either.
TEST(AsyncLoadConfigTest, ASecondSpeedUpKeepsTheNormalLimits)
{
    using Game::InstantiateQueueMultiFrame;
    using Load::AssetBundles::AssetBundleManager;
    AsyncLoadConfig::Restore();
    EXPECT_EQ(AssetBundleManager::MaxBundleLoadingRequest, 20);
    for (int i = 0; i < 2; ++i) {
        AsyncLoadConfig::SpeedUp();
        EXPECT_EQ(AssetBundleManager::MaxBundleLoadingRequest, 2000);
        EXPECT_FALSE(InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME);
    }
    for (int i = 0; i < 2; ++i) {
        AsyncLoadConfig::Restore();
        EXPECT_EQ(AssetBundleManager::MaxBundleLoadingRequest, 20);
        EXPECT_TRUE(InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME);
    }
}
