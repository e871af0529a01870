#pragma once

#include "core/containers/ordered_map.h"
#include "host/object/no_case.h"
#include "host/scene/routine.h"
#include "update/download/download_task.h"

namespace Draxen::Update
{

/// One file of a version, as a range of one of the server's data files. It is its own download task.
struct ResIndex : DownloadTask {
    std::string version;  // whose data file holds the bytes
    std::string absRelPath, resType;
    int32_t index = 0;  // of the data file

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
    OrderedMap<std::string, Held<ResIndex>, NoCase, NoCase> entries;
    std::string version;    // that it is the listing of; empty until it is whole
    std::string readError;  // of the last `ReadOverFrames`; empty after a good one

    Routine ReadOverFrames(std::string filePath);  // the first format

    // These throw.
    void ReadV1(std::string_view bytes);
    std::vector<ResOpItem> ReadV3(std::string_view bytes);

    void Clear();

private:
    void Add(Held<ResIndex> entry);
};

}
