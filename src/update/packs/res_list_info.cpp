/*
 * Gives the pack lists the field names they are saved under, and turns one listed file into the
 * names and paths it has on its way into the installation. An entry of the server's list becomes a
 * DownloadResFileItem through Of, and that item yields its remote name, its two waiting places and
 * its final place. CheckNames belongs before that, as the paths are built from the strings it
 * tests.
 */
#include "update/packs/res_list_info.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "update/config/update_config.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

namespace Draxen::Update
{

void ResVersionItem::CheckNames() const
{
    for (const ResItem& file : res_pack_files) {
        // The three strings are tested in one go, joined together. The first bad entry throws, so
        // the pack is refused as a whole; a size of 0 and a pack without files pass.
        if (!DzUtil::IsPlainName(version + file.res_type + file.file_type) || file.size < 0)
            throw std::runtime_error("the list has a broken entry for " + file.res_type);
    }
}

DownloadResFileItem DownloadResFileItem::Of(const ResItem& file, const std::string& version)
{
    // The values are matched to the members by position. Several neighbours share a type, so a
    // changed order of members would still compile and silently swap them. The version comes from
    // the enclosing item, as a ResItem has none.
    return {version, file.md5, file.size, file.res_type, file.file_type, file.index, file.timestamp};
}

std::string DownloadResFileItem::RemoteName() const
{
    return DzUtil::FormatResPackFileName(version, resType, index, timestamp, fileType);
}

std::string DownloadResFileItem::DownloadedPath() const
{
    return UpdateConfig::SandboxPath(Format("{0}/{1}", DzManager::DOWNLOAD_DIR, RemoteName()));
}

std::string DownloadResFileItem::CheckedPath() const
{
    // The file name is the same as in the download folder, so passing the check changes nothing
    // but the folder.
    return UpdateConfig::SandboxPath(Format("{0}/{1}", DzManager::PATCH_DIR, RemoteName()));
}

std::string DownloadResFileItem::DeployedPath() const
{
    // Neither version nor timestamp goes into this path. A newer file of the same type, index and
    // file type therefore lands where the old one lay, and these are the three fields that
    // SameItem compares.
    return UpdateConfig::SandboxPath(DzUtil::FormatLocalResPackFileName(resType, index, fileType));
}

void ResItem::Describe(TypeBuilder<ResItem>& t)
{
    t.Name("Draxen.Update.ResItem");
    t.Saved("md5", &ResItem::md5);
    t.Saved("size", &ResItem::size);
    t.Saved("res_type", &ResItem::res_type);
    t.Saved("file_type", &ResItem::file_type);
    t.Saved("index", &ResItem::index);
    t.Saved("timestamp", &ResItem::timestamp);
}

void ResVersionItem::Describe(TypeBuilder<ResVersionItem>& t)
{
    t.Name("Draxen.Update.ResVersionItem");
    t.Saved("version", &ResVersionItem::version);
    t.Saved("res_pack_files", &ResVersionItem::res_pack_files);
}

void ResPreDownloadManifest::Describe(TypeBuilder<ResPreDownloadManifest>& t)
{
    // The base brings the version and the file list. The size and md5 added here belong to the
    // archive, those inside the list to single files.
    t.Name("Draxen.Update.ResPreDownloadManifest").Base<ResVersionItem>();
    t.Saved("branch", &ResPreDownloadManifest::branch);
    t.Saved("platform", &ResPreDownloadManifest::platform);
    t.Saved("file_name", &ResPreDownloadManifest::file_name);
    t.Saved("size", &ResPreDownloadManifest::size);
    t.Saved("md5", &ResPreDownloadManifest::md5);
}

void CategoryResVersionItem::Describe(TypeBuilder<CategoryResVersionItem>& t)
{
    t.Name("Draxen.Update.CategoryResVersionItem");
    t.Saved("category", &CategoryResVersionItem::category);
    t.Saved("version_list", &CategoryResVersionItem::version_list);
}

void ResTypeMappingItem::Describe(TypeBuilder<ResTypeMappingItem>& t)
{
    t.Name("Draxen.Update.ResTypeMappingItem");
    t.Saved("res_type", &ResTypeMappingItem::res_type);
    t.Saved("mapping_res_type", &ResTypeMappingItem::mapping_res_type);
}

void ResListInfo::Describe(TypeBuilder<ResListInfo>& t)
{
    t.Name("Draxen.Update.ResListInfo");
    t.Saved("version_list", &ResListInfo::version_list);
    t.Saved("category_versions", &ResListInfo::category_versions);
    t.Saved("res_type_mapping", &ResListInfo::res_type_mapping);
}

void ResTypeVersion::Describe(TypeBuilder<ResTypeVersion>& t)
{
    t.Name("Draxen.Update.ResTypeVersion");
    t.Saved("resType", &ResTypeVersion::resType);
    t.Saved("version", &ResTypeVersion::version);
}

void ResTypeVersionCache::Describe(TypeBuilder<ResTypeVersionCache>& t)
{
    t.Name("Draxen.Update.ResTypeVersionCache");
    t.Saved("items", &ResTypeVersionCache::items);
}

void DownloadResFileItem::Describe(TypeBuilder<DownloadResFileItem>& t)
{
    t.Name("Draxen.Update.DownloadResFileItem");
    // The local records spell their fields differently from the server's list, "resType" here
    // against "res_type" there, so the two kinds of JSON can't stand in for each other.
    t.Saved("version", &DownloadResFileItem::version);
    t.Saved("md5", &DownloadResFileItem::md5);
    t.Saved("size", &DownloadResFileItem::size);
    t.Saved("resType", &DownloadResFileItem::resType);
    t.Saved("fileType", &DownloadResFileItem::fileType);
    t.Saved("index", &DownloadResFileItem::index);
    t.Saved("timestamp", &DownloadResFileItem::timestamp);
}

void LocalDzList::Describe(TypeBuilder<LocalDzList>& t)
{
    t.Name("Draxen.Update.LocalDzList");
    t.Saved("items", &LocalDzList::items);
}

// Nothing refers to this object by name; its initialisation does the work. A new type with a
// Describe has to be added to the list as well.
static const Registered<ResItem, ResVersionItem, ResPreDownloadManifest, CategoryResVersionItem, ResTypeMappingItem, ResListInfo,
                        ResTypeVersion, ResTypeVersionCache, DownloadResFileItem, LocalDzList>
    registered;

}
