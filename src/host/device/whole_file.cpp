/*
 * Reads and replaces files through system calls, so that a reader finds either the old content or
 * the new one. A replacement is written under a name of its own in the same folder and then
 * renamed over the target. The durable variants also sync the content before the rename and the
 * folder after it. Interrupted calls are repeated, and short writes go on where they stopped.
 */
#include "host/device/whole_file.h"

#include <fcntl.h>
#include <fnmatch.h>
#include <sys/stat.h>
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include <filesystem>
#include <system_error>

namespace host
{

namespace
{

struct Descriptor {
    int number;
    ~Descriptor()
    {
        if (number >= 0) close(number);
    }
};

// Takes the reason from `errno`, so no other call may come between the failure and this.
[[noreturn]] void Fail(const std::string& path)
{
    throw std::system_error(errno, std::generic_category(), path);
}

}

std::optional<std::string> ReadWholeFile(const std::string& path)
{
    const Descriptor file{open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    if (file.number < 0) {
        if (errno == ENOENT || errno == ENOTDIR) return std::nullopt;
        Fail(path);
    }
    struct stat status{};
    if (fstat(file.number, &status) != 0) Fail(path);

    // For 10 bytes the buffer has 11: the first read can fill 10, and the next finds the end in
    // the last one. A read into no room would return 0 as well and look like the end.
    std::string bytes(static_cast<size_t>(status.st_size) + 1, '\0');  // the last read, which finds the end, needs room too
    size_t length = 0;
    for (;;) {
        if (length == bytes.size()) bytes.resize(length + 4096);  // the file has grown
        const ssize_t count = read(file.number, bytes.data() + length, bytes.size() - length);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail(path);
        if (count == 0) break;
        length += static_cast<size_t>(count);
    }
    bytes.resize(length);
    return bytes;
}

void ReplaceFile(const std::string& path, std::string_view bytes)
{
    FileReplacement file(path);
    file.Write(bytes);
    file.Commit();
}

void ReplaceFileDurably(const std::string& path, std::string_view bytes)
{
    FileReplacement file(path);
    file.Write(bytes);
    file.CommitDurably();
}

void MoveFileDurably(const std::string& from, const std::string& to)
{
    // The order matters: were the rename to reach the disk first, a power cut could leave the new
    // name with incomplete content. If the last sync throws, `to` already has the new content.
    SyncToDisk(from);
    if (rename(from.c_str(), to.c_str()) != 0) Fail(to);
    // A bare file name has no parent path, hence `absolute`.
    SyncToDisk(std::filesystem::absolute(to).parent_path());
}

void SyncToDisk(const std::string& path)
{
    // Reading is enough for `fsync`, and a folder can't be opened for writing.
    const Descriptor opened{open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    if (opened.number < 0 || fsync(opened.number) != 0) Fail(path);
}

bool SyncDiskOf(const std::string& folder)
{
    const Descriptor opened{open(folder.c_str(), O_RDONLY | O_CLOEXEC)};
    return opened.number >= 0 && syncfs(opened.number) == 0;
}

static std::string PathBeside(const std::string& path)
{
    static std::atomic<unsigned> number = 0;  // several threads may write the same file
    // "save.json" becomes something like "save.json.812-3.new", with the process before the dash
    // and the count after it. `RemoveLeftovers` looks for this form, so the two must change
    // together.
    return path + "." + std::to_string(getpid()) + "-" + std::to_string(number++) + ".new";
}

FileReplacement::FileReplacement(std::string target)
    : path(std::move(target)), beside(PathBeside(path)),
      descriptor(open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644))
{
    // The destructor doesn't run after a throw from here, and there is no descriptor to close.
    if (descriptor < 0) Fail(path);
}

FileReplacement::~FileReplacement()
{
    close(descriptor);
    if (!isCommitted) unlink(beside.c_str());
}

void FileReplacement::Write(std::string_view bytes)
{
    while (!bytes.empty()) {
        const ssize_t count = write(descriptor, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail(path);
        bytes.remove_prefix(static_cast<size_t>(count));
    }
}

void FileReplacement::Commit()
{
    if (rename(beside.c_str(), path.c_str()) != 0) Fail(path);
    // Set only after the rename has succeeded; until then the destructor removes the file beside.
    isCommitted = true;
}

void FileReplacement::CommitDurably()
{
    MoveFileDurably(beside, path);
    isCommitted = true;
}

/// Other files that end in ".new" are downloads that wait for their turn.
void FileReplacement::RemoveLeftovers(const std::string& folder)
{
    namespace fs = std::filesystem;
    std::error_code error, ignored;
    for (fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error), end;
         !error && entry != end; entry.increment(error)) {
        // "save.json.812-3.new" matches, "film.new" doesn't. The `+( )` groups need FNM_EXTMATCH.
        // Files of living processes match too, so no replacement may be under way below the
        // folder.
        if (fnmatch("*.+([0-9])-+([0-9]).new", entry->path().filename().c_str(), FNM_EXTMATCH) == 0)
            fs::remove(entry->path(), ignored);
    }
}

size_t WriteInto(const std::string& path, uint64_t offset, std::string_view bytes)
{
    const Descriptor file{open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0644)};
    size_t done = 0;
    while (file.number >= 0 && done < bytes.size()) {
        // Nothing is truncated, so bytes outside the written range stay. If 30 of 50 bytes for
        // offset 100 are taken, the next call writes 20 at 130. A result below `bytes.size()`
        // tells of a failure.
        const ssize_t count = pwrite(file.number, bytes.data() + done, bytes.size() - done, static_cast<off_t>(offset + done));
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) break;
        done += static_cast<size_t>(count);
    }
    return done;
}

}
