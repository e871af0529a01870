#pragma once

#include "app/base_manager.h"
#include "audio/music/singing/musician_singer_helper.h"
#include "audio/music/singing/singer_frame_mix.h"
#include "net/web_result_base.h"

#include <fstream>

namespace Draxen::Manager
{

/// Lets players sing along to a performance: takes its sound into the voice room, and keeps songs and recorded vocals.
/// The two ways into the room share one capture, so stopping either ends the sound of both. Delays are 0 to 2 seconds.
class SingerManager : public DZ::Core::BaseManager
{
public:
    static constexpr float MAX_RECORD_STREAM_MIX_BGM_DELAY = 2;

    ~SingerManager() override;

    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;

    // ---- the capture
    void SetPushSubStreamVolRatio(float ratio);
    void SetMuteMusicianDspOutput(bool mute);  // the player doesn't hear the instruments directly
    int GetFmodSampleRate() const;
    bool ReleaseMusicianDspOutputBuffer();
    void ReleaseCaptureStreamOutputByteArr() { std::string().swap(captured); }

    // ---- as a stream of its own beside the voice
    bool StartCaptureStreamToSubStream();
    void StopCaptureStreamToSubStream();
    float SetPushStreamToSubStreamDelay(float delay);
    void StartDumpStream();  // writes what is pushed to two files
    void StopDumpStream();

    // ---- mixed into the voice
    bool StartCaptureStreamToFrameCallback();
    void StopCaptureStreamToFrameCallback();
    bool isInCaptureStreamToFrameCallback() const { return mix.isOn(); }
    void SetEnableStreamToRecordCallback(bool enable) { mix.SetEnabled(mix.Record, enable); }
    void SetEnableStreamToPlaybackCallback(bool enable) { mix.SetEnabled(mix.Playback, enable); }
    void SetRecordStreamMixRatio(float srcRatio, float destRatio) { mix.SetRatios(mix.Record, srcRatio, destRatio); }
    void SetPlaybackStreamMixRatio(float srcRatio, float destRatio) { mix.SetRatios(mix.Playback, srcRatio, destRatio); }
    float SetRecordStreamMixBgmDelay(float delay);
    void AdjustFrameCallbackFomat();  // asks the kit for frames in the capture's format
    void ReleaseFrameStreamBuffer() { mix.ReleaseBuffers(); }

    // ---- songs and vocals (singer_manager_songs.cpp). What can't be read or downloaded is an empty text.
    bool SaveSongLocal(std::string_view fileName, std::string_view content);
    void DeleteSongLocal(std::string_view fileName);
    std::string LoadSongLocal(std::string_view fileName) const;
    void SaveSongRemote(std::string token, std::string content, DraXen::Http::ResultCallback onComplete,
                        DraXen::Http::ProgressCallback onProgress);
    void LoadSongRemote(const std::string& url, bool force, Callback<void(const std::string&)> onComplete,
                        DraXen::Http::ProgressCallback onProgress);
    bool SaveVocalLocal(const std::string& path, std::string_view content);  // both in Base64
    std::string LoadVocalLocal(const std::string& path) const;

    // ---- the melody
    std::vector<int> LoadMML(std::string_view mmlStr);  // returns its tempos
    /// By the score's own tempos: `bpm` has no effect.
    std::optional<Musician::MusicianSingerHelper::Melody> GetMMLNoteInfosWithBpm(int bpm) { return score.ConvertToSingerInfo(); }
    void ClearMML() { score.Clear(); }
    void ReleaseMMLHelperMemory() { score.ReleaseMemory(); }

    static void Describe(TypeBuilder<SingerManager>& t);

private:
    void PushMusicianStreamToKallix();
    void PushMusicianStreamToFrameCallback();

    std::string captured;  // on its way to the kit

    bool isPushing = false;
    float pushDelay = 0;
    int64_t lastPushTime = 0;  // ticks of `Clock`; it lies ahead during the delay
    std::ofstream dumps[2];

    Musician::SingerFrameMix mix;
    bool isMixSet = false;  // the kit knows it
    float recordDelay = 0;

    Musician::MusicianSingerHelper score;
};

}
