#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"
#include "platform/screenrecord/game_voice_feeder.h"

namespace Draxen::Manager
{

/// Records the screen, or the game's picture without its interface, with the recording library.
class ScreenShotManager : public DZ::Core::BaseManager
{
public:
    /// The recording begins in the next frame; the callback gets the recorder's code, 0 for success.
    void StartRecord(std::string folderPath, std::string fileName, Callback<void(int)> onStartRecord, bool useRTMode,
                     bool isMuted);
    std::string StopRecord();  // always an empty text
    void PauseRecord();
    void ResumeRecord();

    void CommonUpdate() override;
    void Destroy() override;

    static void Describe(TypeBuilder<ScreenShotManager>& t);

private:
    void SetUp(const std::string& folderPath, bool useRTMode);
    void UseTexture(bool use);
    void FollowCamera();
    Routine BeginNextFrame(std::string fileName, Callback<void(int)> onStartRecord, bool useRTMode, bool isMuted);

    RoutineRef startRecordCoroutine;  // empty between recordings
    GameVoiceFeeder voice;
    bool isPushingVoice = false;
    bool usesTexture = false;  // and not the screen
    Ref<RenderTexture> recordedTexture;
};

}
