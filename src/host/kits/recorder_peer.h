#pragma once

#include "host/sound/sound_sink.h"

#include <cstdint>
#include <memory>
#include <string>

namespace host
{

class SdkMediaPeer;

/// The phone's screen recorders: "com.kerrow.QXV1.ScreenShot" and the platform kit's own. They refuse calls in the wrong order
/// and write the game's sound, but no video. Every call of the editor "com.kerrow.QXV1.VideoEditoUtils" succeeds.
class RecorderPeer
{
public:
    static std::shared_ptr<RecorderPeer> Define();  // takes the place of the one before
    static void AnswerOn(SdkMediaPeer& kit);        // the platform kit's command "initGameVoice"

    enum Code : int { Success = 0, CaptureWithoutSetup = -10, RecordWithoutCapture = -11, AlreadyRecording = -12 };

    std::string soundFile;  // takes the sound if it is set before "InitGameVoice"
    int startResult = 0;    // what "StartRecord" returns when it is called in the right order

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
