#pragma once

#include "app/base_manager.h"
#include "net/web_result_base.h"

namespace Draxen::Manager
{

struct KrInfo;

/// Records, sends and plays voice messages through the platform's kit. The scripts compose its commands and get its results.
/// A clip's name must stay within the folder of clips; one that doesn't is a file that can't be read or written.
class KrVoiceManager : public DZ::Core::BaseMonoManager
{
public:
    using ResultAction = Callback<void(std::string name, Held<KrInfo> info)>;

    std::string filePath;                 // of the last clip that was recorded or downloaded
    std::string filePathWithoutFileName;  // the folder of clips

    // Called while the server's switch for shared memory is on; otherwise the scripts' functions of `clientUtils` are.
    ResultAction onRecordFinishedCallBackAction, onUploadFinishedCallBackAction, onTranslateFinishedCallBackAction;
    ResultAction onDownloadFinishedCallBackAction, onPlayFinishedCallBackAction;

    void Init() override;

    // In the formats, {0} stands for the clip's path.
    void StartRecord(std::string_view fileName, std::string_view startRecordJson);
    void StartPlayback(std::string_view fileName, std::string_view startPlayJsonFormat);
    void UploadVoiceFile(std::string_view fileName, std::string_view uploadJsonFormat);

    // Through the game's own file service.
    int UploadVoiceFileToFp(std::string_view fileName, std::string token, DraXen::Http::ResultCallback uploadCompleted);
    void WriteVoiceFileToLocal(std::string_view fileName, std::string_view data);

    std::optional<std::string> GetFilePathByFileName(std::string_view fileName) const;
    bool CheckAndRequestPermission();  // false: it has asked for the microphone
    bool CheckHasMic(const Callback<void()>& action);

    // The platform kit's results.
    void onRecordFinishedExtend(bool success, int errorCode, std::string_view voicePath, float duration,
                                std::string_view errorMsg);
    void onUploadFinishedExtend(bool success, int errorCode, std::string_view key, std::string_view voicePath,
                                std::string_view errorMsg);
    void onDownloadFinishedExtend(bool success, int errorCode, std::string_view key, std::string_view voicePath,
                                  std::string_view errorMsg);
    void onPlayFinishedExtend(bool success, int errorCode, std::string_view voicePath, std::string_view errorMsg);
    void onTranslateFinishedExtend(int errorCode, std::string_view key, std::string_view translatedText,
                                   std::string_view errorMsg);

    static void Describe(TypeBuilder<KrVoiceManager>& t);

private:
    void RememberClip(std::string_view voicePath);

    std::string recordName, playName;
};

}
