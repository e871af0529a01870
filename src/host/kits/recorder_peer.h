#pragma once

#include "host/sound/sound_sink.h"

#include <cstdint>
#include <memory>
#include <string>

namespace host
{

class SdkMediaPeer;

/// The phone's screen recorders: "com.kerrow.QXV1.ScreenShot" and the platform kit's own. They keep order and write the
/// game's sound; no video is written. The editor "com.kerrow.QXV1.VideoEditoUtils" succeeds at everything.
class RecorderPeer
{
public:
    static std::shared_ptr<RecorderPeer> Define();  // takes the place of the one before
    static void AnswerOn(SdkMediaPeer& kit);        // the platform kit's command "initGameVoice"

    enum Code : int { Success = 0, CaptureWithoutSetup = -10, RecordWithoutCapture = -11, AlreadyRecording = -12 };

    std::string soundFile;  // where the sound goes, set before it is announced; nowhere when empty
    int startResult = 0;    // of the next recordings, when all else is in order

    bool isSetUp = false, isCapturing = false, isRecording = false, isPaused = false;
    int sampleRate = 0, channels = 0;
    int64_t soundFrames = 0;

private:
    int StartRecord();
    int StopRecord();
    void InitSound(int rate, int channelCount, int bits);
    void PushSound(const std::string& bytes, int size);

    std::unique_ptr<WavSink> sound;
};

}
