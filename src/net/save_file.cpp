#include "net/save_file.h"

#include "core/device/disk_utils.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "host/device/whole_file.h"

#include <filesystem>

namespace Draxen
{

bool HasRoomFor(const std::string& path, size_t size)
{
    if (Plugin::DiskUtils::GetPersistentDiskFreeSpace(true) > static_cast<int64_t>(size >> 20)) return true;
    GameLog::Error("{0}磁盘空间不足", path);
    return false;
}

bool SaveFileToLocal(const std::string& path, std::string_view bytes)
{
    if (!HasRoomFor(path, bytes.size())) return false;
    bool isSaved = false;
    Guarded("SaveFileToLocal error", [&] {
        Utility::FileUtil::CreateParentDirectory(path);
        ReplaceFile(path, bytes);  // a frame can't wait for the disk, and what a power cut takes is downloaded again
        isSaved = true;
    });
    return isSaved;
}

std::optional<std::string> ReadSavedFile(const std::string& path)
{
    std::error_code missing;
    if (std::filesystem::is_empty(path, missing)) return std::nullopt;  // `ReadFile` would wait for it to be filled
    return Utility::FileUtil::ReadFile(path);
}

}
