/*
 * Sends the platform kit a transcoding job as one JSON message. The reference path goes through
 * the resource lookup first, while the input and output paths are used as they come. Scripts reach
 * it through the described method.
 */
#include "platform/videoplayer/tarn_video_manager.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "platform/kit/rer_e3d.h"
#include "resources/resources_manager.h"

#include <filesystem>

namespace Draxen::Manager
{

void TarnVideoManager::TranscodeVideo(std::string_view realRefVideoPath, const std::string& inputPath,
                                      const std::string& outputPath, bool needProgress)
{
    std::string reference;
    ResourcesManager::GetAssetsExtraFilePath(realRefVideoPath, reference);
    // A missing file ends the call with a debug line only, so the caller gets no sign that no job
    // was sent.
    if (!std::filesystem::is_regular_file(reference) || !std::filesystem::is_regular_file(inputPath))
        return GameLog::Debug("@TarnVideoManager inputPath not exist, please check!");

    // Inputs and outputs are lists even for one video, with the output at the same position as its
    // input.
    const Json job = Json::Object({{"ref_file", reference},
                                   {"in_files", Json::List().Add(inputPath)},
                                   {"out_files", Json::List().Add(outputPath)},
                                   {"log_level", GetVideoLogLevel()}});
    KrHubSdk::RerE3d::krExtendFunc(
        Json::Object({{"methodId", "transcodeVideo"}, {"transcode_by_reference_video", job}, {"needProgress", needProgress}})
            .Write());
}

int TarnVideoManager::GetVideoLogLevel()
{
    return GameLog::ErrorEnabled() ? 0 : 3;
}

void TarnVideoManager::Describe(TypeBuilder<TarnVideoManager>& t)
{
    t.Name("Draxen.Manager.TarnVideoManager").Base<DZ::Core::BaseManager>();
    t.Method("TranscodeVideo", &TarnVideoManager::TranscodeVideo);
}

static const Registered<TarnVideoManager> registered;

}
