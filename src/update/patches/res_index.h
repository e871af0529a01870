#pragma once

#include "core/containers/ordered_map.h"
#include "host/object/no_case.h"
#include "host/scene/routine.h"
#include "update/background_job.h"
#include "update/download/download_task.h"
#include "update/index/shared_text.h"

namespace Draxen::Update
{

/// An entry of the server's listing: one file of a version, as a range of one of the server's data files.
struct ListedFile {
    std::string_view version;  // whose data file holds the bytes
    std::string_view absRelPath, md5, resType;
    int32_t index;  // of the data file
    int32_t offset, size;

    static ListedFile Read(BinaryReader& reader);
    static ListedFile Of(std::string_view entry);  // refers to the entry's bytes
};

/// A listed file that is to be downloaded. It is its own download task.
struct ResIndex : DownloadTask {
    std::string version, absRelPath, resType;
    int32_t index = 0;
    std::optional<BackgroundJob<void>> sync;  // of one that stays loose, once it has arrived by itself

    ResIndex() = default;
    explicit ResIndex(const ListedFile& file);

    void ExtractFrom(const std::string& dataFile, const std::string& target) const;  // throws
};
using ResIndexes = std::vector<Held<ResIndex>>;

/// Fetches a data file whole, when most of it is needed.
struct FullPatchDataTask : DownloadTask {
    ResIndexes files;

    void ExtractFile(const ResIndex& file) const { file.ExtractFrom(filePath, file.filePath); }
};

/// What the server wants done to a file that the client already holds.
struct ResOpItem {
    enum Op { Normal = 0, Delete = 1, Duplicate = 2 };

    int32_t op = Normal;
    std::string version, absRelPath;
};

/// The server's listing of files by path. An entry that leaves its folder or has a negative range makes it damaged.
class ResIndexTable : public Shared
{
public:
    OrderedMap<SharedText, SharedText, NoCase, NoCase> entries;  // as they stand in the file: `ListedFile` reads them
    std::string version;                                         // that it is the listing of; empty until it is whole
    std::string readError;                                       // of the last `ReadOverFrames`; empty after a good one

    Routine ReadOverFrames(std::string filePath);  // the first format

    // These throw.
    void ReadV1(std::string bytes);
    std::vector<ResOpItem> ReadV3(std::string_view bytes);

    void Clear();

private:
    ListedFile ReadEntry(SharedTextReader& reader, bool isKept);
};

}
