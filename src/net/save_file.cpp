#include "net/save_file.h"

#include "core/device/disk_utils.h"
#include "core/file_util.h"
#include "core/game_log.h"

namespace Draxen
{

bool SaveFileToLocal(const std::string& path, std::string_view bytes)
{
    const auto megabytes = static_cast<int64_t>(bytes.size() >> 20);
    if (Plugin::DiskUtils::GetPersistentDiskFreeSpace(true) > megabytes) return Utility::FileUtil::WriteFile(path, bytes);
    GameLog::Error("{0}磁盘空间不足", path);
    return false;
}

}
