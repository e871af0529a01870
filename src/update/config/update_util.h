#pragma once

#include "update/config/version_records.h"
#include "update/patches/patch_list_info.h"

#include <optional>

namespace Draxen::Update
{

/// For tools that look at a patch server. Requests block for up to 30 seconds.
class UpdateUtil
{
public:
    static std::string GetPatchUrl(std::string_view project, bool isPublish, std::string_view fileName);

    // Empty, none and false when the request fails.
    static std::string GetUrlContent(std::string_view url);
    static std::optional<VersionInfo> GetVersionInfo(std::string_view url);
    static std::optional<PatchListInfo> GetPatchListInfo(std::string_view url);
    static bool DownloadFile(std::string_view url, const std::string& filePath);

    /// The newest full package before the given version, or else the list's only item. Null without either.
    static const VersionItem* GeneratePkgVersion(const VersionInfo& versionInfo, const PatchListInfo& patchListInfo);
};

}
