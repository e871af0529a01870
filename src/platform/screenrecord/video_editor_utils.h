/*
 * Declares the singleton through which the game orders video editing on Android. A job's code
 * comes back at once as the return value; three events repeat it later for listeners, while
 * separate events stand for a transcoding's progress and outcome. Private helpers share one Java
 * object and one way to raise an event chosen by member pointer.
 */
#pragma once

#include "core/singleton.h"
#include "host/kits/java.h"
#include "host/object/event.h"
#include "host/scene/routine.h"

namespace Kerrow::QXV1::ScreenShot
{

/// Cuts, joins and transcodes videos with the phone's editor. Results are its codes.
class VideoEditorUtils : public Draxen::Utility::Singleton<VideoEditorUtils>
{
public:
    using Paths = std::vector<std::string>;

    static VideoEditorUtils& Inst();

    Event<int> onTrimAction, onMergeVideoListAction, onGetCoverAction;  // repeat the result one frame later
    Event<int> onTranscodeCompleted;
    Event<double> onTranscodeProgress;
    Event<> onTranscodeFailed, onTranscodeCanceled;

    int Trim(std::string_view fileInput, std::string_view fileOutput, int start, int end);
    int MergeVideoList(const Paths& videos, std::string_view fileOutput, int flag);
    int GetCover(std::string_view videoPath, std::string_view imagePath, float scale, int mode);
    int AddAudio(std::string_view inputVideoFile, std::string_view inputAudioFile, std::string_view outFile);
    int MixAudio(std::string_view inputVideoFile, std::string_view inputAudioFile, std::string_view savePath, double videoVolume,
                 double audioVolume, int64_t startTime, int64_t endTime, bool loop, bool isVolumeRatio, double videoVolumeRatio,
                 double audioVolumeRatio);
    int TransCodeVideoByMediaCodec(std::string_view refFilePath, const Paths& inFiles, const Paths& outFiles, int logLevel);

private:
    using ResultEvent = Event<int> VideoEditorUtils::*;

    const JavaObject& Editor();
    // Takes a pointer to the event member, so one body serves three jobs, and returns `result`
    // unchanged so that they can return it directly.
    int Report(ResultEvent event, int result);
    Routine RaiseNextFrame(ResultEvent event, int result);

    // Empty until Editor() is first called.
    JavaObject m_AndroidObj;
};

}
