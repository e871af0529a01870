#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Records, sends and plays voice messages.
class KrVoiceManager : public DZ::Core::BaseMonoManager
{
public:
    // The platform kit's results.
    // TODO(audio/voice): make a KrInfo of each and pass it to its callback
    void onRecordFinishedExtend(bool success, int errorCode, std::string_view voicePath, float duration,
                                std::string_view errorMsg)
    {}
    void onUploadFinishedExtend(bool success, int errorCode, std::string_view key, std::string_view voicePath,
                                std::string_view errorMsg)
    {}
    void onDownloadFinishedExtend(bool success, int errorCode, std::string_view key, std::string_view voicePath,
                                  std::string_view errorMsg)
    {}
    void onPlayFinishedExtend(bool success, int errorCode, std::string_view voicePath, std::string_view errorMsg) {}
    void onTranslateFinishedExtend(int errorCode, std::string_view key, std::string_view translatedText,
                                   std::string_view errorMsg)
    {}

    static void Describe(TypeBuilder<KrVoiceManager>& t);
};

}
