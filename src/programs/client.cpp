/*
 * Runs the game as a desktop program. It reads the options, sets up folders, network and sound as
 * a phone would offer them, launches the game and steps its frames until it quits, is interrupted
 * or reaches its limit. A tour runs alongside and gives the verdict. In a check, time, workers and
 * frame lengths are controlled, and the result becomes the exit code. If the game has asked for a
 * restart, the program replaces itself with a new run.
 */
#include "app/app_facade.h"
#include "app/boot/launch.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/assets/installation.h"
#include "host/device/host_paths.h"
#include "host/device/preferences.h"
#include "host/jobs/workers.h"
#include "host/kits/java.h"
#include "host/kits/sdk_peer.h"
#include "host/net/curl_transport.h"
#include "host/object/json.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "host/sound/sound_system.h"
#include "programs/client/display.h"
#include "programs/client/draws_file.h"
#include "programs/client/launcher_user.h"
#include "programs/client/options.h"
#include "programs/client/pictures.h"
#include "programs/client/tour.h"
#include "tools/console/socket_manager.h"
#include "update/launcher/init_scene_manager.h"

#include <unistd.h>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <random>

using namespace host;

namespace
{

namespace fs = std::filesystem;

constexpr int FAILED = 1, WRONG_USAGE = 2;  // exit codes
// Seconds for one frame in a check: the steady length, and the longest on a machine that plays
// busy.
constexpr float CHECK_FRAME = 1 / 30.0f, BUSY_FRAME = 0.4f;

// A signal handler may do little more than set a flag of this type, so the frame loop reads it and
// does the actual ending.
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
    // Keeps the last line between frames, so that an unchanged state isn't printed again at each
    // frame.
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

/// After the tour, when nothing more would be printed.
void PrintWhatIsNext(bool hasWindow)
{
    std::puts(hasWindow ? "The game goes on until its window is closed." : "The game goes on until Ctrl-C.");
}

/// Once more after a restart that has found another port.
void PrintConsole()
{
    // Port 0 stands for no console. Remembering the last port keeps this quiet until another one
    // appears.
    static int shown = 0;
    const Ref<Draxen::Manager::SocketManager>& console = Draxen::AppFacade::socketManager;
    const int port = console ? console->port() : 0;
    if (port == 0 || port == shown) return;
    shown = port;
    std::puts(Format("Its debug console: nc 127.0.0.1 {0}", port).c_str());
}

// The game asks for a restart through a Java class, so the recorded calls tell whether it did.
// They are read both for the verdict and after the game has ended.
bool WantsRestart()
{
    const auto wasCalled = [](const char* method) { return JavaHost::Count("com.draxen.RebootUtil", method) > 0; };
    return wasCalled("Reboot") || wasCalled("RebootWithName");
}

/// A folder for one check, removed afterwards.
struct TemporaryFolder {
    // mkdtemp writes over the six X in place, so the path holds the real name afterwards.
    std::string path = fs::temp_directory_path() / "game-XXXXXX";

    TemporaryFolder()
    {
        if (!mkdtemp(path.data())) throw std::runtime_error("can't make the folder " + path);
    }
    ~TemporaryFolder()
    {
        // With an error code remove_all doesn't throw for a file that can't be removed, which
        // would end the program from a destructor.
        std::error_code ignored;
        fs::remove_all(path, ignored);
    }
};

// Checks the packed game before anything is installed, so that a missing file is reported with the
// command that makes it. The folder has to be chosen before the preferences, whose path is derived
// from it.
void SetUpPhone(const Options& options)
{
    const fs::path besideTheProgram = fs::read_symlink("/proc/self/exe").parent_path();
    const fs::path application = options.application.empty() ? besideTheProgram / "application" : fs::path(options.application);
    if (!fs::is_regular_file(application / "version.json"))
        throw std::runtime_error("there is no packed game in " + application.string());

    const auto needs = [&](const fs::path& path, std::string_view what, std::string_view command) {
        if (!fs::exists(path))
            throw std::runtime_error(Format("{0} is missing: {1}. \"assetpack {2}\" makes it", path.string(), what, command));
    };
    needs(application / "res_base_0.dz", "the scripts and content", "game");
    if (!options.isOnline) needs(application / "../site", "the update server's files", "publish");

    HostPaths::Use(options.folder.empty() ? (besideTheProgram / "phone").string() : options.folder);
    Preferences::UseFile(HostPaths::dataPath() + "/preferences.json");  // a repair empties the writable folder
    Installation::Install(application);
    // Opening the file now creates or empties it, so an unwritable path fails at the start and not
    // after the game has been played.
    if (!options.soundFile.empty() && !std::ofstream(options.soundFile))
        throw std::runtime_error("can't write " + options.soundFile);
    SoundOptions::wavFile = options.soundFile;
    if (options.isOnline) HttpTransport::Use(std::make_shared<CurlTransport>());
    LauncherUser::ServeSiteBeside(application);
    if (options.isCheck) {
        // A check takes its time from the frames, starting at a fixed moment, and so doesn't
        // depend on the real clock.
        TimeSource::UseFrames(Clock::UnixEpoch);
        Workers::DeferWaiting();
    }
    if (!options.isQuiet) PrintReports();
}

/// Returns what went wrong.
std::optional<std::string> Play(const Options& options)
{
    Display display(options);
    Tour tour(options.chapters, options.TourCount(), options.isCheck);
    std::optional<DrawsFile> draws;
    if (!options.drawsFile.empty()) draws.emplace(options.drawsFile);
    std::optional<Pictures> pictures;
    if (!options.picturesFolder.empty()) tour.TakePictures(pictures.emplace(options.picturesFolder));
    if (display.hasWindow() && !options.isCheck) tour.LetPlay();
    Draxen::Launch();
    // The number given for a busy machine is the seed, so the same number repeats the same row of
    // frame lengths.
    std::minstd_rand busyMachine(options.busyMachine.value_or(1));
    // Without that option both bounds are 1/30, and each frame gets exactly that. With it, lengths
    // lie between 1/30 and 0.4 seconds.
    std::uniform_real_distribution<float> checkFrames(CHECK_FRAME, options.busyMachine ? BUSY_FRAME : CHECK_FRAME);
    bool hasPlayedTour = false;
    // The count is compared for inequality, so a negative limit is never met and the game runs on.
    for (int64_t frame = 0; !isInterrupted && frame != options.frames && !Application::hasQuit(); ++frame) {
        if (options.isCheck) display.Poll();
        const std::optional<float> seconds = options.isCheck ? checkFrames(busyMachine) : display.AwaitFrame();
        // No frame came from the display this time. The turn still counts towards the limit,
        // because continue goes through the loop's increment.
        if (!seconds) continue;
        FrameLoop::Step(*seconds);
        if (options.isCheck) Workers::Finish();  // else the frames would race with them
        if (draws) draws->AddFrame(frame);
        if (!options.isQuiet) PrintUpdate();
        const bool hasPlayer = display.hasWindow() && !options.isCheck;  // who answers himself, but for the sample's own updates
        // With a player who is online, boxes are left to him. Otherwise AnswerBox gets them and is
        // told whether there is a player.
        const auto box = hasPlayer && options.isOnline ? std::nullopt : LauncherUser::AnswerBox(hasPlayer);
        if (box && !options.isQuiet) std::printf("box: %s\n", box->c_str());
        tour.AfterFrame(*seconds);
        if (!tour.isOver()) continue;
        // A check ends with its tour, and a failed tour ends either kind of run. Otherwise the
        // game goes on for whoever plays it.
        if (options.isCheck || tour.hasFailed()) break;
        if (!std::exchange(hasPlayedTour, true)) PrintWhatIsNext(display.hasWindow());
        PrintConsole();
    }
    // This has to come before the Quit below, or the game would seem to have quit by itself. A
    // quit for a restart doesn't count as one.
    const std::optional<std::string> verdict = tour.Verdict(Application::hasQuit() && !WantsRestart());

    if (!Application::hasQuit()) {
        Application::Quit();
        // One more step of no length lets the game run a frame after Quit before the faults are
        // collected.
        FrameLoop::Step(0);
    }
    HttpTransport::Use(nullptr);
    const std::vector<Faults::Line> faults = Faults::Take();
    // Errors from the shutdown fail only a check, and only if the tour has found nothing, so its
    // own reason isn't hidden.
    if (!verdict && options.isCheck && !faults.empty()) return "the game's end logged an error: " + faults.front().text;
    return verdict;
}

int Complain(std::string_view reason, int exitCode)
{
    std::fputs(Format("game: {0}\n", reason).c_str(), stderr);
    return exitCode;
}

/// For exceptions that nothing can catch: those of other threads and of destructors.
[[noreturn]] void EndAtOnce()
{
    try {
        if (const std::exception_ptr thrown = std::current_exception()) std::rethrow_exception(thrown);
    } catch (const std::exception& error) {
        std::_Exit(Complain(error.what(), FAILED));
    }
    std::abort();
}

}

int main(int argc, char** argv)
{
    // Set before the options are parsed, and without the program's name.
    Application::arguments.assign(argv + 1, argv + argc);
    Options options;
    try {
        options = Options::Parse(argc, argv);
    } catch (const std::invalid_argument& error) {
        return Complain(Format("{0}; --help explains the options", error.what()), WRONG_USAGE);
    }
    if (options.wantsHelp) {
        std::fputs(Options::usage, stdout);
        return 0;
    }

    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // what happens shows when it happens
    std::set_terminate(&EndAtOnce);
    for (const int end : {SIGINT, SIGTERM}) std::signal(end, [](int) { isInterrupted = 1; });
    Faults::Watch(options.isQuiet);
    try {
        // Lives inside the try block, so the folder is removed on success, on a failed verdict and
        // on an exception alike. A folder that the user has named is never put in it.
        std::optional<TemporaryFolder> fresh;
        if (options.isCheck && options.folder.empty()) options.folder = fresh.emplace().path;
        SetUpPhone(options);
        if (const std::optional<std::string> failure = Play(options)) return Complain(*failure, FAILED);
    } catch (const std::exception& error) {
        return Complain(error.what(), FAILED);
    }

    if (options.isCheck || !WantsRestart()) return 0;
    // On success execv doesn't return, and the new run gets the same arguments. The line after it
    // is reached only when it fails.
    execv("/proc/self/exe", argv);
    return Complain("can't start again", FAILED);
}
