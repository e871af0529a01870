#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string>
#include <vector>

namespace Draxen::Update
{

struct LatestVersionInfo {
    std::string svn_version, version;

    static void Describe(TypeBuilder<LatestVersionInfo>& t);
};

/// The index file of a version's patch to the application itself.
struct BinaryVersion : Shared {
    std::string md5;
    int32_t size = 0;

    static void Describe(TypeBuilder<BinaryVersion>& t);
};

struct PatchDataInfo {
    int32_t index = 0;
    std::string file_md5;
    int32_t file_size = 0;

    static void Describe(TypeBuilder<PatchDataInfo>& t);
};

/// One published patch. The sums and sizes are those of its resource index, in its two forms.
struct VersionItem {
    std::string version, base_version;
    int32_t timestamp = 0;
    std::string md5;
    int32_t size = 0;
    Held<BinaryVersion> binary;
    int32_t reward = 0;
    std::string md5_v3;
    int32_t size_v3 = 0;
    std::vector<PatchDataInfo> patch_datas;

    static void Describe(TypeBuilder<VersionItem>& t);
};

struct CategoryVersionItem {
    std::string category;
    std::vector<VersionItem> version_list;

    static void Describe(TypeBuilder<CategoryVersionItem>& t);
};

/// The server's list of patches.
struct PatchListInfo {
    LatestVersionInfo latest_version_info;
    std::vector<VersionItem> version_list;  // of the category "main"
    std::vector<CategoryVersionItem> category_versions;
    LatestVersionInfo temp_latest_version_info;

    static void Describe(TypeBuilder<PatchListInfo>& t);
};

}
