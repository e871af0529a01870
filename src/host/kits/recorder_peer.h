#pragma once

#include "host/kits/film_recorder.h"
#include "host/sound/sound_sink.h"

#include <cstdint>
#include <memory>
#include <string>

namespace host
{

class Json;
class SdkMediaPeer;

/// The phone's screen recorders: "com.kerrow.QXV1.ScreenShot" and the platform kit's own. They refuse calls in the wrong order
/// and write films with the game's sound.
class RecorderPeer
{
public:
    static std::shared_ptr<RecorderPeer> Define();  // takes the place of the one before
    /// The platform kit's commands "initGameVoice", "startRecord" (with "fileOutput") and "stopRecord". The last two are
    /// answered with their "result".
    static void AnswerOn(SdkMediaPeer& kit);
    static void DefinePictures();  // the native library "ScreenShot", one of the standard ones

    enum Code : int {
        Success = 0,
        CantWrite = -2,
        CaptureWithoutSetup = -10,
        RecordWithoutCapture = -11,
        AlreadyRecording = -12
    };

    std::string soundFile;  // takes the sound alone if it is set before "InitGameVoice"
    int startResult = 0;    // what "StartRecord" returns when it is called in the right order

    bool isRecording() const { return film.isRunning(); }
    bool isSetUp = false, isCapturing = false;
    int sampleRate = 0, channels = 0;
    int64_t soundFrames = 0;

private:
    void SetUp(const std::string& settings);
    int StartRecord(const std::string& name);
    int StopRecord();
    void InitSound(int rate, int channelCount, int bits);
    void PushSound(const std::string& bytes, int size, FilmRecorder& film);
    void UseTexture(int64_t handle);
    Json StartKitFilm(const std::string& path);
    void StopKitFilm(SdkMediaPeer& kit);

    std::string folder;
    FilmRecorder film, kitFilm;
    std::unique_ptr<WavSink> sound;
};

}
