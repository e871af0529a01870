#pragma once

#include "core/names.h"

#include <string>
#include <vector>

namespace Draxen
{

/// Takes a memory snapshot whenever the heap has grown by a step, for QA runs, and uploads them from the second one on.
/// Sizes are in MiB. The uploads block the game.
class AutoCheckMemory
{
public:
    static void Init(float increase, float threshold);  // takes the baseline
    static void Clear();
    static void CheckSnap();
    static void SnapOnce();
    static void ForceSnapAndUpload();  // outside the series
    static float GetMonoUsedSize();
    static std::string folderPath();

    static void Describe(TypeBuilder<AutoCheckMemory>& t);

private:
    static std::string NewSnapshotPath();
    static void SnapshotCaptureCallback(const std::string& path, float monoSize);
    static void UploadCapture(const std::string& path);

    inline static float needUploadMonoIncrease = 50, needUploadMonoThreshold = 100;
    inline static float prevCaptureMonoUsedSize = 0;
    inline static std::vector<std::string> capturePathList;
    inline static std::string deviceId;
};

}
