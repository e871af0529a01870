/*
 * Checks the installed packs against their recorded sums and gathers what is intact in `result`.
 * The constructor groups the listed files by type, and Run then narrows `packs` down in stages,
 * from cheap tests for missing files to the hashing of whole parts and loose files.
 * CollectFilesToCheck has to come before the totals and the checks, since it fills the index and
 * the loose files they work on. Merge comes last and copies whatever the stages have left.
 * Progress goes through the counters of DzManager.
 */
#include "update/packs/repair_check.h"

#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/download/md5_checker_request.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

#include <algorithm>

namespace Draxen::Update
{

using Utility::PUtil;

bool RepairCheck::Pack::IsV1() const
{
    return dzVersion == VFSConst::FS_PKG_V1;
}

RepairCheck::RepairCheck(const PackFiles& installed, Held<Request::MD5CheckerRequest> md5Checker)
    : md5Checker(std::move(md5Checker))
{
    for (const DownloadResFileItem& file : installed) {
        if (!DzUtil::IsPlainName(file.resType)) continue;
        // Done before the test of the file type, so a type that lists nothing but archives still
        // gets a pack, with no parts and a dzVersion of 0.
        packs.TryAdd(file.resType, {file.version});
        if (file.fileType != FileType::DZ_FILE) continue;
        Pack& pack = packs[file.resType];
        // The format is looked up once for a type, at its first part.
        if (pack.parts.empty()) pack.dzVersion = DzUtil::CheckResTypeDzVersion(file.resType);
        pack.parts.push_back(file);
    }
}

RepairCheck::~RepairCheck() = default;

Routine RepairCheck::Run()
{
    for (const auto& [resType, pack] : packs) {
        const bool isBuiltin = VersionManager::Instance().IsBuiltinResType(resType);
        // The application brings this type itself, so the downloaded parts are deleted first and
        // the records of the type go right after.
        if (isBuiltin) {  // by now
            for (const DownloadResFileItem& part : pack.parts) DZ::Utils::Utils::DeletePathEx(part.DeployedPath());
        }
        if (isBuiltin || !HasItsFiles(resType, pack)) Drop(resType);
    }
    GameLog::Debug("ProcessRepairCheck valid resTypes {0}", packs.Count());
    co_await CollectFilesToCheck();
    GameLog::Debug("ProcessRepairCheck second valid resTypes {0}", packs.Count());

    DzManager& manager = DzManager::Instance();
    int64_t parts = 0, looseFiles = 0;
    for (const auto& [resType, pack] : packs) {
        if (pack.IsV1()) parts += std::ssize(pack.parts);
        looseFiles += pack.looseFiles.Count();
    }
    // Three version-1 parts and 50 loose files make 200 * 3 + 50 = 650. Version-2 packages add
    // nothing for their parts.
    manager.totalDownloadSize = PartWeight * parts + looseFiles;
    manager.currentDownloadSize = 0;
    GameLog::Debug("ProcessRepairCheck_CollectDzToCheck valid dz v1 files {0}", parts);
    GameLog::Debug("ProcessRepairCheck total files to check {0}", manager.totalDownloadSize);

    co_await CheckDz();
    co_await CheckDzV2();
    co_await CheckFiles();
    GameLog::Debug("ProcessRepairCheck finish check files ");
    Merge();
}

/// A version-2 package has changed its parts since it was listed.
bool RepairCheck::HasItsFiles(const std::string& resType, const Pack& pack)
{
    // Both lists are required even of a type that has no package parts.
    for (const char* name : {"file_list", "file_index"}) {
        if (!PUtil::CheckFileExists(DzUtil::GetResTypeIndexPath(resType, name))) return false;
    }
    if (pack.parts.empty() || pack.dzVersion == VFSConst::FS_PKG_V2) return true;
    // A pack with parts in neither of the two formats fails here, as does a version-1 pack that
    // lacks a single part.
    return pack.IsV1() &&
           std::ranges::all_of(pack.parts, [](const auto& part) { return PUtil::CheckFileExists(part.DeployedPath()); });
}

Routine RepairCheck::CollectFilesToCheck()
{
    DzManager& manager = DzManager::Instance();
    for (auto& [resType, pack] : packs) {
        co_await manager.LoadResTypeFileIndex(resType);
        // A type whose index can't be loaded is dropped, and the pass goes on with the next one.
        if (manager.IsBroken()) {
            Drop(resType);
            continue;
        }
        // Taken over now, because the next round loads another type into the same field of the
        // manager.
        pack.index = manager.resTypeFileIndex->entries;
        const std::vector<std::string> lines = DzUtil::ReadFileList(resType);
        GameLog::Debug("ProcessRepairCheck_CollectFilesToCheck resType {0} found files {1}", resType, lines.size());
        for (const std::string& line : lines) {
            // The list holds paths below "res", while the index has them with the folder in front.
            // A line without an index entry has no sum to compare with and is left out.
            if (const SharedText* md5 = pack.index.Find(DzManager::ASSETS_EXTRA_DIR + line)) pack.looseFiles.TryAdd(line, *md5);
        }
    }
}

/// A version-1 package can only be checked by whole parts, so one bad part condemns it.
Routine RepairCheck::CheckDz()
{
    GameLog::Debug("ProcessRepairCheck_CheckDz {0}", packs.Count());
    int64_t& progress = DzManager::Instance().currentDownloadSize;
    for (const auto& [resType, pack] : packs) {
        if (!pack.IsV1()) continue;
        // Where the progress would stand after all parts of this pack. If the first of three parts
        // is bad, progress is at 200 of 600; with 50 loose files it then jumps to 650, because
        // neither the other parts nor the loose files of a dropped pack are checked. Without the
        // jump the total would never be reached.
        const int64_t progressAfter = progress + PartWeight * std::ssize(pack.parts);
        for (const DownloadResFileItem& part : pack.parts) {
            GameLog::Debug("ProcessRepairCheck_CheckDz start check dz {0} {1}", part.DeployedPath(), part.md5);
            co_await md5Checker->StartCheck(part.DeployedPath(), part.md5);
            progress += PartWeight;
            if (md5Checker->IsEqual) continue;
            GameLog::Debug("ProcessRepairCheck_CheckDz finish check dz {0} {1} not equal", part.DeployedPath(), part.md5);
            progress = progressAfter + pack.looseFiles.Count();
            Drop(resType);
            break;
        }
    }
}

/// A version-2 package knows the sums of its files.
Routine RepairCheck::CheckDzV2()
{
    GameLog::Debug("ProcessRepairCheck_CheckDzV2 check dz v2 {0}", packs.Count());
    DzManager& manager = DzManager::Instance();
    for (auto& [resType, pack] : packs) {
        if (pack.dzVersion != VFSConst::FS_PKG_V2) continue;
        const int id = manager.AddFileSystem(resType);
        if (id < 0) {
            GameLog::Debug("ProcessRepairCheck_CheckDzV2 add file system error {0} dzId {1}", resType, id);
            // The package can't be opened and its type is dropped, so its loose files count as
            // done.
            manager.currentDownloadSize += pack.looseFiles.Count();
            Drop(resType);
            continue;
        }
        const int before = pack.index.Count();
        // What this takes out of the index doesn't reach the merged result; the type itself stays.
        DzUtil::DropFilesMissingFromPack(id, resType, pack.index);
        GameLog::Debug("ProcessRepairCheck_CheckDzV2 resType {0} count {1} -> {2}", resType, before, pack.index.Count());
        manager.RemoveFileSystem(id);
        co_await NextFrame{};
    }
}

Routine RepairCheck::CheckFiles()
{
    GameLog::Debug("ProcessRepairCheck_CheckFiles start check files {0}", packs.Count());
    for (auto& [resType, pack] : packs) {
        for (const auto& [line, md5] : pack.looseFiles) {
            co_await md5Checker->StartCheck(UpdateConfig::SandboxPath(Format("{0}/{1}", DzManager::LOCAL_RES_DIR, line)),
                                            md5.ToString());
            // Counted before the comparison, so good and bad files both move the progress.
            ++DzManager::Instance().currentDownloadSize;
            if (md5Checker->IsEqual) continue;
            GameLog::Debug("ProcessRepairCheck_CheckFiles finish check file {0} {1} not equal", line, md5);
            // The entry leaves the index and not the map that this loop walks. The type stays
            // installed without this file.
            pack.index.Remove(DzManager::ASSETS_EXTRA_DIR + line.ToString());
        }
    }
}

void RepairCheck::Drop(const std::string& resType)
{
    DzManager::RemoveLocalDzListItem(resType);
    VersionManager::Instance().RemoveResTypeVersion(resType);
    // The entry goes last, since the callers pass a key they got from this very map.
    packs.Remove(resType);
}

void RepairCheck::Merge()
{
    for (const auto& [resType, pack] : packs) {
        result.resTypeVersions.Set(resType, pack.version);
        for (const auto& [path, md5] : pack.index) {
            // A path that occurs in several packs keeps the sum that was added first.
            result.fileIndex.TryAdd(path, md5);
            if (pack.IsV1()) result.resTypeFileIndex.TryAdd(path, md5);
        }
    }
    GameLog::Debug("ProcessRepairCheck finish resTypes {0} localFileIndex {1} localResTypeFileIndex {2}", packs.Count(),
                   result.fileIndex.Count(), result.resTypeFileIndex.Count());
}

}
