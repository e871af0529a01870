/*
 * Sets the updater up without the game: the constructor puts the frames' clock and a scripted
 * transport in place, writes the build settings, has them read and then drops the updater's
 * singletons, so that each test begins like a new process. A test starts routines and drives them
 * by stepping; every step moves the frame loop and then the request manager. The destructor stops
 * what still runs, drops the singletons again and gives back the transport and the clock.
 */
#pragma once

#include "app/async_request_manager.h"
#include "app/const/services.h"
#include "app/coroutine_manager.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/device/system_info.h"
#include "host/net/scripted_transport.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "platform/hub_sdk_manager.h"
#include "support/captured_log.h"
#include "support/run_folder.h"
#include "support/scoped_manager.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/download/download_proxy.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/launcher/message_box_proxy.h"

#include <thread>

/// The updater without the game: empty folders, a scripted network, the frames' clock, and boxes that the test answers.
class UpdateTest : public testing::Test
{
protected:
    using ButtonEvent = Draxen::InitScene::ButtonEvent;

    UpdateTest()
    {
        // `StartTime` is 1,879,048,192 seconds and has 64 bits, which the product with the ticks
        // of a second needs.
        host::TimeSource::UseFrames(host::Clock::UnixEpoch + StartTime * host::Clock::TicksPerSecond);
        host::HttpTransport::Use(network);
        Write(App("build_settings.json"), R"({"AES_KEY": "0123456789abcdef", "AES_IV": "fedcba9876543210",
            "GDLEncryptDomain": "cdn.test", "GDLPrivateKey": "secret", "RELEASE_TEST_DOMAIN": "http://pre.test/"})");
        Draxen::BuildSetting::ReadFile();
        ForgetEverything();
    }
    ~UpdateTest() override
    {
        // Routines end first, as one still running could reach for a singleton that is being
        // dropped.
        host::Routines::StopEverything();
        ForgetEverything();
        host::HttpTransport::Use(networkBefore);
        host::SystemInfo::current() = {};
        host::TimeSource::UseMachine();
    }

    /// As a new process finds it.
    static void ForgetEverything()
    {
        using namespace Draxen::Update;
        // The download is stopped while its proxy still exists. `CurrentResCategory` is a plain
        // static that no reset covers, so it is cleared by hand.
        DownloadProxy::Instance().StopDownload();
        DownloadProxy::TryResetInstance();
        UpdateConfig::TryResetInstance();
        VersionManager::TryResetInstance();
        DzManager::TryResetInstance();
        DzUtil::CurrentResCategory.clear();
        Draxen::InitScene::MessageBoxProxy::TryResetInstance();
    }

    static std::string App(std::string_view name) { return host::HostPaths::streamingAssetsPath() + "/" + std::string(name); }
    static std::string Sandbox(std::string_view name) { return Draxen::Update::UpdateConfig::SandboxPath(name); }
    static void Write(const std::string& path, std::string_view bytes) { Draxen::Utility::FileUtil::WriteText(path, bytes); }
    static std::string Enciphered(std::string_view text)
    {
        return Draxen::Utility::FileUtil::AESEncrypt(text, Draxen::GameConst::AES_KEY, Draxen::GameConst::AES_IV);
    }

    void Step(float seconds = 0.02f)
    {
        host::FrameLoop::Step(seconds);
        requests.Update(seconds);
    }
    /// Steps until the condition holds, for at most two minutes of the frames' time.
    template <class Condition>
    bool StepUntil(Condition condition)
    {
        // 6000 frames of 0.02 s make the two minutes. The condition is asked before each step and
        // once more at the end, so it must bear being asked again.
        for (int frame = 0; frame < 6000 && !condition(); ++frame) Step();
        return condition();
    }
    /// The same for what other threads bring about: the frames' time all but stands still.
    template <class Condition>
    bool WaitUntil(Condition condition)
    {
        // The limit is 30 s of the machine's time. With at least 300 microseconds a turn that is
        // at most 100,000 steps, or 10 s for the frames.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (!condition() && std::chrono::steady_clock::now() < end) {
            Step(0.0001f);
            std::this_thread::sleep_for(std::chrono::microseconds(300));
        }
        return condition();
    }
    static host::RoutineRef Start(host::Routine routine) { return host::Routines::Start(nullptr, std::move(routine)); }
    void Finish(const host::RoutineRef& routine)
    {
        EXPECT_TRUE(StepUntil([&] { return routine.finished(); }));
    }
    void Play(host::Routine routine) { Finish(Start(std::move(routine))); }

    /// Waits for a box with buttons, clicks one, and returns the box's text.
    std::string Answer(ButtonEvent click)
    {
        // A box in loading mode is passed over. The text is copied before the click, since the
        // click may put another box in its place.
        auto& boxes = Draxen::InitScene::MessageBoxProxy::Instance();
        if (!StepUntil([&] { return boxes.CheckShow() && !boxes.CurrentContext()->enableLoadingMode; })) return "no box";
        const std::string content = boxes.CurrentContext()->content;
        boxes.OnButtonEvent(click);
        return content;
    }

    static constexpr int64_t StartTime = 0x70000000;  // seconds since 1970

    RunFolder folder;
    CapturedLog log;
    // Members are set before the constructor's body runs, so this still finds the transport that
    // was there before the scripted one.
    const std::shared_ptr<host::HttpTransport> networkBefore = host::HttpTransport::current();
    const std::shared_ptr<host::ScriptedTransport> network = std::make_shared<host::ScriptedTransport>();
    ScopedManager<Draxen::Manager::AsyncRequestManager> requests{Draxen::AppFacade::asyncManager};
    ScopedManager<Draxen::Manager::CoroutineManager> coroutines{Draxen::AppFacade::coroutineManager};
    ScopedManager<Draxen::HubSdkManager> platform{Draxen::AppFacade::hubSdkManager, false};
};
