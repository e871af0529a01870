#pragma once

#include "core/names.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Draxen::Update
{

/// One file of a published pack.
struct ResItem {
    std::string md5;
    int32_t size = 0;
    std::string res_type, file_type;
    int32_t index = 0, timestamp = 0;

    static void Describe(TypeBuilder<ResItem>& t);
};

struct ResVersionItem {
    std::string version;
    std::vector<ResItem> res_pack_files;

    void CheckNames() const;  // they become parts of file names; throws

    static void Describe(TypeBuilder<ResVersionItem>& t);
};

struct CategoryResVersionItem {
    std::string category;
    std::vector<ResVersionItem> version_list;

    static void Describe(TypeBuilder<CategoryResVersionItem>& t);
};

struct ResTypeMappingItem {
    std::string res_type, mapping_res_type;

    static void Describe(TypeBuilder<ResTypeMappingItem>& t);
};

/// What an archive of packs in the public download folder holds.
struct ResPreDownloadManifest : ResVersionItem {
    std::string branch, platform;
    std::string file_name, md5;  // of the archive
    int64_t size = 0;

    static void Describe(TypeBuilder<ResPreDownloadManifest>& t);
};

/// The server's list of packs.
struct ResListInfo {
    std::vector<ResVersionItem> version_list;  // of the category "main"
    std::vector<CategoryResVersionItem> category_versions;
    std::vector<ResTypeMappingItem> res_type_mapping;

    static void Describe(TypeBuilder<ResListInfo>& t);
};

struct ResTypeVersion {
    std::string resType, version;

    static void Describe(TypeBuilder<ResTypeVersion>& t);
};

/// "res_type_version_cache.json". Its one entry, "all", is the version of the packs that the client is on.
struct ResTypeVersionCache {
    std::vector<ResTypeVersion> items;

    static void Describe(TypeBuilder<ResTypeVersionCache>& t);
};

/// One file of a pack that is being installed, or has been.
struct DownloadResFileItem {
    std::string version, md5;
    int32_t size = 0;
    std::string resType, fileType;
    int32_t index = 0, timestamp = 0;

    static DownloadResFileItem Of(const ResItem& file, const std::string& version);

    std::string RemoteName() const;
    std::string DownloadedPath() const;  // before its check
    std::string CheckedPath() const;     // before its deploy
    std::string DeployedPath() const;    // of a part of a package

    bool SameItem(const DownloadResFileItem& other) const
    {
        return resType == other.resType && fileType == other.fileType && index == other.index;
    }
    bool operator==(const DownloadResFileItem&) const = default;

    static void Describe(TypeBuilder<DownloadResFileItem>& t);
};
using PackFiles = std::vector<DownloadResFileItem>;

/// "local_dz_list.json".
struct LocalDzList {
    PackFiles items;

    static void Describe(TypeBuilder<LocalDzList>& t);
};

}
