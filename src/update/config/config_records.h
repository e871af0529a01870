#pragma once

#include "core/names.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Draxen::Update
{

/// The content of "update.json". A key that the file lacks keeps the value given here.
struct UpdaterConfig {
    bool enableUpdater = false;
    bool useWebRequest = false;  // otherwise the platform kit downloads
    std::string patchListUrl, pkgDownloadURL, patchURL, dzURL, serverListURL;
    std::string updateConfigFileName;  // for the next refresh, in place of the usual name
    bool enableFastPlay = false;
    bool enableActivationTip = false;
    int32_t activationEndTime = 0;                            // seconds since 1970
    std::string zentroSpeed;                                  // bytes a second
    int64_t smallPatchSize = -1, smallPatchCarrierSize = -1;  // bytes; negative for the default
    bool disableMergeMode = false;
    int32_t webRequesMergeMode = 0;  // a `TaskMergeMode`
    int32_t webRequestMergeLimit = 2097152;
    bool enableResPreDownload = true;
    int32_t showAnnouncePatchSize = 150;  // MiB
    bool enableWinUpdateAppInstanceCheck = true;
    bool disableFastHubsdkLogin = false;
    std::string fastHubsdkLoginChannel;  // "all", or channels joined by ";"
    bool disableAccountQuery = false;
    bool disableUpdateMutex = false;
    bool combineUpateConfirm = false;
    bool disableCustomManifest = false;
    bool disableDzPatchWriteBack = false;
    bool enableSoftReboot = true;
    double forceLoadTimeout = 0.2f;
    int32_t forceLoadCheckCount = 100;
    bool disableZentroBackgroundDownload = false;
    bool disablePatchResIndexV3 = false;
    bool disableDataPatchFilter = false;
    std::string sqliteOpenMode;  // "dev" or "production"
    bool enableLoadingWarmup = false;
    double fullDataValidRatio = 0.8;
    bool disableClothSettingOverride = false;
    int32_t disableShaderBatchSetup = 0;  // `UpdateConfig::Plat` bits

    static void Describe(TypeBuilder<UpdaterConfig>& t);
};

/// Where the players of one platform and channel get a new application package.
struct PackageDownloadUrlItem {
    std::string platform, channel;
    std::string url, shopUrl;
    int64_t size = 0;  // without it or the sum, the browser downloads
    std::string md5;

    static void Describe(TypeBuilder<PackageDownloadUrlItem>& t);
};

/// The content of "package_download_url.json".
struct PackageDownloadUrlModel {
    std::vector<PackageDownloadUrlItem> items;

    static void Describe(TypeBuilder<PackageDownloadUrlModel>& t);
};

}
