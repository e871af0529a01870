/*
 * Runs the game's boot in this process without a screen and plays the user's part. The constructor
 * points paths, preferences, clock and network at the test before it launches; after that the game
 * moves only when Step runs a frame. Each step also notes new stage messages and answers open
 * boxes, while Detour notes the requests and sends them to the test's server. Boot,
 * PressDownloadButton, RestartFromScripts and Play step until something is reached. ExpectCurrent
 * then compares versions and files with a build. The paths and the transport are global, so a
 * process should have one session at a time.
 */
#include "session.h"

#include "app/boot/game_clean.h"
#include "app/boot/game_setup.h"
#include "app/boot/launch.h"
#include "app/boot/root.h"
#include "core/putil.h"
#include "host/assets/packed_files.h"
#include "host/codecs/compression.h"
#include "host/device/host_paths.h"
#include "host/device/preferences.h"
#include "host/device/whole_file.h"
#include "host/net/curl_transport.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "host/ui/controls/button.h"
#include "programs/client/launcher_user.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/download/download_proxy.h"
#include "update/dz_util.h"
#include "update/launcher/update_complete.h"
#include "update/res_update.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Draxen;
using namespace Draxen::InitScene;
using namespace Draxen::Update;
using GameState::Root;

namespace
{

/// Takes what is meant for the sample's site to the test's server.
class Detour : public HttpTransport
{
public:
    // Keeps a reference, because the session's redirect may be set or changed long after the
    // transport is in use.
    Detour(Session& session, std::string serverUrl) : session(session), serverUrl(std::move(serverUrl)) {}

    std::unique_ptr<HttpTransfer> Start(const HttpRequest& request) override
    {
        const std::string_view site = LauncherUser::SiteUrl;
        // Requests to any other address go to the scripted transport and don't reach the real
        // network.
        if (!request.url.starts_with(site)) return nowhere.Start(request);
        // Cuts off the site and the query, so "<site>list.json?v=1" gives "list.json". Without a
        // query the length is far too large, and substr stops at the end.
        const std::string name = request.url.substr(site.size(), request.url.find('?') - site.size());
        session.requests.push_back(name);
        const auto elsewhere = session.redirect ? session.redirect(name) : std::nullopt;
        HttpRequest changed = request;
        // A redirect names a path from the server's root; otherwise the name is looked up in the
        // folder of the session's site.
        changed.url = serverUrl + elsewhere.value_or(session.site + "/" + name);
        return real.Start(changed);
    }

private:
    Session& session;
    const std::string serverUrl;
    CurlTransport real;
    ScriptedTransport nowhere;
};

template <class State>
bool IsIn()
{
    // Also false while there is no state, as casting a null pointer gives null.
    return dynamic_cast<State*>(Root::Instance().GetCurrentState().Get());
}

bool ShowsDownloadButton()
{
    const Ref<InitUIView> view = InitSceneManager::Instance().InitUI;
    return view && view->window.Node(InitUIView::DownloadButton)->activeInHierarchy();
}

/// Where the game would look, in its order.
std::optional<std::string> ReadAsTheGame(const std::string& path)
{
    if (path.starts_with("binary_files/")) {
        const std::string name = Replace(Replace(path, "binary_files/", ""), ".cbin", "");
        // The patched copy comes before the application's own, so a stale patch shows up as a
        // wrong file.
        auto bytes = ReadWholeFile(UpdateConfig::SandboxPath("bin_patch/" + name));
        if (!bytes) bytes = ReadWholeFile(HostPaths::streamingAssetsPath() + "/binary_files/" + name);
        // Compressed again, as this is the form in which the build's files are compared. A missing
        // file counts as an empty one here.
        return Compression::ToZlib(bytes.value_or(""));
    }
    // A loose patch hides the packed file, and that hides the one in the application.
    if (auto patched = ReadWholeFile(DzUtil::GetLoosePatchPath(path))) return patched;
    if (auto packed = KwolFileUtil::ReadAllBytes(path)) return packed;
    return ReadWholeFile(Utility::PUtil::GetFilePath(Replace(path, "AssetsExtra/", "")));
}

}

Session::Session(const std::string& phoneFolder, const std::string& serverUrl, std::string site) : site(std::move(site))
{
    HostPaths::Use(phoneFolder);
    Preferences::UseFile(HostPaths::dataPath() + "/preferences.json");
    TimeSource::UseFrames(Clock::UnixEpoch);
    // Has to be in place before Launch, so that the first request already goes to the test's
    // server.
    HttpTransport::Use(std::make_shared<Detour>(*this, serverUrl));
    Launch();
    StepUntil(&IsIn<GameState::ResUpdate>);
}

/// The frames' clock all but stands still while the real network is at work.
void Session::Step()
{
    const auto& download = DownloadProxy::Instance().CurrentRequest;
    const bool isDownloading = download && download->IsRunning();
    if (isDownloading) std::this_thread::sleep_for(std::chrono::microseconds(100));
    // A frame is otherwise a quarter of a second, so waits in the game pass in few steps. With
    // that step a download of a few hundred frames would look like minutes and could run into a
    // timeout.
    FrameLoop::Step(isDownloading ? 0.0001f : 0.25f);

    const auto& model = InitSceneManager::Instance().UpdateUIModel;
    // A message that stays for many frames is noted once, but again if another came in between.
    if (model && !model->message().empty() && (stages.empty() || stages.back() != model->message()))
        stages.push_back(model->message());
    AnswerBoxes();
}

void Session::AnswerBoxes()
{
    if (UpdateConfirm& confirm = UpdateConfirm::Instance(); confirm.CheckShow()) {
        boxes.push_back(confirm.question());
        confirmsDownloads ? confirm.OnConfirmClick() : confirm.OnCancelClick();
    }
    if (Packs().IsAndroidBinaryUpdated) UpdateComplete::Instance().OnConfirmClick();

    const MessageBoxProxy::Context* box = MessageBoxProxy::Instance().CurrentContext();
    // A box in loading mode asks nothing, so it is neither noted nor answered.
    if (!box || box->enableLoadingMode) return;
    boxes.push_back(box->content);
    // The test's own answer goes first, then the launcher's user, and the left button if that one
    // gives none.
    if (answer)
        MessageBoxProxy::Instance().OnButtonEvent(answer());
    else if (!LauncherUser::AnswerBox())  // who is gone with the launcher
        MessageBoxProxy::Instance().OnButtonEvent(ButtonEvent::LeftBtnClick);
}

bool Session::StepUntil(const std::function<bool()>& condition)
{
    // These are 200 seconds of the game's clock, or 800 frames without a download, so a slow
    // machine doesn't shorten the wait.
    const double end = Time::realtimeSinceStartup() + 200;
    while (!condition() && !Application::hasQuit() && Time::realtimeSinceStartup() < end) Step();
    // After a quit the answer is false even if the condition holds.
    return !Application::hasQuit() && condition();
}

Session::End Session::Boot()
{
    const auto isMounted = [] { return IsIn<GameState::GameSetup>() && Packs().IsDzReady && !Packs().UpdateDzError; };
    // Neither in sight means that the application has quit or that the time ran out.
    if (!StepUntil([&] { return isMounted() || ShowsDownloadButton(); }))
        return Application::hasQuit() ? End::Quit : End::StandsStill;
    if (!isMounted()) return End::DownloadButton;
    // Leaves the GameSetup state, so a later Boot can't take this one's success for its own.
    Root::Instance().ChangeState<Common::StateMachine::State>();  // this game has no scripts
    InitSceneManager::Instance().CloseInitUI();
    return End::Game;
}

Session::End Session::PressDownloadButton()
{
    InitSceneManager::Instance().InitUI->window.Find<Button>(InitUIView::DownloadButton)->onClick.Raise();
    // Boot looks before it runs a frame, so a button that still shows right after the click counts
    // as the result.
    return Boot();
}

Session::End Session::RestartFromScripts()
{
    // Begins the boot again in the same process, with the memory of the first one, unlike a new
    // Start.
    Root::Instance().ChangeState<GameState::GameClean>();
    return Boot();
}

void Session::Play(Routine routine)
{
    const RoutineRef running = Routines::Start(nullptr, std::move(routine));
    // A quit in the middle passes only if a box had told the player something; a silent quit or a
    // standstill fails.
    EXPECT_TRUE(StepUntil([&] { return running.finished(); }) || (Application::hasQuit() && !boxes.empty())) << Faults();
}

int Session::CountRequests(std::string_view part) const
{
    return static_cast<int>(
        std::ranges::count_if(requests, [&](const std::string& name) { return name.find(part) != name.npos; }));
}

std::string Session::Faults() const
{
    std::string text;
    for (const CapturedLog::Line& line : log.lines) {
        // Takes the first line of each warning or error, without its stack.
        if (line.type != LogType::Message) text += line.text.substr(0, line.text.find('\n')) + "\n";
    }
    return text;
}

std::string Session::VersionOf(std::string_view resType)
{
    // A missing or unreadable file gives an empty record, so the version is "", the same as for a
    // pack that isn't installed.
    const auto info = ParseRecord<LocalVersionExInfo>(ReadWholeFile(UpdateConfig::Instance().SandboxVersionFile).value_or(""));
    for (const ResVersion& entry : info.value_or(LocalVersionExInfo()).res_versions) {
        if (entry.res_type == resType) return entry.version;
    }
    return "";
}

std::string Session::WrongFiles(const Pack::GameBuild& build, const std::string& resType)
{
    std::string paths;
    for (const auto& [path, file] : build.files) {
        // A file that can't be read is no match for any content, so missing files are listed along
        // with changed ones.
        if (file.resType == resType && ReadAsTheGame(path) != file.bytes) paths += path + "\n";
    }
    return paths;
}

void Session::ExpectCurrent(const Pack::GameBuild& build, const std::vector<std::string>& resTypes) const
{
    // Loads the packages anew, so that the files are read from what is on the disk now.
    Packs().InitDZ(true);
    EXPECT_EQ(WrongFiles(build, "cbin"), "") << Faults();
    for (const std::string& resType : build.resTypes) {
        const bool isInstalled = std::ranges::count(resTypes, resType) > 0;
        // Types that aren't listed must have no version: with {"base"} for build 1.0.1, "base" has
        // to be at 1.0.1 and "ext_0" at "". So a pack left over by mistake fails, too.
        EXPECT_EQ(VersionOf(resType), isInstalled ? build.info.version : "") << resType << "\n" << Faults();
        if (isInstalled) EXPECT_EQ(WrongFiles(build, resType), "") << Faults();
    }
}
