/*
 * Writes each text into a new file of a folder beside the data path and hands that file to the
 * game manager for upload. The folder is emptied once per object, before its first file is
 * written.
 */
#include "tools/log/collection_folder.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "core/date.h"
#include "core/device/device_util.h"
#include "core/text.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/scene/time.h"

#include <filesystem>

namespace Draxen::Manager
{

void CollectionFolder::Prepare()
{
    if (!path.empty()) return;
    const std::string folder = Replace(HostPaths::dataPath(), "Assets", "") + "/" + directoryName;
    std::filesystem::remove_all(folder);
    // Set last: if the deletion throws, the path stays empty and the next upload tries again.
    path = folder;
}

std::string CollectionFolder::NewFileName() const
{
    int64_t ticks = Clock::Now();
    const std::string time = FormatDate(ticks, "yyyyMMddHHmmss");
    std::string name;
    do {
        // When the name is taken, the next try uses the following tick, while the readable time
        // stays the same.
        name = Format("{0}_{1}_{2}_{3}.txt", filePrefix, time, ticks++, Utility::DeviceUtil::GetDeviceId());
    } while (std::filesystem::exists(path + "/" + name));
    return name;
}

void CollectionFolder::Upload(std::string_view text)
{
    Prepare();
    std::filesystem::create_directories(path);
    const std::string file = path + "/" + NewFileName();
    ReplaceFile(file, text);
    AppFacade::gameManager->UploadAssetCollectFile({file});
}

}
