#pragma once

#include "host/assets/part_files.h"
#include "host/codecs/crypto.h"
#include "host/object/no_case.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <optional>

namespace host
{

/// Where a packed file lies. It stays readable when the package changes or goes away meanwhile.
struct FilePlace {
    std::shared_ptr<const PartFiles> parts;  // none for a loose file
    std::string loosePath;
    uint64_t offset = 0, length = 0;
    Md5Digest content{};

    uint64_t Size() const;
    bool Read(uint64_t from, char* to, size_t count) const;  // false for a damaged package, which is logged
    std::optional<std::string> ReadAll() const;
    bool IsIntact() const;
    void LogDamage() const;
};

/// Reports the progress of a long operation on a package, whenever it has grown noticeably.
class PackageProgress
{
public:
    PackageProgress(int id, int action) : id(id), action(action) {}
    void Report(uint64_t done, uint64_t total) const;

    static inline std::atomic<bool> enabled = false;
    static inline std::atomic<float> threshold = 0;

private:
    int id, action;
    mutable float reported = 0;
};

/// A package of files: a log of added and removed files in parts, of which the last word on each path counts. The caller guards
/// the table; `writing` keeps changes apart. Failures throw `std::system_error`.
///
/// A part 0 that holds "KWDIR" and a folder's path makes a read-only package of that folder.
class Package
{
public:
    struct File {
        std::string path;
        Package* package;
        uint64_t offset, length;
        Md5Digest content;
    };

    Package(int id, const std::string& base, bool writable, uint64_t partSize);

    static std::optional<std::string> LinkedFolder(const std::string& base);

    const File* Find(std::string_view path) const;
    FilePlace PlaceOf(const File& file) const;

    /// Writes an entry. `Put` or `Drop` then change the table.
    File Append(std::string_view path, std::string_view bytes);
    void AppendRemoval(std::string_view path);
    void Put(File file);
    void Drop(std::string_view path);

    bool HasHoles() const;
    /// The same files written again without holes, ready for `Use`.
    struct Copy {
        std::shared_ptr<PartFiles> parts;
        std::vector<std::pair<File*, uint64_t>> offsets;
    };
    Copy WriteCompact(const PackageProgress& progress);
    void Use(Copy copy);

    const int id;
    const std::string base;
    const bool writable;
    const uint64_t partSize;
    bool indexLost = false;  // some entries can't be read any more
    /// By the path in the file.
    std::unordered_map<std::string_view, std::unique_ptr<File>, NoCase, NoCase> files;
    std::shared_ptr<PartFiles> parts;
    std::mutex writing;

private:
    void ReadFolder();
    void ReadParts();
    std::optional<uint64_t> FindEntry(uint64_t from) const;

    std::string folder;
};

}
