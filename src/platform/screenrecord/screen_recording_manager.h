#pragma once

#include "app/base_manager.h"
#include "platform/screenrecord/game_voice_feeder.h"

namespace Draxen::Manager
{

/// Records the screen with the platform kit's recorder, and feeds it the game's sound.
class ScreenRecordingManager : public DZ::Core::BaseManager
{
public:
    void InitPath(std::string_view folderName, std::string_view specificBasePath);          // each call goes one folder deeper
    std::string StartRecord(const std::string& resName, std::string_view startRecordJson);  // returns the video's path
    void DeleteScreenRecordFile(const std::string& resName, const std::string& specificPath);

    void StartRecordingTexture();
    void StopRecordingTexture();

    void InitGameVoice();
    void StartPushGameVoice();
    void StopPushGameVoice();

    void CommonUpdate() override;
    void Destroy() override;

    static void Describe(TypeBuilder<ScreenRecordingManager>& t);

private:
    const std::string& Folder() const;

    std::string folderPath;  // empty: the writable folder itself
    GameVoiceFeeder voice;
};

}
