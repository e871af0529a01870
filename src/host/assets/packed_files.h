#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace host
{

enum class PackageMode { READ_ONLY, READ_WRITE };
enum class CompressType { NONE, LZ4, ZSTD };  // everything is stored as it is

/// Answers and special ids of the packed file system.
struct VFSConst {
    static constexpr int FS_PKG_V2 = -3, FS_PKG_V1 = -2, FS_ALL_PKG = -1, E_FS_MOUNT_ERROR = -1;
    static constexpr int E_OK = 0, E_ERROR = 1, E_PKG_REPAIR_INDEX_ERROR = 30;
};

/// Files by relative path from mounted packages; the one mounted or promoted last wins. Paths compare without case.
/// Everything may be called from any thread.
class KwolFileUtil
{
public:
    /// FS_PKG_V2, FS_PKG_V1, or 0 when there is no package.
    static int CheckFileSystemVersion(const std::string& base);
    /// The package's id, or E_FS_MOUNT_ERROR. `READ_WRITE` creates a missing package.
    static int AddFileSystemV2(const std::string& base, PackageMode mode);
    static bool AddFileSystem(const std::string& base);  // version 1: read-only, without an id
    static int RemoveFileSystemV2(int id);
    static void ClearFileSystem();
    static int PromotePriorityV2(int id);

    // Over all packages. A missing file gives none.
    static bool Exist(std::string_view path);
    static std::optional<int64_t> GetFileSize(std::string_view path);
    static std::optional<std::string> ReadAllBytes(std::string_view path);
    static std::optional<std::string> ReadAllText(std::string_view path);
    /// Copies a range into an ordinary file and returns the number of bytes.
    static int64_t DoFileCopy(std::string_view path, int64_t offset, const std::string& target, int64_t targetOffset,
                              int64_t size);

    /// For callers who can't parse what they read: logs the package as damaged if the file's checksum is wrong.
    static void ReportUnusable(std::string_view path);

    static void SetAssetBundleRootPath(std::string_view root);
    static bool BundleExist(std::string_view name);

    // For one package; where it says "all" also with FS_ALL_PKG. Codes are E_OK or a failure, which is logged.
    static int AddFile(int id, std::string_view path, CompressType compress, const std::string& source);
    static int CopyFile(int fromId, int toId, std::string_view path, std::string_view toPath, CompressType compress);
    static int RemoveFile(int id, std::string_view path);                             // all: read-only ones keep theirs
    static int Flush(int id);                                                         // all
    static bool ExistV2(int id, std::string_view path);                               // all
    static std::optional<std::string> ReadAllBytesV2(int id, std::string_view path);  // all
    static int CheckFileV2(int id, std::string_view path);                            // all; E_OK when it is intact
    static int GetIndexCount(int id);

    /// uint32 count, then for each file the MD5 of its lower-case path and that of its content, 16 bytes each.
    static std::string GetIdHashBytes(int id);
    /// Drops the damaged files, unless it only checks. uint32 count, then the MD5 of each one's lower-case path.
    /// The code is E_PKG_REPAIR_INDEX_ERROR when entries were lost whose paths nobody knows.
    static std::string Repair(int id, bool checkOnly, int& code);
    static int Defragment(int id);

    static void SetSizePerPackage(int64_t bytes);
    static void SetDebugMode(bool debug);  // logs every change

    using ActionProgress = void (*)(int id, int action, float fraction);  // 1 check, 2 defragment, 3 repair
    static inline std::atomic<ActionProgress> actionProgress = nullptr;   // called on the working thread
    static void EnableActionProgressCallback(bool enabled);
    static void SetActionProgressThreshold(float fraction);

    // For the native logic library: a whole file, with its length at the pointer, and its release.
    using NativeReadAllBytes = void* (*)(const char* path, int32_t* length);
    using NativeBytesDelete = void (*)(void* bytes);
    static NativeReadAllBytes GetNativeReadAllBytesFunc();
    static NativeBytesDelete GetNativeBytesDeleteFunc();
};

}
