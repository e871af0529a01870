#pragma once

#include "core/names.h"
#include "host/scene/routine.h"

#include <string>
#include <string_view>

namespace Draxen::Update
{

/// Where packages lie, and what to do when they are broken.
class DzUtil
{
public:
    static std::string GetDzPrefix(std::string_view resType);
    static std::string GetDzRootPath(std::string_view resType);

    static inline bool IsStreamingAssetsV1 = false;  // the application has the old layout, with a file index
    static void CheckStreamingAssetsV1();

    static bool CheckNetwork();  // true on mobile data

    // These set the pack manager's routine state to `Break` when the download can't go on.
    static Routine RequestConfirmNetwork();
    static Routine CheckDiskFreeSpace(int64_t totalDownloadSize);

    static Routine ShowWaitMessage(std::string message);  // until the player has answered
    static Routine ShowForceRepair();                     // the game ends; its next start begins with a repair
    static void StartRepairClient(bool full);             // notes that repair

    /// Deletes what updates have written. Without `fullClear` the patched files are kept aside, for the next update to take back.
    static Routine ClearLocalDzFiles(bool fullClear, bool needUnload);
    static Routine BackupPatchRes();
    static inline int backupPercentage = 0;
    static inline bool needRemoveOldPatch = false;  // the backup, after the next update

    static bool IsLiteVersion() { return false; }  // TODO(update/packs): answer by the chosen category of resources

    static void DeleteStartMarker();  // of the code loader
};

}
