/*
 * Builds the jobs that deploy checked pack files and unpack the pre-download archive. Each job
 * shares a byte counter with its PackWorker for progress, and turns exceptions into a Failure,
 * with no value meaning success. Deploy moves plain files and unpacks zips one after another;
 * Unzip extracts chosen entries of a single archive.
 */
#include "update/packs/pack_worker.h"

#include "core/file_util.h"
#include "host/codecs/zip.h"
#include "host/device/whole_file.h"
#include "update/config/update_config.h"
#include "update/dz_manager.h"

#include <filesystem>

namespace Draxen::Update
{

using Utility::FileUtil;

namespace
{

// For an archive, target is the folder to unpack into, otherwise the file's new path. The size is
// the pack file's own, not its unpacked size.
struct Placement {
    std::string source, target;
    int64_t size;
    bool isArchive;
};

/// Turns the reader's reports on single entries into the bytes of all entries so far.
ZipReader::Progress OnDeployExtractProgress(std::function<void(int64_t extracted)> report)
{
    return [report, current = static_cast<const ZipReader::Entry*>(nullptr), finished = int64_t{0}](const ZipReader::Entry& entry,
                                                                                                    int64_t written) mutable {
        // A new entry's address shows that the last one is complete. After an entry of 100 bytes,
        // 20 bytes of the next are reported as 120.
        if (current && current != &entry) finished += current->size;
        current = &entry;
        report(finished + written);
    };
}

/// False if it would fill the disk: nothing could be updated any more.
bool Unpack(const Placement& archive, std::atomic<int64_t>& bytesDone)
{
    ZipReader reader(archive.source);
    double unpackedSize = 0;
    for (const ZipReader::Entry& entry : reader.entries()) unpackedSize += static_cast<double>(entry.size);
    constexpr double Reserve = 4 << 20;  // for the updates that follow
    if (unpackedSize + Reserve > static_cast<double>(std::filesystem::space(archive.target).available)) return false;
    reader.Extract(archive.target, {}, OnDeployExtractProgress([&, before = bytesDone.load()](int64_t extracted) {
                       // Progress is counted in pack file sizes, so unpacked bytes are scaled
                       // down: 20 of 40 MB from a 10 MB archive add 5 MB.
                       const double share = std::clamp(static_cast<double>(extracted) / unpackedSize, 0.0, 1.0);
                       bytesDone = before + static_cast<int64_t>(share * static_cast<double>(archive.size));
                   }));
    return true;
}

// Stops at the first failure; files placed before it stay where they are.
std::optional<PackWorker::Failure> DeployResPackThread(const std::vector<Placement>& files, std::atomic<int64_t>& bytesDone)
{
    int64_t finished = 0;
    for (const Placement& file : files) {
        try {
            if (!file.isArchive)
                MoveFileDurably(file.source, file.target);
            else if (!Unpack(file, bytesDone))
                return PackWorker::Failure{DzErrorCode::SpaceNotEnough, file.source + " unpacks to more than there is room for"};
        } catch (const std::exception& error) {
            return PackWorker::Failure{file.isArchive ? DzErrorCode::UnzipError : DzErrorCode::MoveFileError, error.what()};
        }
        // Sets the exact sum, replacing the scaled estimate an archive left behind.
        bytesDone = finished += file.size;
    }
    return std::nullopt;
}

}

Held<PackWorker> PackWorker::Deploy(const PackFiles& files)
{
    const std::string resFolder = UpdateConfig::SandboxPath(DzManager::LOCAL_RES_DIR);
    // The folder must exist before the job runs, since asking for the free space of a missing path
    // throws.
    FileUtil::CreateDirectory(resFolder);
    std::vector<Placement> placements;
    for (const DownloadResFileItem& file : files) {
        const bool isArchive = file.fileType == FileType::ZIP_FILE;
        placements.push_back({file.CheckedPath(), isArchive ? resFolder : file.DeployedPath(), file.size, isArchive});
    }
    const auto worker = Make<PackWorker>();
    // The job holds its own copy of the placements and shares the counter, so it needs neither the
    // caller's list nor the worker itself.
    worker->job.emplace([placements, bytesDone = worker->bytesDone] { return DeployResPackThread(placements, *bytesDone); });
    return worker;
}

Held<PackWorker> PackWorker::Unzip(std::string archive, std::string folder, std::vector<std::string> patterns)
{
    const auto worker = Make<PackWorker>();
    worker->job.emplace([=, bytesDone = worker->bytesDone]() -> std::optional<Failure> {
        try {
            ZipReader(archive).Extract(folder, patterns, OnDeployExtractProgress([&](int64_t bytes) { *bytesDone = bytes; }));
            return std::nullopt;
        } catch (const std::exception& error) {
            return Failure{DzErrorCode::UnzipError, error.what()};
        }
    });
    return worker;
}

}
