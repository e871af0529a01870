/*
 * Stores one growing log of bytes as numbered files, each with a head in front of its content.
 * Offsets count content only, so a place in a file is the head's size plus the offset less the
 * part's start. Opening takes parts in order until one is missing or does not continue the last;
 * appending fills the last part and adds new ones. Flushing syncs the content before it records
 * the promised size in the first part. The list of parts is shared with readers under a lock,
 * while their bytes are read and written outside it.
 */
#include "host/assets/part_files.h"

#include "host/device/whole_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <cerrno>
#include <system_error>

namespace host
{

namespace
{

/// The one thing that is overwritten in place, so it is stored twice: half a write promises nothing.
struct Promise {
    uint64_t size = 0;
    // Derived from the size that is given, so Promise{100} stores 100 and its complement, and the
    // default pair is a valid 0.
    uint64_t inverse = ~size;

    uint64_t Size() const { return inverse == ~size ? size : 0; }
};

struct PartHead {
    char mark[4] = {'K', 'W', 'P', 'K'};
    uint32_t version = 2;
    uint64_t start = 0;  // of the part's content in the whole log
    Promise promise;     // only that of the first part counts

    bool IsPart() const { return std::memcmp(mark, PartHead().mark, sizeof mark) == 0 && (version == 1 || version == 2); }
};
// Heads go to the disk just as they lie in memory, so the byte order is part of the format.
static_assert(std::endian::native == std::endian::little);

[[noreturn]] void Fail(const std::string& path, int error = errno)
{
    throw std::system_error(error, std::generic_category(), path);
}

/// While this file exists, that many new parts are on their way to the place of the old ones.
std::string MovePath(const std::string& base)
{
    return base + "move.dz";
}

// On failure errno is still that of pwrite, for the caller to pass on. A short write goes on with
// the rest.
bool WriteAt(int file, uint64_t offset, std::string_view bytes)
{
    while (!bytes.empty()) {
        const ssize_t count = pwrite(file, bytes.data(), bytes.size(), static_cast<off_t>(offset));
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return false;
        offset += static_cast<uint64_t>(count);
        bytes.remove_prefix(static_cast<size_t>(count));
    }
    return true;
}

// A result below `length` means the end of the file or an error; callers can't tell which.
size_t ReadAt(int file, uint64_t offset, char* to, size_t length)
{
    size_t done = 0;
    while (done < length) {
        const ssize_t count = pread(file, to + done, length - done, static_cast<off_t>(offset + done));
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) break;
        done += static_cast<size_t>(count);
    }
    return done;
}

}

// The limit leaves room for at least one byte of content. With a capacity of 0, Append would add
// parts forever.
PartFiles::PartFiles(std::string base, std::string suffix, Opening opening, uint64_t partSize)
    : base(std::move(base)), suffix(std::move(suffix)), partSize(std::max<uint64_t>(partSize, sizeof(PartHead) + 1))
{
    if (opening == Opening::Create) {
        AddPart();
        return;
    }
    while (OpenPart(opening)) {}
    if (!parts.empty()) return;

    const std::string path = PathAt(0);
    struct stat status{};
    // A first file that is there but was not accepted is an error even when writing, because
    // AddPart would delete it.
    if (stat(path.c_str(), &status) == 0) Fail(path, EINVAL);
    if (opening == Opening::Read) Fail(path, ENOENT);
    AddPart();
}

PartFiles::~PartFiles()
{
    for (const Part& part : parts) close(part.file);
}

bool PartFiles::OpenPart(Opening opening)
{
    const std::string path = PartPath(base, parts.size(), suffix);
    const int file = open(path.c_str(), (opening == Opening::Read ? O_RDONLY : O_RDWR) | O_CLOEXEC);
    if (file < 0) {
        if (errno == ENOENT) return false;
        Fail(path);
    }
    PartHead head;
    struct stat status{};
    const bool isPart = ReadAt(file, 0, reinterpret_cast<char*>(&head), sizeof head) == sizeof head && head.IsPart();
    // A part must start where the ones before it end: after contents of 100 and 50 bytes, the
    // third needs a start of 150. Otherwise it belongs to another state of the log, and the log
    // ends before it.
    if (!isPart || head.start != size_ || fstat(file, &status) != 0) {
        close(file);
        endsEarly_ = true;
        return false;
    }
    if (parts.empty()) promisedSize_ = head.promise.Size();
    const uint64_t length = static_cast<uint64_t>(status.st_size) - sizeof head;
    parts.push_back({file, size_, length});
    size_ += length;
    return true;
}

void PartFiles::AddPart()
{
    // Parts left over from a longer log must not continue this one.
    Remove(base, parts.size(), suffix);
    const std::string path = PartPath(base, parts.size(), suffix);
    const PartHead head{.start = size_};
    ReplaceFileDurably(path, {reinterpret_cast<const char*>(&head), sizeof head});  // half a head would count as damage
    const int file = open(path.c_str(), O_RDWR | O_CLOEXEC);
    if (file < 0) Fail(path);
    // Only the change of the list needs the lock, so readers don't wait for the disk.
    const std::lock_guard lock(partsLock);
    parts.push_back({file, size_, 0});
}

// Returns a copy, since the list may move when a part is added. With starts 0, 100 and 150, offset
// 120 finds 150 as the first start after it and takes the part before, the one from 100. Offsets
// past the end give the last part.
PartFiles::Part PartFiles::PartAt(uint64_t offset) const
{
    const std::lock_guard lock(partsLock);
    const auto after =
        std::upper_bound(parts.begin(), parts.end(), offset, [](uint64_t at, const Part& part) { return at < part.start; });
    return *std::prev(after);
}

std::string PartFiles::PathAt(uint64_t offset) const
{
    const std::lock_guard lock(partsLock);
    size_t number = 0;
    while (number + 1 < parts.size() && parts[number + 1].start <= offset) ++number;
    return PartPath(base, number, suffix);
}

size_t PartFiles::Read(uint64_t offset, char* to, size_t length) const
{
    size_t done = 0;
    while (done < length) {
        const Part part = PartAt(offset + done);
        const uint64_t within = offset + done - part.start;
        if (within >= part.length) break;
        const size_t wanted = static_cast<size_t>(std::min<uint64_t>(length - done, part.length - within));
        const size_t count = ReadAt(part.file, sizeof(PartHead) + within, to + done, wanted);
        done += count;
        // After a short read the next part must not follow, or its bytes would land at the wrong
        // place in the result.
        if (count < wanted) break;
    }
    return done;
}

void PartFiles::Append(std::string_view bytes)
{
    const uint64_t capacity = partSize - sizeof(PartHead);
    while (!bytes.empty()) {
        // A part written under a larger limit may exceed the capacity. It counts as full, which
        // also keeps the subtraction below from wrapping.
        if (parts.back().length >= capacity) AddPart();
        const Part part = parts.back();
        const std::string_view piece = bytes.substr(0, static_cast<size_t>(capacity - part.length));
        if (!WriteAt(part.file, sizeof(PartHead) + part.length, piece)) Fail(PathAt(size_));
        // The length grows only once the bytes are in the file, so a reader who sees the new
        // length finds them there.
        const std::lock_guard lock(partsLock);
        parts.back().length += piece.size();
        size_ += piece.size();
        bytes.remove_prefix(piece.size());
    }
}

void PartFiles::Cut(uint64_t size)
{
    const std::lock_guard lock(partsLock);
    // The first part stays even when all is cut. With starts 0, 100 and 150, a cut to 100 drops
    // the last two and leaves the first with 100 bytes.
    while (parts.size() > 1 && parts.back().start >= size) {
        close(parts.back().file);
        parts.pop_back();
        unlink(PartPath(base, parts.size(), suffix).c_str());
    }
    Part& last = parts.back();
    last.length = size - last.start;
    size_ = size;
    // What is appended again in the cut range must be synced again.
    flushed = std::min(flushed, size);
    if (ftruncate(last.file, static_cast<off_t>(sizeof(PartHead) + last.length)) != 0)
        Fail(PartPath(base, parts.size() - 1, suffix));
}

void PartFiles::Flush()
{
    for (size_t number = 0; number < parts.size(); ++number) {
        const Part& part = parts[number];
        // Parts that end at or before `flushed` are skipped. It starts at 0 after opening, so the
        // first flush syncs every part that has content.
        if (part.start + part.length > flushed && fdatasync(part.file) != 0) Fail(PartPath(base, number, suffix));
    }
    flushed = size_;
    if (size_ <= promisedSize_) return;

    // This needs no sync of its own: should it get lost, the promise before it still holds.
    const Promise promise{size_};
    // Written after the syncs above, or a crash could leave a promise for bytes that never reached
    // the disk.
    if (!WriteAt(parts.front().file, offsetof(PartHead, promise), {reinterpret_cast<const char*>(&promise), sizeof promise}))
        Fail(PathAt(0));
    promisedSize_ = size_;
}

void PartFiles::ReplaceOriginals()
{
    // The new parts must be on the disk before the note declares them the ones to keep.
    Flush();
    ReplaceFileDurably(MovePath(base), std::to_string(parts.size()));
    FinishReplacing(base, suffix);
    const std::lock_guard lock(partsLock);
    // The open files stay valid through the renaming; only the paths built from now on change.
    suffix.clear();
}

void PartFiles::FinishReplacing(const std::string& base, const std::string& suffix)
{
    const std::optional<std::string> note = ReadWholeFile(MovePath(base));
    // Without a note the count is 0: nothing is moved, and parts with the suffix are deleted below
    // as unfinished.
    const size_t count = note ? std::strtoul(note->c_str(), nullptr, 10) : 0;
    bool moved = false;
    for (size_t number = 0; number < count; ++number) {
        const std::string from = PartPath(base, number, suffix);
        if (rename(from.c_str(), PartPath(base, number).c_str()) == 0)
            moved = true;
        else if (errno != ENOENT)  // missing: moved before the crash
            Fail(from);
    }
    if (moved) Remove(base, count, "");
    // The note goes only after all renames, since a repeated run takes the count from it.
    if (note) unlink(MovePath(base).c_str());
    // The suffix must not be empty here, or this would delete the log itself.
    Remove(base, 0, suffix);
}

// Stops at the first number that can't be deleted, so parts behind a gap stay.
void PartFiles::Remove(const std::string& base, size_t number, const std::string& suffix)
{
    while (unlink(PartPath(base, number, suffix).c_str()) == 0) ++number;
}

std::string PartFiles::PartPath(const std::string& base, size_t number, const std::string& suffix)
{
    return base + std::to_string(number) + suffix + ".dz";
}

uint32_t PartFiles::Version(const std::string& base)
{
    const int file = open(PartPath(base, 0).c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return 0;
    PartHead head;
    const bool isPart = ReadAt(file, 0, reinterpret_cast<char*>(&head), sizeof head) == sizeof head && head.IsPart();
    close(file);
    return isPart ? head.version : 0;
}

}
