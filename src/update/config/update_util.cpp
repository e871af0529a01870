#include "update/config/update_util.h"

#include "host/device/whole_file.h"
#include "host/net/http_client.h"
#include "update/config/global_update_config.h"
#include "update/config/json_record.h"
#include "update/config/version.h"

namespace Draxen::Update
{

static std::optional<std::string> Get(std::string_view url)
{
    try {
        return HttpClient::Send({.url = std::string(url), .timeoutMs = 30'000}).body;
    } catch (const HttpError&) {
        return std::nullopt;
    }
}

std::string UpdateUtil::GetPatchUrl(std::string_view project, bool isPublish, std::string_view fileName)
{
    using namespace GlobalUpdateConfig;
    const std::string_view suffix = isPublish ? PUBLIC_PATCH_HOST_SUFFIX : INTERNAL_PATCH_HOST_SUFFIX;
    return Format("https://{0}{1}/{2}", project, suffix, fileName);
}

std::string UpdateUtil::GetUrlContent(std::string_view url)
{
    return Get(url).value_or("");
}

std::optional<VersionInfo> UpdateUtil::GetVersionInfo(std::string_view url)
{
    return ParseRecord<VersionInfo>(GetUrlContent(url));
}

std::optional<PatchListInfo> UpdateUtil::GetPatchListInfo(std::string_view url)
{
    return ParseRecord<PatchListInfo>(GetUrlContent(url));
}

bool UpdateUtil::DownloadFile(std::string_view url, const std::string& filePath)
{
    const auto bytes = Get(url);
    if (bytes) ReplaceFile(filePath, *bytes);
    return bytes.has_value();
}

const VersionItem* UpdateUtil::GeneratePkgVersion(const VersionInfo& versionInfo, const PatchListInfo& patchListInfo)
{
    const std::vector<VersionItem>& items = patchListInfo.version_list;
    const VersionItem* newest = nullptr;
    for (const VersionItem& item : items) {
        const bool isFullPackage = item.version.ends_with(".0") && item.version == item.base_version;
        if (!isFullPackage || Version::Compare(item.version, versionInfo.version) >= 0) continue;
        if (!newest || Version::Compare(item.version, newest->version) > 0) newest = &item;
    }
    return !newest && items.size() == 1 ? &items.front() : newest;
}

}
