#pragma once

#include "app/build_settings.h"
#include "core/singleton.h"
#include "host/object/callback.h"
#include "host/object/no_case.h"
#include "host/scene/routine.h"
#include "update/config/config_records.h"

#include <optional>
#include <string>

namespace Draxen::Update
{

/// Where the update's files lie, and what its configuration allows. The switches work before a configuration is loaded.
class UpdateConfig : public Utility::TSingleton<UpdateConfig>
{
public:
    static constexpr char VERSION_FILE_NAME[] = "version.json";
    static constexpr char BUILTIN_RES_TYPE_FILE_NAME[] = "builtin_res_type.json";
    static constexpr char UPDATE_FILE_NAME[] = "update.json";
    static constexpr char Patch_List_File_Name[] = "patch_list.json";
    static constexpr char Dynamic_Patch_List_File_Name[] = "dynamic_patch_list.json";
    static constexpr char Res_List_File_Name[] = "res_list.json";
    static constexpr char SERVER_LIST_FILE_NAME[] = "server_list_info.json";
    static constexpr char WINDOWS_BINARY_PATCH_INFO_FILE_NAME[] = "binary_patch.txt";
    static constexpr char FILE_INDEX_FILE_NAME[] = "file_index.txt";
    static constexpr char RES_PACK_FILE_INDEX_FILE_NAME[] = "res_pack_file_index.txt";
    static constexpr char PACKAGE_RES_INDEX_VERSION_FILE_NAME[] = "package_res_index_version.txt";
    static constexpr char NEXT_PACKAGE_RES_INDEX_VERSION_FILE_NAME[] = "next_package_res_index_version.txt";
    static constexpr char PACKAGE_RES_INDEX_FILE_NAME[] = "package_res_index.txt";
    static constexpr char NEXT_PACKAGE_RES_INDEX_FILE_NAME[] = "next_package_res_index.txt";
    static constexpr char PATCH_RES_INDEX_FILE_NAME[] = "patch_res_index.dat";
    static constexpr char NEXT_PATCH_RES_INDEX_FILE_NAME[] = "next_patch_res_index.dat";
    static constexpr char BINARY_RES_INDEX_FILE_NAME[] = "binary_res_index.txt";
    static constexpr char RES_TYPE_VERSION_CACHE_FILE_NAME[] = "res_type_version_cache.json";
    static constexpr char PACKAGE_DOWNLOAD_URL_MODEL_FILE_NAME[] = "package_download_url.json";
    static constexpr char RES_PRE_DOWNLOAD_MANIFEST_FILE_NAME[] = "res_pre_download_manifest.json";

    enum Plat { None = 0, Windows = 1, iOS = 2, Android = 4 };
    struct UrlType {
        static constexpr char FileStore[] = "FileStoreUrl";
    };

    const std::string SandboxVersionFile, AppVersionFile;
    const std::string SandboxServerListFile, AppServerListFile;
    const std::string SandboxPatchListFile, SandboxResListFile;
    const std::string AppBuiltinResTypeFile;

    UpdateConfig();

    static std::string SandboxPath(std::string_view name);  // in the writable folder

    // ---- reading the configuration
    std::optional<UpdaterConfig> config;
    std::string LastError;  // for the player; empty after a good refresh

    // As of the last refresh.
    bool EnableUpdate = false;
    std::string AppDownloadUrl, PatchRootUrl, RemotePatchListRootUrl, RemoteServerListUrl;

    Routine Initialize(bool silent);
    Routine LoadLocalConfig();                 // the writable folder's copy, or else the application's
    Routine RefreshUpdateConfig(bool silent);  // from the server; unless silent, until it works or the player quits
    const std::string& GetUpdateConfigContent() const { return updateContent; }

    // ---- addresses; those of list files throw without a configuration
    std::string FormatUpdateFileName() const;
    std::string FormatUpdateFileUrl() const;
    std::string RemoteVersionFileUrl() const;
    std::string ListFileUrl(std::string_view name) const;
    std::string GetHubSDKConfigUrl() const;
    static std::string UncachedUrl(std::string_view url);  // with a query that no cache has seen

    std::string GetUrl(std::string_view urlName) const;  // as scripts have registered it, or empty
    void SetUrl(std::string_view urlName, std::string_view url) { urlCache.insert_or_assign(std::string(urlName), url); }

    // ---- release tests take their lists from the pre-release server
    bool IsReleaseTestEnabled = false;
    void EnableReleaseTest(bool enable, int32_t seconds);  // from the next update on
    void LoadReleaseTestSetting();

    // ---- switches
    bool IsEnableFastPlay() const { return config && config->enableFastPlay; }
    bool EnableMergeMode() const { return config && !config->disableMergeMode; }
    bool EnableResPreDownload() const { return config && config->enableResPreDownload; }
    bool EnableWindowsUpdateAppInstanceCheck() const { return config && config->enableWinUpdateAppInstanceCheck; }
    bool EnableFastHubsdkLogin() const { return config && !config->disableFastHubsdkLogin; }
    bool EnableAccountQuery() const { return config && !config->disableAccountQuery; }
    bool EnableUpdateMutex() const { return false; }
    bool CombineUpateConfirm() const { return config && config->combineUpateConfirm; }
    bool EnableCustomManifest() const { return config && !config->disableCustomManifest; }
    bool EnableSoftReboot() const { return config && config->enableSoftReboot; }
    bool EnableLowRedundancyFullDownload() const { return config && config->fullDataValidRatio <= 1; }
    bool EnableClothSettingOverride() const { return config && !config->disableClothSettingOverride; }
    bool EnableShaderBatchSetup() const { return config && !(config->disableShaderBatchSetup & Android); }
    bool EnableZentroBackgroundDownload() const { return !config || !config->disableZentroBackgroundDownload; }
    bool EnablePatchResIndexV3() const { return !config || !config->disablePatchResIndexV3; }
    bool EnableDataPatchFilter() const { return !config || !config->disableDataPatchFilter; }
    bool EnableLoadingWarmup() const { return !config || config->enableLoadingWarmup; }
    bool IsEnableActivationTip() const;
    bool IsChannelEnableFastHubsdkLogin() const;

    bool EnableDzPatchWriteBack();  // patched files go into the update package instead of lying loose
    void InitDzPatchWriteBack();

    // ---- limits
    // Up to these many bytes a patch is downloaded without asking: on a local network, and on mobile data.
    int64_t GetSmallPatchSize() const;
    int64_t GetSmallPatchCarrierSize() const;
    int32_t ShowAnnouncePatchSize() const;  // bytes
    std::string GetZentroLowSpeed() const;
    float GetFullDataValidRatio() const { return config ? static_cast<float>(config->fullDataValidRatio) : 0.8f; }
    std::optional<std::string> GetSqliteOpenMode() const { return config ? std::optional(config->sqliteOpenMode) : std::nullopt; }

    // The seconds from which on a load within a call counts as slow.
    float GetForceLoadTimeout() const { return config ? static_cast<float>(config->forceLoadTimeout) : 2; }

    // ---- new application packages
    static constexpr char FallBackOtherName[] = "fallback_other";  // the channel that stands for all unlisted ones
    static constexpr int KeyExpiredTime = 43200;                   // seconds for which a signed address is good
    static constexpr BuildSetting GDLEncryptDomain{"GDLEncryptDomain"}, GDLPrivateKey{"GDLPrivateKey"};

    /// Calls back with null when the server lists nothing for the channel, and not at all when the list can't be had.
    Routine GetPackageDownloadInfo(std::string channel, Callback<void(const PackageDownloadUrlItem*)> callback);
    Routine GetPackageDownloadUrl(std::string channel, bool isMinVersionValid);  // sends the player to the package
    static std::string GetPackageDownloadFileName(const PackageDownloadUrlItem& item);
    static bool EncryptGDLUrl(std::string_view url, std::string& encryptedUrl);  // signs addresses of the package host

private:
    bool ReadLocalCopy(std::string_view enciphered);
    bool AcceptServerCopy(const std::string& path);
    void ApplyConfig();
    void ApplyDownloadSwitches() const;
    Routine OfferRepair();
    bool ReadPackageList(const std::string& path);

    std::string updateContent;                   // deciphered
    std::optional<bool> enableDzPatchWriteBack;  // none until it is worked out
    NoCaseMap<std::string> urlCache;
    PackageDownloadUrlModel packageDownloadUrlModel;
};

}
