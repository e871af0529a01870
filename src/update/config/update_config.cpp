/*
 * Builds the paths and addresses the updater works with and answers questions about its settings.
 * Paths are fixed in the constructor, while addresses are put together on request from the
 * configuration, the platform and a branch name. Without a configuration the settings fall back to
 * false or a default, but the addresses of list files throw. Release test mode lives in the
 * preferences with an end time and redirects the list files once LoadReleaseTestSetting has read
 * it.
 */
#include "update/config/update_config.h"

#include "app/const/services.h"
#include "core/game_log.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/scene/time.h"
#include "platform/hub_sdk_manager.h"
#include "update/config/global_update_config.h"
#include "update/config/version_manager.h"

#include <limits>

namespace Draxen::Update
{

using Utility::PrefsKey;
using Utility::PrefsUtil;
using Utility::PUtil;

namespace
{

std::string AppPath(std::string_view name)
{
    return Format("{0}/{1}", DZ::Utils::Utils::streamingAssetsUrl(), name);
}

// Holds a number at the nearest 32-bit limit instead of letting it wrap: 3000000000 becomes
// 2147483647.
int32_t ClampedTo32Bits(int64_t number)
{
    using Limits = std::numeric_limits<int32_t>;
    return static_cast<int32_t>(std::clamp<int64_t>(number, Limits::min(), Limits::max()));
}

}

// The paths are worked out once, so the data and streaming folders must be known before this
// object is built.
UpdateConfig::UpdateConfig()
    : SandboxVersionFile(SandboxPath(VERSION_FILE_NAME)), AppVersionFile(AppPath(VERSION_FILE_NAME)),
      SandboxServerListFile(SandboxPath(SERVER_LIST_FILE_NAME)), AppServerListFile(AppPath(SERVER_LIST_FILE_NAME)),
      SandboxPatchListFile(SandboxPath(Patch_List_File_Name)), SandboxResListFile(SandboxPath(Res_List_File_Name)),
      AppBuiltinResTypeFile(AppPath(BUILTIN_RES_TYPE_FILE_NAME))
{}

std::string UpdateConfig::SandboxPath(std::string_view name)
{
    return Format("{0}/{1}", PUtil::persistentDataPath(), name);
}

std::string UpdateConfig::FormatUpdateFileName() const
{
    if (config && !config->updateConfigFileName.empty()) return config->updateConfigFileName;
    // For platform p and branch b this gives update_p_b.json; with no local branch it is
    // update_p_.json.
    return Format("update_{0}_{1}.json", PUtil::GetPlatformName(), VersionManager::Instance().LocalBranchName.value_or(""));
}

std::string UpdateConfig::FormatUpdateFileUrl() const
{
    return UncachedUrl(ListFileUrl(FormatUpdateFileName()));
}

std::string UpdateConfig::RemoteVersionFileUrl() const
{
    // Uses the application's branch, where the update file goes by the local one.
    return ListFileUrl(Format("version_{0}_{1}.json", PUtil::GetPlatformName(), VersionManager::Instance().AppBranchName));
}

std::string UpdateConfig::ListFileUrl(std::string_view name) const
{
    // Needed in release test mode as well, although that address takes nothing from the
    // configuration.
    if (!config) throw std::runtime_error("there is no update configuration");
    // No slash is put before the name in either form, so the domain and patchListUrl must end with
    // one.
    if (IsReleaseTestEnabled) return Format("{0}{1}.pre", std::string_view(GlobalUpdateConfig::RELEASE_TEST_DOMAIN), name);
    return Format("{0}{1}", config->patchListUrl, name);
}

std::string UpdateConfig::GetHubSDKConfigUrl() const
{
    // Release test mode has no effect on this address.
    const std::string url = Format("{0}/pl/config_{1}.json", std::string_view(GlobalUpdateConfig::HUB_SDK_CONFIG_HOST),
                                   VersionManager::Instance().LocalBranchName.value_or(""));
    GameLog::Debug("HubSDKConfig Url {0}", url);
    return url;
}

/// The number is the date in ticks, with the top bit as the mark of a local time.
std::string UpdateConfig::UncachedUrl(std::string_view url)
{
    static int64_t ticks = 0;
    // Adding 1 keeps the numbers distinct when the clock stands still or steps back: after 500, a
    // clock at 500 gives 501.
    ticks = std::max(ticks + 1, Clock::UtcNow());
    // The top bit makes the number negative, so the query starts with a minus sign. The url must
    // not have a query already.
    return Format("{0}?p={1}", url, ticks | std::numeric_limits<int64_t>::min());
}

std::string UpdateConfig::GetUrl(std::string_view urlName) const
{
    const auto found = urlCache.find(urlName);
    return found == urlCache.end() ? "" : found->second;
}

void UpdateConfig::EnableReleaseTest(bool enable, int32_t seconds)
{
    // Added in 64 bits and clamped, so a very long time ends at the latest 32-bit second rather
    // than in the past.
    const int32_t expireTime = ClampedTo32Bits(int64_t{HubSdkManager::CurrentTimestamp()} + seconds);
    // Only the preferences change here; IsReleaseTestEnabled follows at the next
    // LoadReleaseTestSetting.
    PrefsUtil::SetInt(PrefsKey::ENABLE_RELEASE_TEST, enable);
    PrefsUtil::SetInt(PrefsKey::ENABLE_RELEASE_TEST_EXPIRE_TIME, expireTime);
    GameLog::Debug("EnableReleaseTest {0} seconds {1} expireTime {2}", enable, seconds, expireTime);
}

void UpdateConfig::LoadReleaseTestSetting()
{
    IsReleaseTestEnabled = PrefsUtil::GetInt(PrefsKey::ENABLE_RELEASE_TEST, 0) == 1;
    if (!IsReleaseTestEnabled) return;

    const int32_t expireTime = PrefsUtil::GetInt(PrefsKey::ENABLE_RELEASE_TEST_EXPIRE_TIME, 0);
    // The mode is over at the very second of expireTime. A missing time reads as 0 and counts as
    // expired.
    IsReleaseTestEnabled = HubSdkManager::CurrentTimestamp() < expireTime;
    if (IsReleaseTestEnabled)
        GameLog::Debug("Release Test Enabled, expire time {0}", expireTime);
    else
        GameLog::Debug("Release Test mode timeout");
}

bool UpdateConfig::IsEnableActivationTip() const
{
    // The end second itself still counts here.
    return config && config->enableActivationTip && config->activationEndTime > 0 &&
           config->activationEndTime >= HubSdkManager::CurrentTimestamp();
}

bool UpdateConfig::IsChannelEnableFastHubsdkLogin() const
{
    if (!config || config->fastHubsdkLoginChannel.empty()) return false;
    // Only as the whole value: in a list such as "a;all" the word is just another channel name.
    if (config->fastHubsdkLoginChannel == "all") return true;
    // Entries must match in full, so "a;bc" doesn't enable channel b.
    return std::ranges::count(Split(config->fastHubsdkLoginChannel, ';'), HubSdkManager::GetAppChannel()) > 0;
}

bool UpdateConfig::EnableDzPatchWriteBack()
{
    // Comes first, so without a configuration the answer is false even if the marker file has
    // turned write-back on.
    if (!config) return false;
    // An empty optional means undecided, as opposed to off. Deciding it now gives the dereference
    // below a value.
    if (!enableDzPatchWriteBack) {
        GameLog::DevError("EnableDzPatchWriteBack dz patch write back not inited");
        InitDzPatchWriteBack();
    }
    return *enableDzPatchWriteBack;
}

/// Once on, it stays on for the process.
void UpdateConfig::InitDzPatchWriteBack()
{
    const bool byMarker = PUtil::CheckFileExists(SandboxPath("dz_patch_write_back.txt"));
    // A configuration that doesn't mention the setting turns write-back on, since
    // disableDzPatchWriteBack defaults to false.
    const bool byConfig = config && !config->disableDzPatchWriteBack;
    if (byMarker) GameLog::Debug("InitDzPatchWriteBack via dz_patch_write_back.txt");
    if (byConfig) GameLog::Debug("InitDzPatchWriteBack via update config");
    enableDzPatchWriteBack = enableDzPatchWriteBack.value_or(false) || byMarker || byConfig;
}

int64_t UpdateConfig::GetSmallPatchSize() const
{
    return config && config->smallPatchSize >= 0 ? config->smallPatchSize : GameConst::SmallPatchDefaultSize;
}

int64_t UpdateConfig::GetSmallPatchCarrierSize() const
{
    return config && config->smallPatchCarrierSize >= 0 ? config->smallPatchCarrierSize : GameConst::SmallPatchCarrierDefaultSize;
}

int32_t UpdateConfig::ShowAnnouncePatchSize() const
{
    // Widened before multiplying: 150 gives 157286400 bytes, while 2048 would give 2147483648 and
    // is held at 2147483647.
    return ClampedTo32Bits(int64_t{PUtil::MEGA_BYTES} * (config ? config->showAnnouncePatchSize : 150));
}

std::string UpdateConfig::GetZentroLowSpeed() const
{
    if (config && !config->zentroSpeed.empty()) {
        // The parse is only a check; the caller gets the configured text itself.
        if (ParseInt(config->zentroSpeed)) return config->zentroSpeed;
        GameLog::DevError("GetZentroLowSpeed {0} is no 32-bit integer", config->zentroSpeed);
    }
    return GameConst::ZentroDefaultLowSpeed;
}

}
