/*
 * Drives the platform kit's recorder with JSON commands that all go through one kit function, and
 * decides where videos are kept. Names of videos are resolved against a folder that InitPath
 * builds up. Sound takes a path of its own: InitGameVoice announces the format, StartPushGameVoice
 * starts the feeder, and CommonUpdate then sends what the feeder reads until the feeder is
 * stopped.
 */
#include "platform/screenrecord/screen_recording_manager.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "effects/manager/camera_effect_manager.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "platform/kit/rer_e3d.h"

#include <filesystem>

namespace Draxen::Manager
{

namespace fs = std::filesystem;
using KrHubSdk::RerE3d;

const std::string& ScreenRecordingManager::Folder() const
{
    return folderPath.empty() ? Utility::PUtil::persistentDataPath() : folderPath;
}

void ScreenRecordingManager::InitPath(std::string_view folderName, std::string_view specificBasePath)
{
    // An empty name changes nothing. Without a base path the name is added to the current folder,
    // so "a" and then "b" give a/b below the writable folder; a base path replaces what was built
    // up before.
    if (!folderName.empty()) folderPath = Format("{0}/{1}", specificBasePath.empty() ? Folder() : specificBasePath, folderName);
}

std::string ScreenRecordingManager::StartRecord(const std::string& resName, std::string_view startRecordJson)
{
    fs::create_directories(Folder());
    const std::string path = Folder() + "/" + resName;
    // The caller's members are kept and the output path is added. No methodId is set here, unlike
    // in the voice commands.
    RerE3d::krExtendFunc(Json::Object(Json::Parse(startRecordJson).Members()).Set("fileOutput", path).Write());
    return path;
}

void ScreenRecordingManager::DeleteScreenRecordFile(const std::string& resName, const std::string& specificPath)
{
    // True only if a file was really removed. An empty folder is refused, as the path would
    // otherwise start at the root of the file system.
    const auto deleteIn = [&](const std::string& folder) {
        const std::string path = folder + "/" + resName;
        return !folder.empty() && fs::is_regular_file(path) && fs::remove(path);
    };
    // The own folder is tried only if the given one had no such file, so one call removes at most
    // one file.
    if (!deleteIn(specificPath)) deleteIn(Folder());
}

void ScreenRecordingManager::StartRecordingTexture()
{
    GameLog::Debug("Screen recording: start recording texture");  // the kit takes the picture by itself
}

void ScreenRecordingManager::StopRecordingTexture()
{
    GameLog::Debug("Screen recording: stop recording texture");
    AppFacade::cameraEffectManager->SetTarnLiveRecordState(false);
}

void ScreenRecordingManager::InitGameVoice()
{
    // The rate is a divisor and must not be 0. At 48000 the poll value is 2048000 / 48000 = 42,
    // the rest being dropped, and the size is 192000 times the channel count.
    constexpr int SizeCoefficient = 4, PollRateCoefficient = 2048000;
    const int rate = voice.ChooseRate();
    const std::string command = Json::Object({{"methodId", "initGameVoice"},
                                              {"channels", GameVoiceFeeder::ChannelCount},
                                              {"bitsPerSample", GameVoiceFeeder::BitsPerSample},
                                              {"audioSampleRate", rate},
                                              {"optionalSize", rate * GameVoiceFeeder::ChannelCount * SizeCoefficient},
                                              {"optionalAudioPollRateMs", PollRateCoefficient / rate}})
                                    .Write();
    GameLog::Debug("Screen recording InitGameVoice, json:{0}", command);
    RerE3d::krExtendFunc(command);
}

void ScreenRecordingManager::StartPushGameVoice()
{
    if (voice.isRunning()) return;
    GameLog::Debug("Screen recording: start push game voice");
    voice.Start();
}

void ScreenRecordingManager::StopPushGameVoice()
{
    if (!voice.isRunning()) return;
    GameLog::Debug("Screen recording: stop push game voice");
    voice.Stop();
}

void ScreenRecordingManager::CommonUpdate()
{
    if (!voice.isRunning()) return;
    // The JSON holds just the size; the samples travel beside it as the second argument.
    const std::string command = Json::Object({{"methodId", "pushGameVoiceData"}, {"size", voice.ReadFrame()}}).Write();
    GameLog::Debug("Screen recording pushGameVOice, json:{0}", command);
    RerE3d::krExtendFunc(command, voice.samples);
}

void ScreenRecordingManager::Destroy()
{
    voice.Stop();
    // Later recordings land in the writable folder itself until InitPath is called again.
    folderPath.clear();
}

void ScreenRecordingManager::Describe(TypeBuilder<ScreenRecordingManager>& t)
{
    using Self = ScreenRecordingManager;
    t.Name("Draxen.Manager.ScreenRecordingManager").Base<DZ::Core::BaseManager>();
    t.Method("InitPath", &Self::InitPath);
    t.Method("StartRecord", &Self::StartRecord);
    t.Method("DeleteScreenRecordFile", &Self::DeleteScreenRecordFile);
    t.Method("StartRecordingTexture", &Self::StartRecordingTexture);
    t.Method("StopRecordingTexture", &Self::StopRecordingTexture);
    t.Method("InitGameVoice", &Self::InitGameVoice);
    t.Method("StartPushGameVoice", &Self::StartPushGameVoice);
    t.Method("StopPushGameVoice", &Self::StopPushGameVoice);
}

static const Registered<ScreenRecordingManager> registered;

}
