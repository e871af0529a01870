/*
 * Replaces the C library's calls that write, rename, cut, delete and sync files, so that a chosen
 * one can fail. Writes pass through `MayWrite` and the other changes through `BeforeChange`; both
 * count `left` down and then act as `fault` says. Calls that are let through go on to the kernel
 * or to the library's own function, since calling the replaced name would recurse. For a power
 * cut, `IsFile` notes old lengths in `unsynced`, syncs drop them, and `Strike` cuts back the rest.
 */
#include "disk_faults.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <map>
#include <mutex>

namespace
{

enum class Fault { None, Kill, CutPower, Full };

std::atomic<Fault> fault = Fault::None;
std::atomic<int> left = 0;  // until the fault

/// Files that hold more than the disk would after a power cut.
struct Unsynced {
    int file;
    off_t length;  // on the disk
};
// Keyed by inode, so writes through several descriptors share the first length noted. The
// duplicated descriptor keeps a file within reach after its owner has closed, renamed or deleted
// it.
std::map<ino_t, Unsynced> unsynced;
std::mutex unsyncedLock;

// `_exit` flushes no buffers and runs no destructors, as in a real kill. The lock is held to the
// end, so no other thread can add a file meanwhile.
[[noreturn]] void Strike()
{
    const std::lock_guard guard(unsyncedLock);
    for (const auto& [number, kept] : unsynced) syscall(SYS_ftruncate, kept.file, kept.length);
    _exit(DiskFaults::KilledExitCode);
}

int NoteSync(int descriptor)
{
    struct stat status{};
    const std::lock_guard guard(unsyncedLock);
    if (fstat(descriptor, &status) != 0) return -1;
    if (const auto kept = unsynced.extract(status.st_ino)) close(kept.mapped().file);
    return 0;
}

// Has to run before the write, while `st_size` is still the old length. Standard streams, pipes
// and sockets don't count as changes.
bool IsFile(int descriptor)
{
    struct stat status{};
    if (fault == Fault::None || descriptor <= STDERR_FILENO || fstat(descriptor, &status) != 0 || !S_ISREG(status.st_mode))
        return false;
    const std::lock_guard guard(unsyncedLock);
    if (fault == Fault::CutPower && !unsynced.contains(status.st_ino))
        unsynced[status.st_ino] = {dup(descriptor), status.st_size};
    return true;
}

// A path that doesn't exist isn't counted, as the call would change nothing. The process ends
// before the change is made.
void BeforeChange(int folder, const char* path)
{
    const bool kills = fault == Fault::Kill || fault == Fault::CutPower;
    if (kills && faccessat(folder, path, F_OK, 0) == 0 && --left == 0) Strike();
}

// After `KillAt(2)` the first write leaves 1 and passes; the second reaches 0, puts half its bytes
// and ends the process. After `FillAt(2)` the second and all later writes fail, as `left` stays at
// 0 or below.
template <class WriteHalf>
bool MayWrite(int descriptor, WriteHalf writeHalf)
{
    if (!IsFile(descriptor) || --left > 0) return true;
    if (fault != Fault::Full) {
        writeHalf();
        Strike();
    }
    errno = ENOSPC;
    return false;
}

template <class Function>
Function* Real(Function*, const char* name)
{
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}

void DiskFaults::KillAt(int change)
{
    left = change;
    fault = Fault::Kill;
}

void DiskFaults::CutPowerAt(int change)
{
    left = change;
    fault = Fault::CutPower;
}

void DiskFaults::FillAt(int write)
{
    left = write;
    fault = Fault::Full;
}

bool DiskFaults::Heal()
{
    return fault.exchange(Fault::None) == Fault::Full && left <= 0;
}

extern "C" {

ssize_t write(int descriptor, const void* bytes, size_t size)
{
    const auto put = [&](size_t count) { return syscall(SYS_write, descriptor, bytes, count); };
    return MayWrite(descriptor, [&] { put(size / 2); }) ? put(size) : -1;
}

ssize_t pwrite(int descriptor, const void* bytes, size_t size, off_t offset)
{
    const auto put = [&](size_t count) { return syscall(SYS_pwrite64, descriptor, bytes, count, offset); };
    return MayWrite(descriptor, [&] { put(size / 2); }) ? put(size) : -1;
}

size_t fwrite(const void* items, size_t size, size_t count, FILE* file)
{
    static const auto real = Real(&fwrite, "fwrite");
    // Without the flush the half would still be in the stream's buffer, which `_exit` drops.
    const auto writeHalf = [&] { real(items, size, count / 2, file), fflush(file); };
    return MayWrite(fileno(file), writeHalf) ? real(items, size, count, file) : 0;
}

ssize_t sendfile(int to, int from, off_t* offset, size_t size) noexcept  // as the standard library copies files
{
    const auto put = [&](size_t count) { return syscall(SYS_sendfile, to, from, offset, count); };
    return MayWrite(to, [&] { put(size / 2); }) ? put(size) : -1;
}

int ftruncate(int descriptor, off_t size) noexcept
{
    BeforeChange(AT_FDCWD, ".");
    return static_cast<int>(syscall(SYS_ftruncate, descriptor, size));
}

int rename(const char* from, const char* to) noexcept
{
    BeforeChange(AT_FDCWD, from);
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}

int renameat2(int fromFolder, const char* from, int toFolder, const char* to, unsigned flags) noexcept
{
    // Refused before the count, so an exchange that isn't supported uses up no change.
    if (flags == RENAME_EXCHANGE && !DiskFaults::exchangesFolders) {
        errno = EINVAL;
        return -1;
    }
    BeforeChange(fromFolder, from);
    return static_cast<int>(syscall(SYS_renameat2, fromFolder, from, toFolder, to, flags));
}

int unlinkat(int folder, const char* path, int flags) noexcept
{
    BeforeChange(folder, path);
    return static_cast<int>(syscall(SYS_unlinkat, folder, path, flags));
}

int unlink(const char* path) noexcept
{
    return unlinkat(AT_FDCWD, path, 0);
}

int remove(const char* path) noexcept
{
    static const auto real = Real(&remove, "remove");
    BeforeChange(AT_FDCWD, path);
    return real(path);
}

// A kill loses nothing that was written, and thousands of starts would wait for the disk.
int fsync(int descriptor)
{
    return NoteSync(descriptor);
}

int fdatasync(int descriptor)
{
    return NoteSync(descriptor);
}

int syncfs(int) noexcept
{
    const std::lock_guard guard(unsyncedLock);
    for (const auto& [number, kept] : unsynced) close(kept.file);
    unsynced.clear();
    return 0;
}
}
