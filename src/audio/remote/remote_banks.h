#pragma once

#include "audio/remote/remote_bank_version_info.h"
#include "host/object/callback.h"
#include "host/scene/routine.h"

#include <optional>

namespace Draxen::Audio
{

/// The banks that a server offers. One is downloaded at its first load when the device has none, or one with another checksum.
class RemoteBanks : public Shared
{
public:
    static void OnCheckNeedPatch() { wasPatched = true; }

    bool IsEnabled();                                                    // asks the scripts once
    void SetEnabled(std::optional<bool> enable) { isEnabled = enable; }  // none has them asked again
    void RefreshUrlPrefix() { urlPrefix.reset(); }

    Routine InitRemoteBankVersionInfo();                 // reads both records
    Routine checkUpdateLocalResMd5(bool fromAfterInit);  // after the start it sums up the banks only when they were patched

    bool IsRemoteBank(std::string_view bankName) { return latest.Contains(bankName) && IsEnabled(); }
    bool CheckRemoteBankNeedDownload(std::string_view bankName, bool fileExist);
    /// `onDone` also comes after a failure, which leaves the device's copy as it was.
    void Download(const std::string& bankName, Callback<void()> onDone);

private:
    void LoadDeviceRecord();
    Routine LoadServerRecord();
    void SaveDownloadedBankVersionFile() const;
    Routine UpdateAllLocalResMd5();
    Routine UpdateLocalResMd5InDir(std::string folder, bool readThroughRequest);
    Routine UpdateLocalResMd5(std::string bankName, std::string path, bool readThroughRequest);

    void OnDownloaded(const std::string& bankName, const Callback<void()>& onDone, std::string url, std::string tempPath,
                      std::string md5);

    static inline bool wasPatched = false;

    std::optional<bool> isEnabled;
    std::optional<std::string> urlPrefix;
    RemoteBankVersionInfo latest, downloaded;  // the server's record and the device's
    bool isVersionInfoInited = false;
    bool hasUnsavedSums = false;  // the device's record is ahead of its file
};

}
