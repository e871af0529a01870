/*
 * Plays two recorders at once: the Java class films with film, and the platform kit's commands
 * film with kitFilm. The Java one wants Setup, StartCapture and StartRecord in this order, and the
 * latter two refuse when the step before is missing. Both share one sound format, which InitSound
 * sets and without which PushSound drops the samples. Handlers that don't hold a peer themselves
 * find the newest one through latest.
 */
#include "host/kits/recorder_peer.h"

#include "host/device/host_paths.h"
#include "host/device/log.h"
#include "host/kits/host_messages.h"
#include "host/kits/java.h"
#include "host/kits/native_libraries.h"
#include "host/kits/sdk_media_peer.h"
#include "host/kits/sdk_peer.h"

#include <algorithm>
#include <filesystem>

namespace host
{

namespace
{

constexpr char RecorderClass[] = "com.kerrow.QXV1.ScreenShot";
// Weak, because the handlers of the Java classes own the peer. Who looks here has to expect that
// it is gone.
std::weak_ptr<RecorderPeer> latest;

void Tell(const char* method, const char* text = "")
{
    HostMessages::Post("ScreenMonoObject", method, text);
}

}

std::shared_ptr<RecorderPeer> RecorderPeer::Define()
{
    const auto peer = std::make_shared<RecorderPeer>();
    latest = peer;
    JavaHost::Define(RecorderClass)
        .AcceptAll()
        .Method("Setup",
                [peer](bool, const std::string& settings) {
                    peer->SetUp(settings);
                    return Success;
                })
        .Method("StartCapture",
                [peer] {
                    // Without Setup this stays false, so a StartRecord that ignores the error is
                    // refused as well.
                    peer->isCapturing = peer->isSetUp;
                    return peer->isSetUp ? Success : CaptureWithoutSetup;
                })
        .Method("StopCapture",
                [peer] {
                    peer->isCapturing = false;
                    return Success;
                })
        .Method("StartRecord", [peer](int, int, int, int, int, int, int, const std::string&, const std::string& name, int, int,
                                      int) { return peer->StartRecord(name); })
        .Method("Stop", [peer](int) { return peer->StopRecord(); })
        .Method("PauseRecord",
                [peer](bool pause) {
                    peer->film.isPaused = pause;
                    return Success;
                })
        .Method("InitGameVoice",
                [peer](int rate, int channels, int bits, int, int) {
                    peer->InitSound(rate, channels, bits);
                    return Success;
                })
        .Method("PushGameVoiceData", [peer](const std::string& bytes, int size) { peer->PushSound(bytes, size, peer->film); })
        .Method("SetTextureRecord", [peer](bool, int, int, int id, bool, bool, int) { peer->UseTexture(id); })
        .Method("UnInit", [peer] {
            // The film is stopped before the flags fall and the picture returns from a texture to
            // the screen.
            peer->StopRecord();
            peer->isSetUp = peer->isCapturing = false;
            peer->film.UseScreen();
        });

    // The platform kit's recorder gets the same sound in its own words. Byte arrays travel as text.
    JavaHost::Define(SdkPeer::PluginClass).Method("krExtendFunc", [peer](const std::string& text, const std::string& bytes) {
        const Json command = Json::Parse(text);
        // Other commands pass without effect. The samples go to kitFilm here, while
        // PushGameVoiceData feeds film.
        if (command.Text("methodId") == "pushGameVoiceData") peer->PushSound(bytes, command.Int("size"), peer->kitFilm);
    });
    return peer;
}

void RecorderPeer::DefinePictures()
{
    NativeLibraries::Define("ScreenShot").Function("SetEngineVulkanImage", [](void* image) {
        // The peer is looked up at each call, so the function serves the one defined last. The
        // pointer's own value is the handle.
        if (const auto peer = latest.lock()) peer->UseTexture(reinterpret_cast<intptr_t>(image));
    });
}

void RecorderPeer::UseTexture(int64_t handle)
{
    film.UseTexture(Texture::WithNativeHandle(handle));
}

void RecorderPeer::SetUp(const std::string& settings)
{
    isSetUp = true;
    // Without "recordDir" the films go to the persistent data path.
    folder = Json::Parse(settings).Text("recordDir", HostPaths::persistentDataPath());
}

/// Returns whether it runs. The reason why not stands in the log.
static bool Start(FilmRecorder& film, const std::string& path)
{
    try {
        film.Start(path);
    } catch (const std::runtime_error& e) {
        Log::Write(LogType::Error, std::string("can't film: ") + e.what());
    }
    // Both callers make sure first that no film is running, so true means that this one has begun.
    return film.isRunning();
}

int RecorderPeer::StartRecord(const std::string& name)
{
    // The first reason that applies is returned, and these three come before a file is touched.
    if (!isCapturing) return RecordWithoutCapture;
    if (film.isRunning()) return AlreadyRecording;
    if (startResult != Success) return startResult;
    // "clip" becomes "clip.mp4", while "clip.mov" stays as it is.
    const std::string file = std::filesystem::path(name).has_extension() ? name : name + ".mp4";
    // A name that fails the check starts no film. It gives the same result as a file that can't be
    // written, but only the latter is logged.
    if (!HostPaths::StaysBelow(file) || !Start(film, folder + '/' + file)) return CantWrite;
    Tell("OnStartRecord");
    return Success;
}

int RecorderPeer::StopRecord()
{
    // Closes the sound file's sink. Samples pushed later are still counted and passed on, but
    // reach no sound file until InitGameVoice comes again.
    sound = nullptr;
    // An error is told first, and "OnStopRecord" follows in either case. The result returned below
    // doesn't depend on it.
    film.Stop([](const std::string& error) {
        if (!error.empty()) Tell("OnErrorRecord", error.c_str());
        Tell("OnStopRecord");
    });
    return Success;
}

// ---- The platform kit's recorder

void RecorderPeer::AnswerOn(SdkMediaPeer& kit)
{
    kit.On("initGameVoice", "", 0, {[](SdkMediaPeer&, const Json& command) {  // the sound follows at once
               // Goes through the Java class, so the kit's command ends in the same handler and
               // sets the same format for both recorders.
               JavaObject(RecorderClass)
                   .Call<int>("InitGameVoice", command.Int("audioSampleRate"), command.Int("channels"),
                              command.Int("bitsPerSample"), command.Int("optionalSize"), command.Int("optionalAudioPollRateMs"));
               return Json();
           }});
    kit.On("startRecord", "", 0, {[](SdkMediaPeer&, const Json& command) {
               const auto peer = latest.lock();
               return peer ? peer->StartKitFilm(command.Text("fileOutput")) : Json();
           }});
    kit.On("stopRecord", "", 0, {[](SdkMediaPeer& kit, const Json&) {
               // The empty answer below is not the result; StopKitFilm sends that once the film
               // has stopped.
               if (const auto peer = latest.lock()) peer->StopKitFilm(kit);
               return Json();
           }});
}

Json RecorderPeer::StartKitFilm(const std::string& path)
{
    // Read from the left: a running film is refused, and only otherwise is a start tried. Unlike
    // StartRecord, this asks for neither Setup nor StartCapture.
    const int result = kitFilm.isRunning() ? AlreadyRecording : Start(kitFilm, path) ? Success : CantWrite;
    return Json::Object({{"methodId", "startRecord"}, {"result", result}});
}

void RecorderPeer::StopKitFilm(SdkMediaPeer& kit)
{
    // The kit is held weakly, since it may be gone when the film has stopped; then nobody is told.
    kitFilm.Stop([kit = kit.weak_from_this()](const std::string& error) {
        const int result = error.empty() ? Success : CantWrite;
        if (const auto peer = kit.lock()) peer->Send(Json::Object({{"methodId", "stopRecord"}, {"result", result}}));
    });
}

// ---- The game's sound

void RecorderPeer::InitSound(int rate, int channelCount, int bits)
{
    constexpr int SampleBits = 16;
    // Checked before anything is changed, so after the exception the earlier format still holds.
    if (rate < 1 || channelCount < 1 || bits != SampleBits)
        throw JavaException("java.lang.IllegalArgumentException: InitGameVoice");
    sampleRate = rate;
    channels = channelCount;
    // A new announcement starts the count again and replaces the sink of the one before.
    soundFrames = 0;
    sound = soundFile.empty() ? nullptr : std::make_unique<WavSink>(soundFile);
    if (sound) sound->Begin(rate, channelCount);
}

void RecorderPeer::PushSound(const std::string& bytes, int size, FilmRecorder& receiver)
{
    if (channels == 0) return;  // not announced
    const size_t frameSize = sizeof(int16_t) * channels;
    // Whole frames only, from the smaller of the two sizes: with two channels a frame has 4 bytes,
    // so 1026 bytes give 256 frames and the last 2 are left out. A negative size counts as 0.
    const size_t frames = std::min(bytes.size(), static_cast<size_t>(std::max(size, 0))) / frameSize;
    soundFrames += static_cast<int64_t>(frames);
    // Cut once for both, so the sound file and the film receive the same samples.
    const std::string samples = bytes.substr(0, frames * frameSize);
    if (sound) sound->Write(samples);
    receiver.AddSound(samples, sampleRate, channels);
}

}
