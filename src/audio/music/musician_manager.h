#pragma once

#include "app/base_manager.h"
#include "host/maths/vectors.h"

#include <memory>
#include <mutex>
#include <thread>

namespace Draxen::Musician
{
class MusicianPlayer;
class MusicianPlayerInst;
}

namespace Draxen::Manager
{

/// A score, measured without playing it.
struct MMLInfo : Shared {
    float duration = 0;  // seconds
    int noteArea = 0;    // a bit for each octave with a note
    int maxNoteStep = 0, minNoteStep = 0;

    static void Describe(TypeBuilder<MMLInfo>& t);
};

/// Makes performances and advances them, and stores scores. Where the settings ask for it a worker advances them too, so that
/// notes sound on time whatever the frame rate.
class MusicianManager : public DZ::Core::BaseManager
{
public:
    using MusicianPlayer = Musician::MusicianPlayer;

    MusicianManager();
    ~MusicianManager() override;

    void Destroy() override;
    void CommonUpdate() override;

    // Null for an unknown instrument. A player is advanced until it is killed.
    Held<MusicianPlayer> CreateMusicianBind(int instrument, std::string_view soundSrc, uint32_t entId);
    Held<MusicianPlayer> CreateMusicianAt(int instrument, std::string_view soundSrc, Vector3 pos);
    void ReleaseMusician(const MusicianPlayer& player);

    Held<MMLInfo> GetMMLInfo(std::string_view mmlCode) const;
    void SetEnableFrameLog(bool enable);  // logs the times between advances

    // ---- stored scores (musician_manager_scores.cpp)
    static constexpr int RESULT_OK = 0, RESULT_ERR = 1;
    using ScoreCallback = Callback<void(std::string text, int instrumentId, float length, int64_t creatorGbId)>;

    /// Uploads it, enciphered. A negative length is measured. The callback gets the service's answer, or the error.
    void SaveMusic(std::string_view fileName, std::string_view content, int instId, std::string token, float length,
                   int64_t creatorGbId, Callback<void(int result, std::string message)> callback);
    /// Scores are cached by the last segment of their address.
    void LoadMusic(const std::string& url, ScoreCallback cbSuccess, Callback<void()> cbFailed);

    // One unfinished score for each player.
    void SaveTempText(std::string_view gbId, std::string_view text);
    std::string LoadTempText(std::string_view gbId) const;
    void ClearTempText(std::string_view gbId);

    static void Describe(TypeBuilder<MusicianManager>& t);

private:
    Held<MusicianPlayer> Keep(Held<MusicianPlayer> player);
    void Start();
    void Advance();  // on either thread, once in an interval at most
    bool IsAnyPlaying() const;
    void DumpFrameTimes();

    std::vector<Held<MusicianPlayer>> musicians;
    bool isStarted = false;
    int updateInterval = 100;  // ms; fixed while the worker runs
    int64_t lastRecordTime = 0;

    // Shared with the worker. The lock is taken before that of a performance.
    std::mutex lock;
    std::vector<std::shared_ptr<Musician::MusicianPlayerInst>> performances;
    int64_t lastDoUpdateTime = 0;
    bool enableRecordFrameTime = false;
    std::vector<int64_t> frameTimeRecord;  // ms

    std::jthread worker;  // last: it is joined before anything else goes
};

}
