/*
 * Joins neighbouring ranges of a remote file into fewer requests, and cuts the downloaded result
 * into single files again. `GetMergeTasks` sorts the tasks and takes one run after the other from
 * the front. `MergedFile` then walks through the download, finds where each part lies, copies it
 * into a temporary file and renames that when its MD5 fits. The parts must come in ascending
 * order, since the search for heads goes only forward.
 */
#include "update/download/merged_tasks.h"

#include "core/text.h"
#include "host/codecs/crypto.h"
#include "update/config/update_config.h"
#include "update/download/output_file.h"
#include "update/download/web_file_request.h"

#include <filesystem>
#include <regex>

namespace Draxen::Update
{

namespace fs = std::filesystem;
using Request::OutputFile;

namespace
{

constexpr size_t MaxRangeText = 3000;   // characters that servers take in a header
constexpr int64_t HeaderWindow = 1024;  // bytes in which the head of a part is looked for
constexpr int64_t CopySize = 65536;

using Run = std::span<const Held<DownloadTask>>;

int64_t EndOf(const DownloadTask& task)
{
    // The end is exclusive: offset 100 with size 50 ends at 150. The 64-bit size makes the sum
    // 64-bit too.
    return task.offset + task.size;
}

std::string RangeOf(const DownloadTask& task)
{
    // HTTP ranges include their last byte, so offset 100 with size 50 becomes `100-149`.
    return Format("{0}-{1}", task.offset, EndOf(task) - 1);
}

bool AreRangesOfOneFile(const DownloadTask& a, const DownloadTask& b)
{
    // Whole files have a negative offset and stay alone. Testing `a` is enough, since after
    // sorting the offset of `b` in the same file is no smaller.
    return a.fileUrl == b.fileUrl && a.offset >= 0 && a.size >= 0 && b.size >= 0;
}

/// How many of the first tasks go into one block.
size_t BlockLength(Run tasks, int32_t limit)
{
    size_t count = 1;
    for (; count < tasks.size(); ++count) {
        const DownloadTask &previous = *tasks[count - 1], &next = *tasks[count];
        // The limit applies to two neighbouring starts, not to the whole block: with a limit of
        // 100, ranges at 0, 90 and 180 become one block.
        if (!AreRangesOfOneFile(previous, next) || next.offset - previous.offset >= limit) break;
    }
    return count;
}

/// How many of the first tasks go into one request for several ranges. An empty range can't be asked for.
size_t MultiRangeLength(Run tasks)
{
    // The first task is counted unseen, so a run is never empty and the loop in `GetMergeTasks`
    // always advances.
    size_t count = 1, textSize = RangeOf(*tasks.front()).size();
    for (; count < tasks.size(); ++count) {
        const DownloadTask &previous = *tasks[count - 1], &next = *tasks[count];
        // Ranges may touch but not overlap: after `0-99`, an offset of 100 still fits, while 99
        // starts a new request.
        if (!AreRangesOfOneFile(previous, next) || previous.size == 0 || next.size == 0 || next.offset < EndOf(previous)) break;
        // The 1 is the comma: `0-99,200-299` counts 4 + 1 + 7 = 12 characters.
        textSize += 1 + RangeOf(next).size();
        if (textSize > MaxRangeText) break;
    }
    return count;
}

void Fill(MultiDownloadTask& merged, Run parts, bool withGaps)
{
    const DownloadTask& first = *parts.front();
    merged.fileUrl = first.fileUrl;
    merged.offset = first.offset;
    merged.isRenew = first.isRenew;
    merged.speedType = first.speedType;
    // The merged task gets no MD5 of its own; its parts keep theirs, and are checked when they are
    // cut out.
    merged.subTask.assign(parts.begin(), parts.end());

    int64_t end = 0;
    for (const Held<DownloadTask>& part : parts) {
        merged.taskSize += part->size;
        // Ranges in a block may contain one another, so the last need not end last: `0-99`
        // followed by `10-19` ends at 100.
        end = std::max(end, EndOf(*part));
    }
    // The parts `0-99` and `200-299` give 300 bytes as a block with its gap, but 200 as separate
    // ranges.
    merged.size = withGaps ? end - first.offset : merged.taskSize;
    const std::string fileName = fs::path(first.fileUrl).filename().string();
    merged.filePath = UpdateConfig::SandboxPath(Format("temp/{0}_{1}_{2}", fileName, merged.offset, merged.size));
}

Held<DownloadTask> MergeBlock(Run parts)
{
    const auto merged = Make<MultiDownloadTask>();
    Fill(*merged, parts, true);
    return merged;
}

Held<DownloadTask> MergeRanges(Run parts)
{
    const auto merged = Make<MultiRangeDownloadTask>();
    Fill(*merged, parts, false);
    std::vector<std::string> ranges;
    for (const Held<DownloadTask>& part : parts) ranges.push_back(RangeOf(*part));
    merged->mulitRange = Join(ranges, ",");
    return merged;
}

}

DownloadTasks GetMergeTasks(DownloadTasks tasks, TaskMergeMode mode, int32_t blockLimit)
{
    const bool isBlock = mode == TaskMergeMode::Block;
    if (!isBlock && mode != TaskMergeMode::MultiRange) return tasks;
    // Sorting brings ranges of the same file next to each other, which the search for runs depends
    // on.
    std::ranges::stable_sort(tasks, [](const auto& x, const auto& y) { return DownloadTask::Comparison(*x, *y) < 0; });

    DownloadTasks merged;
    for (Run rest = tasks; !rest.empty();) {
        const Run run = rest.first(isBlock ? BlockLength(rest, blockLimit) : MultiRangeLength(rest));
        // A run of one keeps its original task, and so its own path and MD5.
        merged.push_back(run.size() == 1 ? run.front() : isBlock ? MergeBlock(run) : MergeRanges(run));
        rest = rest.subspan(run.size());
    }
    return merged;
}

// The first range has an open end, which suits a block: with a task offset of 1000, the part at
// 1200 lies at byte 200 of this file.
MergedFile::MergedFile(const MultiDownloadTask& task, std::string filePath)
    : path(std::move(filePath)), file(path, std::ios::binary), buffer(CopySize, '\0'), range{task.offset, INT64_MAX}
{
    if (dynamic_cast<const MultiRangeDownloadTask*>(&task)) FindNextRange();  // without a head, it is one range after all
}

MergedFile::~MergedFile()
{
    std::error_code leftBehind;
    fs::remove(path, leftBehind);
}

bool MergedFile::Extract(const DownloadTask& part)
{
    // A range can serve several parts: `0-199` covers both `0-99` and `100-199` without another
    // search.
    while (part.offset < range.begin || EndOf(part) > range.end) {
        position = range.start + range.end - range.begin;
        if (!FindNextRange()) return false;
    }
    position = range.start + part.offset - range.begin;
    return CopyAndCheck(part);
}

/// Looks for the next head of a multipart body. Servers may join ranges that touch.
bool MergedFile::FindNextRange()
{
    // At most 18 digits, so that `stoll` can't overflow.
    static const std::regex head("Content-Range: bytes ([0-9]{1,18})-([0-9]{1,18})/[0-9]*\r\n\r\n", std::regex::icase);
    // Kept because `Read` moves `position`, while the match is counted from the start of the
    // window.
    const int64_t windowStart = position;
    const std::string_view window = Read(HeaderWindow);
    std::cmatch match;
    if (!std::regex_search(window.data(), window.data() + window.size(), match, head)) return false;
    // `bytes 200-299/1000` gives begin 200 and end 300; the start is the byte just behind the
    // blank line.
    range = {std::stoll(match[1]), std::stoll(match[2]) + 1, windowStart + match.position() + match.length()};
    return range.end > range.begin;
}

bool MergedFile::CopyAndCheck(const DownloadTask& part)
{
    const std::string tempPath = part.filePath + Request::WebFileRequest::TEMP_EXT;
    OutputFile copy(tempPath, OutputFile::Mode::Replace);
    Md5 md5;
    while (copy.length() < part.size) {
        const std::string_view piece = Read(std::min(CopySize, part.size - copy.length()));
        // A download that ends early leaves a short copy, which then fails the MD5 check.
        if (piece.empty()) break;
        copy.Write(piece);
        md5.Add(piece);
    }
    // Closed before the rename, so a part whose last bytes can't be written throws without getting
    // its final name.
    copy.Close();
    const bool isIntact = Crypto::ToHex(md5.Finish()) == part.md5;
    if (isIntact)
        fs::rename(tempPath, part.filePath);
    else
        fs::remove(tempPath);
    return isIntact;
}

std::string_view MergedFile::Read(int64_t most)
{
    // A short read leaves the stream in a failed state, in which the next read would do nothing.
    file.clear();
    file.seekg(position).read(buffer.data(), most);
    position += file.gcount();
    // The view points into `buffer` and holds only until the next `Read`.
    return {buffer.data(), static_cast<size_t>(file.gcount())};
}

}
