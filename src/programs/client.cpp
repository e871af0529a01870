#include "app/launch.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/assets/installation.h"
#include "host/device/host_paths.h"
#include "host/device/preferences.h"
#include "host/kits/java.h"
#include "host/kits/sdk_peer.h"
#include "host/net/curl_transport.h"
#include "host/object/json.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/sound/sound_system.h"
#include "update/init_scene_manager.h"

#include <unistd.h>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>

using namespace host;

namespace
{

const std::filesystem::path besideTheProgram = std::filesystem::read_symlink("/proc/self/exe").parent_path();

struct Options {
    long frames = -1;  // until interrupted
    std::string folder = besideTheProgram / "phone";
    bool isOnline = false;  // reaches real servers
};

Options Parse(int argc, char** argv)
{
    Options options;
    for (int i = 1; i < argc; ++i) {
        const std::string_view name = argv[i];
        const char* value = argv[i + 1];  // none after the last one
        const auto number = value ? ParseInt(value) : std::nullopt;
        if (name == "--online")
            options.isOnline = true;
        else if (number && name == "--frames")
            options.frames = *number, ++i;
        else if (value && name == "--folder")
            options.folder = argv[++i];
        else if (value && name == "--sound")
            SoundOptions::wavFile = argv[++i];
        else {
            std::fprintf(stderr, "usage: game [--frames N] [--folder DIR] [--sound FILE] [--online]\n");
            std::exit(2);
        }
    }
    return options;
}

volatile std::sig_atomic_t isInterrupted = 0;

/// The platform's records of what the game does end here.
void PrintReports()
{
    JavaHost::Define(SdkPeer::ClassName).Method("sendAnalyticsRecord", [](const std::string& record) {
        std::printf("report: %s\n", Json::Parse(record).Text("type").c_str());
        return 0;
    });
}

/// Prints what the launcher shows, when it changes.
void PrintUpdate()
{
    using Draxen::Utility::PUtil;
    static std::string shown;
    const auto& model = Draxen::InitScene::InitSceneManager::Instance().UpdateUIModel;
    if (!model) return;
    std::string line = model->message();
    if (model->decrompressPercent) line += Format(" {0}%", model->decrompressPercent);
    if (model->totalDownloadSize) {
        line += Format(" {0} / {1}", PUtil::FormatByteSize(model->currentDownloadedSize),
                       PUtil::FormatByteSize(model->totalDownloadSize));
    }
    if (line != shown) std::printf("update: %s\n", line.c_str());
    shown = line;
}

}

int main(int argc, char** argv)
{
    const Options options = Parse(argc, argv);
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // what happens shows when it happens
    HostPaths::Use(options.folder);
    if (options.isOnline) HttpTransport::Use(std::make_shared<CurlTransport>());
    Preferences::UseFile(HostPaths::dataPath() + "/preferences.json");  // a repair empties the writable folder
    Installation::Install(besideTheProgram / "application");
    PrintReports();
    for (const int end : {SIGINT, SIGTERM}) std::signal(end, [](int) { isInterrupted = 1; });

    using Clock = std::chrono::steady_clock;
    Draxen::Launch();
    long frame = 0;
    for (Clock::time_point last = Clock::now(); !isInterrupted && frame != options.frames && !Application::hasQuit(); ++frame) {
        const int rate = Application::targetFrameRate > 0 ? Application::targetFrameRate : 60;
        std::this_thread::sleep_until(last + std::chrono::duration<double>(1.0 / rate));
        const Clock::time_point now = Clock::now();
        FrameLoop::Step(std::chrono::duration<float>(now - last).count());
        last = now;
        PrintUpdate();
    }
    std::printf("%ld frames\n", frame);

    if (!Application::hasQuit()) {
        Application::Quit();
        FrameLoop::Step(0);
    }
    HttpTransport::Use(nullptr);
    for (const char* restart : {"Reboot", "RebootWithName"}) {
        if (JavaHost::Count("com.draxen.RebootUtil", restart)) execv("/proc/self/exe", argv);
    }
}
