#include "app/const/time.h"
#include "core/game_log.h"
#include "core/utils.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "platform/hub_sdk_manager.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/config/version_records.h"
#include "update/download/download_proxy.h"

namespace Draxen::Update
{

static bool AreEqual(const std::optional<Version>& a, const std::optional<Version>& b)
{
    return a && b && a->Compare(*b) == 0;
}

static bool IsAtLeast(const std::optional<Version>& version, const std::optional<Version>& least)
{
    return version && least && version->Compare(*least) >= 0;
}

Routine VersionManager::GetRemoteVersion()
{
    LastErrorCode = ErrorCode::GetRemoteVersion;
    const std::string path = UpdateConfig::SandboxPath("temp/") + UpdateConfig::VERSION_FILE_NAME;
    for (int attempt = 0; attempt < DownloadProxy::MAX_RETRY_TIMES; ++attempt) {
        if (attempt > 0) co_await GameConst::WAIT_SEC_ONE;
        const std::string url = UpdateConfig::UncachedUrl(UpdateConfig::Instance().RemoteVersionFileUrl());
        const auto download = DownloadProxy::Instance().FetchAnew(DownloadType::List, url, path);
        co_await download;
        download->Dispose();
        if (download->resultCode == DownloadProxy::ResultCode::Success && ReadRemoteVersionFile(path)) co_return;
    }
}

bool VersionManager::ReadRemoteVersionFile(const std::string& path)
{
    std::string problem;
    try {
        const auto text = ReadWholeFile(path);
        if (!text) return false;
        if (const auto info = ParseRecord<VersionInfo>(*text)) {
            if (!CreateRemoteVersion(*info)) return false;
            DZ::Utils::Utils::DeletePathEx(path);
            return true;
        }
        problem = *text;
    } catch (const std::exception& error) {
        problem = Log::TextOf(error);
    }
    GameLog::Error("VersionManager.GetRemoteVersion Error, {0} {1}", UpdateConfig::Instance().RemoteVersionFileUrl(), problem);
    return false;
}

bool VersionManager::CreateRemoteVersion(const VersionInfo& info)
{
    const auto top = Version::Create(info.version);
    if (!top) return false;

    CheckVersionTemp(info);
    const ChannelVersion* channel = FindChannelVersion(info);
    const ChannelVersionInfo& source = channel ? *channel->version_info : UseTempVersion ? info.temp_version : info;
    LastErrorCode = ErrorCode::Success;
    RemoteVersion = Version::Create(source.version);
    const std::optional<Version>& packaged = channel ? top : RemoteVersion;  // channels share the general package
    RemotePackageVersion = packaged ? std::optional(packaged->Package()) : std::nullopt;
    TakeDerivedVersions(source);
    return true;
}

void VersionManager::TakeDerivedVersions(const ChannelVersionInfo& source)
{
    RemoteReviewVersion = Version::OrInvalid(source.review_version);
    RemoteReviewAppVersion = RemoteReviewVersion->Package();
    RemoteMinVersion = Version::OrInvalid(source.min_version);
    RemoteResPackVersion = Version::OrInvalid(source.res_pack_version);
    RemoteReviewResPackVersion = Version::OrInvalid(source.review_res_pack_version);
    RemoteNextVersion = Version::OrInvalid(source.next_version);
    RemoteRecommendVersion = Version::OrInvalid(source.recommend_version);
    RemoteRecommendResPackVersion = Version::OrInvalid(source.recommend_res_pack_version);
}

void VersionManager::CheckVersionTemp(const VersionInfo& info)
{
    UseTempVersion = false;
    if (info.temp_min_version.empty() || !IsAtLeast(AppVersion, Version::Create(info.temp_min_version))) return;
    UseTempVersion = !info.temp_version.version.empty();
    if (!UseTempVersion) GameLog::Error("VersionManager.CheckVersionTemp temp_version == null && temp_min_version != null");
}

const ChannelVersion* VersionManager::FindChannelVersion(const VersionInfo& info) const
{
    const std::vector<ChannelVersion>& entries = UseTempVersion ? info.temp_channel_versions : info.channel_versions;
    if (entries.empty()) return nullptr;
    const std::string channel = GetChannel();
    if (channel.empty()) return nullptr;
    for (const ChannelVersion& entry : entries) {
        if (entry.version_info && NoCase::Equal(entry.channel, channel)) return &entry;
    }
    return nullptr;
}

std::string VersionManager::GetChannel()
{
    return HubSdkManager::GetAppChannel();
}

bool VersionManager::IsRecommendMode() const
{
    return AreEqual(AppVersion, RemoteRecommendVersion);
}

bool VersionManager::IsReviewMode() const
{
    return RemoteReviewAppVersion && (IsRecommendMode() || AreEqual(AppVersion, RemoteReviewAppVersion));
}

bool VersionManager::IsMinVersionValid() const
{
    return IsAtLeast(AppVersion, RemoteMinVersion);
}

std::optional<Version> VersionManager::GetRemoteVersionItem() const
{
    if (!IsReviewMode()) return RemoteVersion;
    return IsRecommendMode() ? RemoteRecommendVersion : RemoteReviewVersion;
}

std::optional<Version> VersionManager::GetRemoteAppVersionItem() const
{
    return IsReviewMode() ? RemoteReviewAppVersion : RemotePackageVersion;
}

}
