#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string>

namespace Draxen::InitScene
{

enum class UpdaterStage {
    UpdaterInitializing = 0,
    ResUpdating = 2,
    Finished = 3,
    WarmupShaders = 14,
    EnterGame = 15,
};

/// What the update tells the launcher.
class UpdaterModel : public Shared
{
public:
    enum class UPDATE_STATE { None = 0, CHECK_VERSION = 1, DOWNLOAD_PATCH = 3, WARMUP_SHADERS = 23, WAIT_DOWNLOAD = 100 };

    int64_t totalDownloadSize = 0, currentDownloadedSize = 0;  // bytes
    int64_t downloadSpeed = 0;                                 // KiB a second
    int decrompressPercent = 0;                                // of a step without a download
    UPDATE_STATE updateState = UPDATE_STATE::CHECK_VERSION;

    const std::string& message() const { return _message; }  // the stage, in the player's language
    void ChangeStage(UpdaterStage stage);

private:
    std::string _message;
};

}
