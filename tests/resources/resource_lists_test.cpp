/*
 * Checks three static or file-based duties of the resources manager: choosing a configuration
 * level from preferences and device, finding extra files in several folders, and writing lists of
 * the resources used in play. The tests set process-wide state such as device capabilities, the
 * local branch name and the clock, then put it back by hand at their end, so an early exit would
 * leak it into later tests. Two of them work on real files in a folder of their own.
 */
#include "app/app_facade.h"
#include "core/prefs_util.h"
#include "core/text.h"
#include "host/device/host_paths.h"
#include "host/device/preferences.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/render/device_caps.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "platform/hub_sdk_manager.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "support/captured_log.h"
#include "support/run_folder.h"
#include "update/config/version_manager.h"

using namespace Draxen;
using Manager::ResourcesManager;
using Level = ResourcesManager::ResConfigLevel;
using Method = ResourcesManager::LoadMethod;
namespace fs = std::filesystem;

TEST(ResConfigLevel, IsChosenOnce)
{
    const Ref<GameObject> holder = GameObject::Create("managers");
    AppFacade::hubSdkManager = holder->AddComponent<HubSdkManager>();
    const auto quality = Make<Quality::QualityManager>();
    AppFacade::qualityManager = quality;
    DeviceCaps& device = DeviceCaps::current();
    // A stored 1 or 2 decides by itself, giving Normal or Low, even against the device: OpenGL ES
    // 2.0 with a stored 1 is Normal. With 0 the device decides, and version 3.1 is Low except on
    // an emulator.
    const struct {
        int stored;
        GraphicsApi api;
        const char* version;
        bool isEmulator;
        Level level;
    } cases[] = {{0, GraphicsApi::OpenGLES3, "OpenGL ES 3.1", false, Level::Low},
                 {0, GraphicsApi::OpenGLES3, "OpenGL ES 3.1", true, Level::Normal},
                 {0, GraphicsApi::OpenGLES3, "OpenGL ES 3.2", false, Level::Normal},
                 {0, GraphicsApi::OpenGLES2, "OpenGL ES 2.0", false, Level::Low},
                 {2, GraphicsApi::Vulkan, "", false, Level::Low},
                 {1, GraphicsApi::OpenGLES2, "", false, Level::Normal}};
    for (const auto& each : cases) {
        // Defined anew in each round, as the function refers to that round's row. The reset after
        // the loop drops the last one.
        JavaHost::Define("com.kerrow.krhubsdk.base.HubSdkUtils").Method("isEmulator", [&each](const JavaObject&) {
            return each.isEmulator;
        });
        Preferences::UseMemory();
        Utility::PrefsUtil::SetIntImmediately("ResConfigLevel", each.stored);
        device.api = each.api;
        device.apiVersion = each.version;
        // The static level still holds the result of the round before, which this call has to
        // replace.
        ResourcesManager::InitResConfigLevel();
        EXPECT_EQ(ResourcesManager::resConfigLevel, each.level) << each.version;
        device.api = GraphicsApi::Vulkan;  // the choice holds
        ResourcesManager::InitResConfigLevel();
        EXPECT_EQ(ResourcesManager::resConfigLevel, each.level) << each.version;
    }
    ResourcesManager::resConfigLevel = Level::None;
    device = DeviceCaps::Headless();
    JavaHost::Reset();
    AppFacade::qualityManager = nullptr;
    DestroyNow(holder.Get());
}

TEST(ExtraFiles, PatchesGoFirst)
{
    const RunFolder folder;
    const std::string data = HostPaths::persistentDataPath(), cache = HostPaths::temporaryCachePath();
    // The same string goes in as the relative name and comes out as the full path.
    const auto find = [](std::string path) {
        const Method method = ResourcesManager::GetAssetsExtraFilePath(path, path);
        return std::pair(method, path);
    };
    // From the weakest place to the strongest. The files of earlier rounds stay, so each new one
    // has to win over all before it.
    const std::pair<std::string, Method> places[] = {{cache + "/a/b.he", Method::File},
                                                     {HostPaths::streamingAssetsPath() + "/a/b.he", Method::WWW},
                                                     {data + "/res/a/b.he", Method::File},
                                                     {data + "/patch_res/AssetsExtra/a/b.he", Method::File}};
    // When nothing is found, the path still names the place in the cache.
    EXPECT_EQ(find("a/b.he"), std::pair(Method::None, cache + "/a/b.he"));
    for (const auto& [path, method] : places) {
        fs::create_directories(fs::path(path).parent_path());
        ReplaceFile(path, "");
        EXPECT_EQ(find("a/b.he"), std::pair(method, path));
        EXPECT_EQ(find("/a/b.he").second, path);
    }
    ReplaceFile(data + "/secret", "");
    // Seen from the res folder this name leads to the file just written, so None means that it was
    // refused, not that nothing was there.
    EXPECT_EQ(find("../secret").first, Method::None);
}

TEST(GamePlayResources, AreListedInFiles)
{
    const RunFolder folder;
    TimeSource::UseFrames(Clock::UnixEpoch);  // pauses between attempts take no time
    const Ref<GameObject> holder = GameObject::Create("managers");
    const auto resources = holder->AddComponent<ResourcesManager>();
    auto& branch = Update::VersionManager::Instance().LocalBranchName;
    const std::string logs = HostPaths::persistentDataPath() + "/event_logs";
    const auto lines = [&] {
        std::map<std::string, size_t> lines;  // by the file's name without its time
        for (const auto& file : fs::directory_iterator(logs)) {
            const std::string name = file.path().filename().string();
            // The name is cut after its last underscore, which leaves "boss_level_" of a longer
            // name. Each line ends with a break, so splitting yields one empty piece too many.
            lines[name.substr(0, name.rfind('_') + 1)] = Split(*ReadWholeFile(file.path()), '\n').size() - 1;
        }
        return lines;
    };
    using Lines = std::map<std::string, size_t>;

    branch = "trunk";
    // Comes before collecting is enabled and isn't counted; otherwise the total below would be
    // 121.
    resources->CollectGamePlayRes("before");
    resources->EnableGamePlayResCollect(true, "boss");
    for (int i = 0; i < 120; ++i) resources->CollectGamePlayRes("a.prefab");
    // Lines are written by the hundred. The other 20 wait until the next call of
    // EnableGamePlayResCollect, which brings both files to 120.
    EXPECT_EQ(lines(), (Lines{{"boss_", 100}, {"boss_level_", 100}}));
    // A name that leads out of the folder isn't used: what is collected from here on lands in
    // "default_".
    resources->EnableGamePlayResCollect(true, "../../out");
    EXPECT_EQ(lines(), (Lines{{"boss_", 120}, {"boss_level_", 120}}));

    branch = "release";
    resources->CollectGamePlayRes("a.prefab");
    fs::rename(logs, logs + "-away");
    // A plain file where the folder should be makes the write fail. The collected line has to
    // survive that, and the second call below writes it.
    ReplaceFile(logs, "");  // nothing can be written there
    {
        const CapturedLog log;
        resources->EnableGamePlayResCollect(false, "");
    }
    fs::remove(logs);
    fs::rename(logs + "-away", logs);
    resources->EnableGamePlayResCollect(false, "");
    // On this branch there is no level list beside the plain one.
    EXPECT_EQ(lines(), (Lines{{"boss_", 120}, {"boss_level_", 120}, {"default_", 1}}));
    branch.reset();
    TimeSource::UseMachine();
    DestroyNow(holder.Get());
}
