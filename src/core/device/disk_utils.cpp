/*
 * Gets the storage sizes from static methods of a Java class, and derives the public download
 * folder from the app's own data path.
 */
#include "core/device/disk_utils.h"

#include "host/device/host_paths.h"
#include "host/kits/java.h"

#include <stdexcept>

namespace Draxen::Plugin
{

namespace
{

int Megabytes(const char* method, bool isExternalStorage)
{
    return JavaObject("com.draxen.plugin.DiskUtils").CallStatic<int>(method, isExternalStorage);
}

}

int DiskUtils::CheckAvailableSpace(bool isExternalStorage)
{
    return Megabytes("availableSpace", isExternalStorage);
}

int DiskUtils::CheckTotalSpace(bool isExternalStorage)
{
    return Megabytes("totalSpace", isExternalStorage);
}

int DiskUtils::CheckBusySpace(bool isExternalStorage)
{
    return Megabytes("busySpace", isExternalStorage);
}

std::string DiskUtils::GetAndroidPublicDownloadDir()
{
    const std::string& path = HostPaths::persistentDataPath();
    // Everything before "/Android/" is the storage root:
    // "/storage/emulated/0/Android/data/app/files" gives "/storage/emulated/0/Download". A path
    // without that part throws.
    const size_t storage = path.find("/Android/");
    if (storage == std::string::npos) throw std::invalid_argument("no storage root in " + path);
    return path.substr(0, storage) + "/Download";
}

}
