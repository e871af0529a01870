#include "host/kits/recorder_peer.h"

#include "host/kits/host_messages.h"
#include "host/kits/java.h"
#include "host/kits/sdk_media_peer.h"
#include "host/kits/sdk_peer.h"

#include <algorithm>

namespace host
{

namespace
{

constexpr char RecorderClass[] = "com.kerrow.QXV1.ScreenShot";

void Tell(const char* method, const char* text = "")
{
    HostMessages::Post("ScreenMonoObject", method, text);
}

}

std::shared_ptr<RecorderPeer> RecorderPeer::Define()
{
    const auto peer = std::make_shared<RecorderPeer>();
    JavaHost::Define(RecorderClass)
        .AcceptAll()
        .Method("Setup",
                [peer](bool, const std::string&) {
                    peer->isSetUp = true;
                    return Success;
                })
        .Method("StartCapture",
                [peer] {
                    peer->isCapturing = peer->isSetUp;
                    return peer->isSetUp ? Success : CaptureWithoutSetup;
                })
        .Method("StopCapture",
                [peer] {
                    peer->isCapturing = false;
                    return Success;
                })
        .Method("StartRecord", [peer](int, int, int, int, int, int, int, const std::string&, const std::string&, int, int,
                                      int) { return peer->StartRecord(); })
        .Method("Stop", [peer](int) { return peer->StopRecord(); })
        .Method("PauseRecord",
                [peer](bool pause) {
                    peer->isPaused = pause;
                    return Success;
                })
        .Method("InitGameVoice",
                [peer](int rate, int channels, int bits, int, int) {
                    peer->InitSound(rate, channels, bits);
                    return Success;
                })
        .Method("PushGameVoiceData", [peer](const std::string& bytes, int size) { peer->PushSound(bytes, size); })
        .Method("UnInit", [peer] { peer->isSetUp = peer->isCapturing = false; });

    JavaHost::Define("com.kerrow.QXV1.VideoEditoUtils")
        .AcceptAll()
        .Method("TransCodeVideoByMediaCodec",
                [](const std::string&, const std::vector<std::string>&, const std::vector<std::string>&, int) {
                    Tell("OnTranscodeProgress", "1");
                    Tell("OnTranscodeCompleted", "0");
                    return Success;
                });

    // The platform kit's recorder gets the same sound in its own words. Byte arrays travel as text.
    JavaHost::Define(SdkPeer::PluginClass).Method("krExtendFunc", [peer](const std::string& text, const std::string& bytes) {
        const Json command = Json::Parse(text);
        if (command.Text("methodId") == "pushGameVoiceData") peer->PushSound(bytes, command.Int("size"));
    });
    return peer;
}

void RecorderPeer::AnswerOn(SdkMediaPeer& kit)
{
    kit.On("initGameVoice", "", 0, {[](SdkMediaPeer&, const Json& command) {  // the sound follows at once
               JavaObject(RecorderClass)
                   .Call<int>("InitGameVoice", command.Int("audioSampleRate"), command.Int("channels"),
                              command.Int("bitsPerSample"), command.Int("optionalSize"), command.Int("optionalAudioPollRateMs"));
               return Json();
           }});
}

int RecorderPeer::StartRecord()
{
    if (!isCapturing) return RecordWithoutCapture;
    if (isRecording) return AlreadyRecording;
    if (startResult != Success) return startResult;
    isRecording = true;
    isPaused = false;
    Tell("OnStartRecord");
    return Success;
}

int RecorderPeer::StopRecord()
{
    if (!isRecording) return Success;
    isRecording = false;
    sound = nullptr;
    Tell("OnStopRecord");
    return Success;
}

void RecorderPeer::InitSound(int rate, int channelCount, int bits)
{
    constexpr int SampleBits = 16;
    if (rate < 1 || channelCount < 1 || bits != SampleBits)
        throw JavaException("java.lang.IllegalArgumentException: InitGameVoice");
    sampleRate = rate;
    channels = channelCount;
    soundFrames = 0;
    sound = soundFile.empty() ? nullptr : std::make_unique<WavSink>(soundFile);
    if (sound) sound->Begin(rate, channelCount);
}

void RecorderPeer::PushSound(const std::string& bytes, int size)
{
    if (channels == 0) return;  // not announced
    const size_t frameSize = sizeof(int16_t) * channels;
    const size_t frames = std::min(bytes.size(), static_cast<size_t>(std::max(size, 0))) / frameSize;
    soundFrames += static_cast<int64_t>(frames);
    if (sound) sound->Write(std::string_view(bytes).substr(0, frames * frameSize));
}

}
