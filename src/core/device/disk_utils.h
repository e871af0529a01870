#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Plugin
{

/// Space of the phone's storage in megabytes, and its public folders.
class DiskUtils
{
public:
    static int CheckAvailableSpace(bool isExternalStorage);
    static int CheckTotalSpace(bool isExternalStorage);
    static int CheckBusySpace(bool isExternalStorage);
    static int GetPersistentDiskFreeSpace(bool enableAndroidExternal) { return CheckAvailableSpace(enableAndroidExternal); }
    static std::string GetAndroidPublicDownloadDir();

    // Only other phones need these.
    static void ClearTmpFolder() {}
    static void ClearCacheFolder() {}
    static void AddSkipBackupAttributeToItemAtPath(const std::string&) {}
    static void AddSkipBackupPath(const std::string&) {}
};

}
