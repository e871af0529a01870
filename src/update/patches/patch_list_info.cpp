/*
 * Maps the records of the server's patch list to named fields, so that ParseRecord can fill a
 * PatchListInfo and what it contains. The strings are the names used in the data: a member may be
 * renamed freely, its string may not.
 */
#include "update/patches/patch_list_info.h"

#include "host/object/describe.h"

namespace Draxen::Update
{

void LatestVersionInfo::Describe(TypeBuilder<LatestVersionInfo>& t)
{
    t.Name("Draxen.Update.LatestVersionInfo");
    t.Saved("svn_version", &LatestVersionInfo::svn_version);
    t.Saved("version", &LatestVersionInfo::version);
}

void BinaryVersion::Describe(TypeBuilder<BinaryVersion>& t)
{
    // Shared is the base because VersionItem refers to this record through a Held pointer instead
    // of containing it.
    t.Name("Draxen.Update.BinaryVersion").Base<Shared>();
    t.Saved("md5", &BinaryVersion::md5);
    t.Saved("size", &BinaryVersion::size);
}

void PatchDataInfo::Describe(TypeBuilder<PatchDataInfo>& t)
{
    t.Name("Draxen.Update.PatchDataInfo");
    t.Saved("index", &PatchDataInfo::index);
    t.Saved("file_md5", &PatchDataInfo::file_md5);
    t.Saved("file_size", &PatchDataInfo::file_size);
}

void VersionItem::Describe(TypeBuilder<VersionItem>& t)
{
    t.Name("Draxen.Update.VersionItem");
    t.Saved("version", &VersionItem::version);
    t.Saved("base_version", &VersionItem::base_version);
    t.Saved("timestamp", &VersionItem::timestamp);
    t.Saved("md5", &VersionItem::md5);
    t.Saved("size", &VersionItem::size);
    t.Saved("binary", &VersionItem::binary);
    t.Saved("reward", &VersionItem::reward);
    // LoadPatchResIndex uses the first format when this sum is empty, so a list without these two
    // fields still works.
    t.Saved("md5_v3", &VersionItem::md5_v3);
    t.Saved("size_v3", &VersionItem::size_v3);
    t.Saved("patch_datas", &VersionItem::patch_datas);
}

void CategoryVersionItem::Describe(TypeBuilder<CategoryVersionItem>& t)
{
    t.Name("Draxen.Update.CategoryVersionItem");
    t.Saved("category", &CategoryVersionItem::category);
    t.Saved("version_list", &CategoryVersionItem::version_list);
}

void PatchListInfo::Describe(TypeBuilder<PatchListInfo>& t)
{
    t.Name("Draxen.Update.PatchListInfo");
    t.Saved("latest_version_info", &PatchListInfo::latest_version_info);
    t.Saved("version_list", &PatchListInfo::version_list);
    // GetPatchVersionList reads these for categories other than main, which has version_list.
    t.Saved("category_versions", &PatchListInfo::category_versions);
    t.Saved("temp_latest_version_info", &PatchListInfo::temp_latest_version_info);
}

// Registers the types while static objects are initialised, through the constructor of this
// otherwise unread object.
static const Registered<LatestVersionInfo, BinaryVersion, PatchDataInfo, VersionItem, CategoryVersionItem, PatchListInfo>
    registered;

}
