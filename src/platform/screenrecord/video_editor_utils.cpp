/*
 * Hands video jobs to a Java editor object and returns its integer codes to the caller. Trim,
 * MergeVideoList and GetCover pass their code through Report, which also starts a routine that
 * raises the matching event a frame later; the audio and transcoding calls just return theirs.
 * Inst is the entry to use, because Report runs its routines on MonoObject.
 */
#include "platform/screenrecord/video_editor_utils.h"

#include "platform/screenrecord/mono_object.h"

namespace Kerrow::QXV1::ScreenShot
{

VideoEditorUtils& VideoEditorUtils::Inst()
{
    // Brings up the host of the routines first, so that it is there before the first Report.
    MonoObject::Inst();
    return Instance();
}

const JavaObject& VideoEditorUtils::Editor()
{
    // Creates the Java object at the first job and keeps it for later ones.
    if (!m_AndroidObj) m_AndroidObj = JavaObject("com.kerrow.QXV1.VideoEditoUtils");
    return m_AndroidObj;
}

int VideoEditorUtils::Report(ResultEvent event, int result)
{
    MonoObject::Inst().StartRoutine(RaiseNextFrame(event, result));
    return result;
}

Routine VideoEditorUtils::RaiseNextFrame(ResultEvent event, int result)
{
    // Waits one frame, so the caller holds the returned code before a listener hears of it.
    co_await NextFrame{};
    (this->*event).Raise(result);
}

int VideoEditorUtils::Trim(std::string_view fileInput, std::string_view fileOutput, int start, int end)
{
    return Report(&VideoEditorUtils::onTrimAction, Editor().Call<int>("Trim", fileInput, fileOutput, start, end));
}

int VideoEditorUtils::MergeVideoList(const Paths& videos, std::string_view fileOutput, int flag)
{
    return Report(&VideoEditorUtils::onMergeVideoListAction, Editor().Call<int>("MergeVideoList", videos, fileOutput, flag));
}

int VideoEditorUtils::GetCover(std::string_view videoPath, std::string_view imagePath, float scale, int mode)
{
    return Report(&VideoEditorUtils::onGetCoverAction, Editor().Call<int>("GetCover", videoPath, imagePath, scale, mode));
}

int VideoEditorUtils::AddAudio(std::string_view inputVideoFile, std::string_view inputAudioFile, std::string_view outFile)
{
    return Editor().Call<int>("AddAudio", inputVideoFile, inputAudioFile, outFile);
}

int VideoEditorUtils::MixAudio(std::string_view inputVideoFile, std::string_view inputAudioFile, std::string_view savePath,
                               double videoVolume, double audioVolume, int64_t startTime, int64_t endTime, bool loop,
                               bool isVolumeRatio, double videoVolumeRatio, double audioVolumeRatio)
{
    // The two flags go over as 0 or 1, since Java methods are found by their argument types and a
    // bool would ask for another one.
    return Editor().Call<int>("MixAudio", inputVideoFile, inputAudioFile, savePath, videoVolume, audioVolume, startTime, endTime,
                              int{loop}, int{isVolumeRatio}, videoVolumeRatio, audioVolumeRatio);
}

int VideoEditorUtils::TransCodeVideoByMediaCodec(std::string_view refFilePath, const Paths& inFiles, const Paths& outFiles,
                                                 int logLevel)
{
    return Editor().Call<int>("TransCodeVideoByMediaCodec", refFilePath, inFiles, outFiles, logLevel);
}

}
