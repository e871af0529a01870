/*
 * Carries the sound of the instruments from the capture to the voice kit in two ways: pushed as a
 * separate stream, or mixed into the kit's frames by SingerFrameMix. The start methods switch a
 * way on, and CommonUpdate then moves the sound along for each way that is on. Init gives the kit
 * a pointer to mix, which Destroy or the destructor takes back before the object goes. The
 * remaining methods set volumes and delays, write dumps and pass scores on to the melody helper.
 */
#include "audio/music/singing/singer_manager.h"

#include "app/app_facade.h"
#include "audio/music/singing/musician_singer_dsp_helper.h"
#include "audio/voice/kallix_sdk_manager.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "platform/voice/kallix_sdk_define.h"
#include "platform/voice/kallix_sdk_wrapper.h"

namespace Draxen::Manager
{

using Capture = Musician::MusicianSingerDspHelper;

namespace
{

float ValidDelay(float seconds)
{
    // What isn't above 0, NaN included, becomes 0, and 5 becomes 2.
    return seconds > 0 ? std::min(seconds, SingerManager::MAX_RECORD_STREAM_MIX_BGM_DELAY) : 0;
}

int64_t ToTicks(float seconds)
{
    return static_cast<int64_t>(seconds * Clock::TicksPerSecond);
}

int CalByteLenFromAudioTime(int64_t ticks)
{
    constexpr int64_t Longest = 60 * Clock::TicksPerSecond;  // more than the capture holds
    // Rounds up in samples and multiplies by channels and bytes only afterwards, so that a read
    // doesn't split a sample. At a rate of 44100, a millisecond is 44.1 samples and counts as 45.
    const int64_t samples =
        (std::min(ticks, Longest) * Capture::getSampleRate() + Clock::TicksPerSecond - 1) / Clock::TicksPerSecond;
    return static_cast<int>(samples) * Capture::CHANNEL_CNT * Capture::SAMPLE_SIZE;
}

bool StartCapture()
{
    Capture::Inst().StartCaptureStream();
    // Success is judged by the state after the call, which itself reports nothing here.
    if (!Capture::Inst().isCaptureStreaming()) GameLog::DevError("try start capture musician output stream failed");
    return Capture::Inst().isCaptureStreaming();
}

}

SingerManager::~SingerManager()
{
    // If Destroy hasn't run, the kit would otherwise keep a pointer to a mix that no longer
    // exists.
    if (isMixSet) KallixSdk::AudioFrameObserver::SetMix(nullptr);
}

void SingerManager::Init()
{
    KallixSdk::AudioFrameObserver::SetMix(&mix);
    isMixSet = true;
}

void SingerManager::Destroy()
{
    // The exchange keeps a second Destroy, or the destructor after it, from removing a mix that
    // someone else has set since.
    if (std::exchange(isMixSet, false)) KallixSdk::AudioFrameObserver::SetMix(nullptr);
    mix.Stop(0);
    isPushing = false;
    StopDumpStream();
    Capture::Inst().StopCaptureStream();

    // as the next scripts expect them
    SetMuteMusicianDspOutput(false);
    SetPushSubStreamVolRatio(1);
    pushDelay = recordDelay = 0;
    for (const auto way : {mix.Record, mix.Playback}) {
        mix.SetEnabled(way, true);
        mix.SetRatios(way, 1, 1);
    }
}

void SingerManager::CommonUpdate()
{
    if (isPushing) {
        try {
            PushMusicianStreamToKallix();
        } catch (const std::exception& error) {
            // The error ends here, so the other way below still gets its sound in this update.
            GameLog::Error("PushMusicianStreamToKallix exception:{0}", error.what());
        }
    }
    if (mix.isOn()) PushMusicianStreamToFrameCallback();
}

void SingerManager::SetPushSubStreamVolRatio(float ratio)
{
    Capture::Inst().pushStreamVolRatio = ratio;
}

void SingerManager::SetMuteMusicianDspOutput(bool mute)
{
    Capture::Inst().muteDspOutput = mute;
}

int SingerManager::GetFmodSampleRate() const
{
    return Capture::getSampleRate();
}

bool SingerManager::ReleaseMusicianDspOutputBuffer()
{
    return Capture::Inst().ReleaseOutputBuffer();
}

float SingerManager::SetPushStreamToSubStreamDelay(float delay)
{
    // Returns the delay as limited. It counts from the next start, where lastPushTime is computed
    // from it.
    return pushDelay = ValidDelay(delay);
}

bool SingerManager::StartCaptureStreamToSubStream()
{
    if (!StartCapture()) return false;
    isPushing = true;
    lastPushTime = Clock::Now() + ToTicks(pushDelay);
    return true;
}

void SingerManager::StopCaptureStreamToSubStream()
{
    Capture::Inst().StopCaptureStream();  // which drops what it holds
    isPushing = false;
}

/// Reading begins a delay after the capture, and each push takes the sound of the time since the last.
void SingerManager::PushMusicianStreamToKallix()
{
    const int64_t now = Clock::Now();
    Audio::AudioStreamBuffer* const ring = Capture::Inst().outputBuffer();
    // During the delay lastPushTime stays untouched. With a delay of 0.5 s and an update 0.52 s
    // after the start, the first read takes 0.02 s of sound, and the rest stays in the ring as the
    // lag.
    if (now < lastPushTime || !ring) return;
    // The time moves on even if the ring gives less than was asked for, so a shortage isn't
    // requested again later.
    const int count = ring->ReadByteArr(captured, CalByteLenFromAudioTime(now - std::exchange(lastPushTime, now)));
    if (count == 0) return;

    for (std::ofstream& dump : dumps) {
        if (dump.is_open()) dump.write(captured.data(), count);
    }
    // The fourth argument counts the samples of all channels together. Only the first count bytes
    // of the buffer belong to this push.
    AppFacade::kallixSdkManager->PushExternalSubStreamAudioFrame(
        Capture::CHANNEL_CNT, Capture::getSampleRate(), Capture::SAMPLE_SIZE, count / Capture::SAMPLE_SIZE, captured.data(),
        std::string_view(captured).substr(0, count), now);
}

void SingerManager::StartDumpStream()
{
    // A dump that is already running keeps its files.
    if (dumps[0].is_open()) return;
    const std::string path = Format("{0}/RemoteSound/{1}.pcm", Utility::PUtil::persistentDataPath(), Clock::Now());
    Utility::FileUtil::CreateParentDirectory(path);
    dumps[0].open(path, std::ios::binary);
    dumps[1].open(path + "2", std::ios::binary);
    if (dumps[0].is_open() && dumps[1].is_open()) return;
    // Both files or neither: one that did open is closed again before the throw.
    StopDumpStream();
    throw std::runtime_error("can't write " + path);
}

void SingerManager::StopDumpStream()
{
    // Closing a stream that isn't open merely sets its fail state, which the next successful open
    // clears.
    for (std::ofstream& dump : dumps) dump.close();
}

float SingerManager::SetRecordStreamMixBgmDelay(float delay)
{
    return recordDelay = ValidDelay(delay);
}

bool SingerManager::StartCaptureStreamToFrameCallback()
{
    if (!StartCapture()) return false;
    // The mix is switched on only once the capture runs. The delay is fixed here, so a later
    // change leaves the lag of this run as it is.
    mix.Start(ToTicks(recordDelay));
    return true;
}

void SingerManager::StopCaptureStreamToFrameCallback()
{
    Capture::Inst().StopCaptureStream();
    // The sent frames lag behind the capture, so they are mixed for that much longer to play out
    // what is buffered. After a stop at 10 s with a delay of 1 s, they end at 11 s.
    mix.Stop(ToTicks(recordDelay));
}

void SingerManager::PushMusicianStreamToFrameCallback()
{
    // This overwrites what the push filled in earlier in the same update, so neither way can count
    // on the buffer's contents between calls.
    const int count = Capture::Inst().PullDspOutputData(captured);
    mix.Feed(std::string_view(captured).substr(0, count));
}

void SingerManager::AdjustFrameCallbackFomat()
{
    using KallixSdk::KallixSdkWrapper;
    // The mix writes into the frames, so reading alone wouldn't do. With equal rates, a frame of
    // 480 samples takes exactly 480 from the buffer.
    constexpr int Mode = KallixSdk::KallixSdkDefine::KALLIX_FRAME_CALLBACK_READ_WRITE_MODE;
    KallixSdkWrapper::SetRecordingAudioFrameParameters(Capture::CHANNEL_CNT, Capture::getSampleRate(), Mode);
    KallixSdkWrapper::SetPlaybackAudioFrameParameters(Capture::CHANNEL_CNT, Capture::getSampleRate(), Mode);
}

std::vector<int> SingerManager::LoadMML(std::string_view mmlStr)
{
    score.LoadMML(mmlStr);
    // The score stays loaded after this, for GetMMLNoteInfosWithBpm to convert.
    return score.tempoSet();
}

void SingerManager::Describe(TypeBuilder<SingerManager>& t)
{
    t.Name("Draxen.Manager.SingerManager").Base<DZ::Core::BaseManager>();
    // Without a setter: the state changes only through the start and stop methods and Destroy.
    t.Property("isInCaptureStreamToFrameCallback", &SingerManager::isInCaptureStreamToFrameCallback, nullptr);
    t.Method("SetPushSubStreamVolRatio", &SingerManager::SetPushSubStreamVolRatio);
    t.Method("SetMuteMusicianDspOutput", &SingerManager::SetMuteMusicianDspOutput);
    t.Method("GetFmodSampleRate", &SingerManager::GetFmodSampleRate);
    t.Method("ReleaseMusicianDspOutputBuffer", &SingerManager::ReleaseMusicianDspOutputBuffer);
    t.Method("ReleaseCaptureStreamOutputByteArr", &SingerManager::ReleaseCaptureStreamOutputByteArr);
    t.Method("StartCaptureStreamToSubStream", &SingerManager::StartCaptureStreamToSubStream);
    t.Method("StopCaptureStreamToSubStream", &SingerManager::StopCaptureStreamToSubStream);
    t.Method("SetPushStreamToSubStreamDelay", &SingerManager::SetPushStreamToSubStreamDelay);
    t.Method("StartDumpStream", &SingerManager::StartDumpStream);
    t.Method("StopDumpStream", &SingerManager::StopDumpStream);
    t.Method("StartCaptureStreamToFrameCallback", &SingerManager::StartCaptureStreamToFrameCallback);
    t.Method("StopCaptureStreamToFrameCallback", &SingerManager::StopCaptureStreamToFrameCallback);
    t.Method("SetEnableStreamToRecordCallback", &SingerManager::SetEnableStreamToRecordCallback);
    t.Method("SetEnableStreamToPlaybackCallback", &SingerManager::SetEnableStreamToPlaybackCallback);
    t.Method("SetRecordStreamMixRatio", &SingerManager::SetRecordStreamMixRatio);
    t.Method("SetPlaybackStreamMixRatio", &SingerManager::SetPlaybackStreamMixRatio);
    t.Method("SetRecordStreamMixBgmDelay", &SingerManager::SetRecordStreamMixBgmDelay);
    t.Method("AdjustFrameCallbackFomat", &SingerManager::AdjustFrameCallbackFomat);
    t.Method("ReleaseFrameStreamBuffer", &SingerManager::ReleaseFrameStreamBuffer);
    t.Method("SaveSongLocal", &SingerManager::SaveSongLocal);
    t.Method("DeleteSongLocal", &SingerManager::DeleteSongLocal);
    t.Method("LoadSongLocal", &SingerManager::LoadSongLocal);
    t.Method("SaveSongRemote", &SingerManager::SaveSongRemote, {Value()});
    t.Method("LoadSongRemote", &SingerManager::LoadSongRemote, {Value()});
    t.Method("SaveVocalLocal", &SingerManager::SaveVocalLocal);
    t.Method("LoadVocalLocal", &SingerManager::LoadVocalLocal);
    t.Method("LoadMML", &SingerManager::LoadMML);
    t.Method("GetMMLNoteInfosWithBpm", &SingerManager::GetMMLNoteInfosWithBpm);
    t.Method("ClearMML", &SingerManager::ClearMML);
    t.Method("ReleaseMMLHelperMemory", &SingerManager::ReleaseMMLHelperMemory);
}

static const Registered<SingerManager> registered;

}
