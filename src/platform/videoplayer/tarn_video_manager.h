#pragma once

#include "app/base_manager.h"

#include <string>

namespace Draxen::Manager
{

/// Has the platform kit transcode a video into the format of a reference video.
class TarnVideoManager : public DZ::Core::BaseManager
{
public:
    void TranscodeVideo(std::string_view realRefVideoPath, const std::string& inputPath, const std::string& outputPath,
                        bool needProgress);
    static int GetVideoLogLevel();

    static void Describe(TypeBuilder<TarnVideoManager>& t);
};

}
