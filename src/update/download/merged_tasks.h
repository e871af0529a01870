#pragma once

#include "update/download/download_task.h"

#include <fstream>

namespace Draxen::Update
{

/// Sorts the tasks, and replaces each run of neighbouring ranges by one merged task. In a block, a range begins less than
/// `blockLimit` bytes after the one before.
DownloadTasks GetMergeTasks(DownloadTasks tasks, TaskMergeMode mode, int32_t blockLimit);

/// Cuts the downloaded file of a merged task into its parts.
class MergedFile
{
public:
    MergedFile(const MultiDownloadTask& task, std::string path);
    ~MergedFile();  // deletes the file

    /// Call it for each part in order. Returns whether the part was there with its MD5, and now lies at its path.
    /// Throws `std::system_error` when it can't be written.
    bool Extract(const DownloadTask& part);

private:
    bool FindNextRange();
    bool CopyAndCheck(const DownloadTask& part);
    std::string_view Read(int64_t most);

    struct Range {
        int64_t begin, end;  // in the remote file
        int64_t start = 0;   // in this one
    };

    const std::string path;
    std::ifstream file;
    int64_t position = 0;
    std::string buffer;
    Range range;
};

}
