/*
 * Runs a series of heap snapshots, each taken when memory has grown enough since the one before.
 * Init empties the series and asks for the baseline, and CheckSnap decides on each later one. A
 * capture ends in a callback, which records the size and path and passes the file to UploadCapture
 * for packing, uploading and deleting. The length of `capturePathList` tells how far the series
 * has come.
 */
#include "tools/qa/auto_check_memory.h"

#include "app/game_manager.h"
#include "core/device/device_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/codecs/zip.h"
#include "host/device/memory_snapshot.h"
#include "host/device/system_info.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

#include <filesystem>

namespace Draxen
{

namespace fs = std::filesystem;
using Utility::PUtil;

std::string AutoCheckMemory::folderPath()
{
    return PUtil::persistentDataPath() + "/AutoMemoryCaptures";
}

float AutoCheckMemory::GetMonoUsedSize()
{
    return static_cast<float>(SystemInfo::usedMemory()) / PUtil::MEGA_BYTES;
}

void AutoCheckMemory::Init(float increase, float threshold)
{
    deviceId = Utility::DeviceUtil::GetDeviceId();
    needUploadMonoIncrease = increase;
    needUploadMonoThreshold = threshold;
    // Must come before the capture: it deletes the whole folder, and the emptied list makes the
    // next snapshot the baseline.
    Clear();
    SnapOnce();
}

void AutoCheckMemory::Clear()
{
    capturePathList.clear();
    prevCaptureMonoUsedSize = 0;
    fs::remove_all(folderPath());
}

void AutoCheckMemory::CheckSnap()
{
    // Until the baseline's callback has run there is no size to compare with.
    if (capturePathList.empty()) return;
    const float size = GetMonoUsedSize();
    // Both limits must be passed. With 50 and 100 and a baseline of 80, a size of 125 is too
    // little growth, while 131 takes a snapshot.
    if (size - prevCaptureMonoUsedSize > needUploadMonoIncrease && size > needUploadMonoThreshold) SnapOnce();
}

std::string AutoCheckMemory::NewSnapshotPath()
{
    // Clear removes the folder, so it is made again for each path.
    fs::create_directories(folderPath());
    return Format("{0}/Snapshot_android_{1}_{2}_{3}.snap", folderPath(), deviceId, capturePathList.size(), Clock::Now());
}

void AutoCheckMemory::SnapOnce()
{
    // The size is measured when the capture is requested, not when its callback runs. If writing
    // fails, the series stays unchanged and a later CheckSnap can try again.
    MemorySnapshot::Capture(NewSnapshotPath(), [size = GetMonoUsedSize()](const std::string& path, bool isWritten) {
        if (isWritten) SnapshotCaptureCallback(path, size);
    });
}

void AutoCheckMemory::ForceSnapAndUpload()
{
    MemorySnapshot::Capture(NewSnapshotPath(), [](const std::string& path, bool isWritten) {
        if (isWritten) UploadCapture(path);
    });
}

/// The baseline alone tells nothing: it stays here until there is a second snapshot.
void AutoCheckMemory::SnapshotCaptureCallback(const std::string& path, float monoSize)
{
    prevCaptureMonoUsedSize = monoSize;
    capturePathList.push_back(path);
    // The second snapshot sends the baseline first and then itself; from the third on only the new
    // one goes. Paths stay in the list after their files are deleted, since the count depends on
    // them.
    if (capturePathList.size() == 2) UploadCapture(capturePathList.front());
    if (capturePathList.size() > 1) UploadCapture(path);
}

static void UploadAndDelete(const fs::path& file)
{
    if (!fs::exists(file)) return;
    if (Manager::GameManager::CanUpload()) Manager::GameManager::UploadAssetCollectFileToServer(file.filename(), file);
    // The file goes even when uploading isn't possible.
    fs::remove(file);
}

void AutoCheckMemory::UploadCapture(const std::string& path)
{
    const fs::path zip = fs::path(path).replace_extension(".zip");
    int segments = 0;
    try {
        segments = WriteZip(zip, path, fs::path(path).filename(), PUtil::MEGA_BYTES);
    } catch (const std::exception& error) {
        GameLog::DevError("AutoCheckMemory can't pack {0}: {1}", path, error.what());
    }
    UploadAndDelete(zip);
    // With 3 segments this handles .z01 and .z02, after the .zip above. If packing threw, the
    // count is still 0 and the loop does nothing.
    for (int i = 1; i < segments; ++i) UploadAndDelete(fs::path(path).replace_extension(Format(".z{0:D2}", i)));
    fs::remove(path);
}

void AutoCheckMemory::Describe(TypeBuilder<AutoCheckMemory>& t)
{
    t.Name("AutoCheckMemory");
    t.Method("Init", &Init);
    t.Method("CheckSnap", &CheckSnap);
    t.Method("SnapOnce", &SnapOnce);
    t.Method("ForceSnapAndUpload", &ForceSnapAndUpload);
    t.Method("GetMonoUsedSize", &GetMonoUsedSize);
}

static const Registered<AutoCheckMemory> registered;

}
