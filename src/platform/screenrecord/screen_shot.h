#pragma once

#include "core/names.h"
#include "host/object/event.h"
#include "host/scene/routine.h"

#include <optional>
#include <string>

namespace Kerrow::QXV1::ScreenShot
{

enum class RecordType : int { GameRecord_Unknown = -1, GameGlobal_Record, GameHighlight_Record, GameDeathReplay_Record };
enum class GameRecordQuality : int { RecordQuality_High = 1, RecordQuality_Medium, RecordQuality_Low, RecordQuality_Custom = 8 };
enum class EnumScreenShotErrorCode : int { ProjectPermissionError, OtherError };

/// What a recording is about. Times are milliseconds.
struct RecordRequest {
    RecordType recordType = RecordType::GameGlobal_Record;
    int roomId = 0, heroid = 0, battle = 0;
    std::string chineaseName, englishName;
    int startDelta = 0, endDeltaTime = 0, combotime = 0, cacheTime = 0;
};

/// Records the screen or a texture, with the game's sound, into a video file. Results are the recorder's codes, 0 for success.
/// The order is `Setup`, settings, `StartCapture`, `StartRecord`, and back. A back end ignores the settings that it lacks.
class ScreenShot : public Shared
{
public:
    static ScreenShot& Inst();

    Event<> onScreenVideoStart, onScreenStop;
    Event<EnumScreenShotErrorCode> onScreenError;
    Event<std::string_view> onGameRecordStateCode;

    int Setup(std::string_view initJson);  // until `UnInit`, later calls repeat the first one's result
    virtual int StartCapture() = 0;
    virtual int StartRecord(const RecordRequest& request) = 0;
    virtual void PauseRecord(bool enable) {}
    virtual int StopRecord(RecordType recordType) = 0;
    virtual void StopCapture() = 0;
    void UnInit();
    virtual int CommandExecute(std::string_view json) = 0;

    // ---- The picture.
    virtual void SetQuality(GameRecordQuality quality, int width, int height, int fps, int64_t vbrKbs) = 0;
    virtual void SetTexture(Ref<Texture> texture, bool horizontalRotate, bool verticalRotate, int rotate, bool copyTexture) = 0;
    virtual void SetNewPermissionPolicyEnable(bool enable) {}
    virtual void SetCoverSetting(std::string_view coverPath, float coverScale, int coverImageMode) {}
    virtual void SetWaterMark(bool enableWater, std::string_view waterPath, int waterWidth, int offsetLeftTopX,
                              int offsetLeftTopY, int locationBase)
    {}
    virtual void SetRecordRect(bool enable, float left, float top, float right, float bottom) {}
    virtual void SetLut(std::string_view lutPath, int lutLevel) {}
    virtual void SetIFrameInterval(float iFrameInterval) {}
    virtual void SetRGBARecord() {}
    virtual void PushRGBAData(std::string_view data) {}

    // ---- The sound.
    virtual void InitGameVoice(int audioSample, int channels, int bitsPerSample, int optionalSize,
                               int optionalAudioPollRateMs) = 0;
    virtual void EnableRecordAudio(bool enable) {}
    virtual void EnableAudioPlaybackCapture(bool enable) {}
    virtual void PushGameVoiceData(std::string_view voiceData, int size) {}
    virtual void PushGameVoiceData(void* samples, int size) {}

    // No recorder has these.
    void SetCacheTime(int cacheTime) {}
    void EnableCloudStorage(bool enable, std::string_view token) {}
    void SetPlayID(std::string_view playID) {}

protected:
    using RenderEvent = void (*)(int id);

    virtual void CheckReleased() const {}
    virtual int Open(std::string_view initJson) = 0;
    virtual void Close() = 0;

    static void Issue(RenderEvent event);
    void StartCopying(Routine routine);  // in place of the one that runs
    void StopCopying();

private:
    std::optional<int> setupResult;
    RoutineRef copying;
};

}
