/*
 * Mounts packages on top of each other and reads, changes and repairs their files. `winners` maps
 * a path to the file from the topmost package that has it, and a change settles the paths it
 * touches again. A change holds the package's `writing` lock throughout and takes `tables` after
 * it, for the brief update at the end. Lookups hold `tables` just long enough to make a
 * `FilePlace`. Public functions turn ids into packages, and `Change` turns exceptions into codes.
 */
#include "host/assets/packed_files.h"

#include "host/assets/package.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"

#include <shared_mutex>
#include <system_error>

namespace host
{

namespace
{

using Files = std::unordered_map<std::string_view, const Package::File*, NoCase, NoCase>;

/// What is mounted. The lock covers these tables and those of the packages; contents are read without it.
std::shared_mutex tables;
std::vector<std::shared_ptr<Package>> packages;  // the last one wins
// Each key is a view of the path in the file it maps to. An entry must therefore be erased or
// given a new key before that file goes.
Files winners;
int nextId = 0;
std::string bundleRoot;

// 100 MiB. A package takes the value over when it is mounted, so a new one affects later mounts
// only.
std::atomic<int64_t> partSize = 104857600;
std::atomic<bool> debugMode = false;

void Trace(const char* what, int id, std::string_view path)
{
    if (debugMode)
        Log::Write(LogType::Message, std::string(what) + " " + std::to_string(id) + " " + std::string(path), "packed files");
}

void SetWinner(const Package::File& file)
{
    const auto [place, isNew] = winners.try_emplace(file.path, &file);
    if (isNew) return;
    auto node = winners.extract(place);
    node.key() = file.path;  // the key lies in the file that wins
    node.mapped() = &file;
    winners.insert(std::move(node));
}

/// Finds the winner of a path again after a package changed.
void Settle(std::string_view path)
{
    // From the last mounted down, as the first hit wins.
    for (auto package = packages.rbegin(); package != packages.rend(); ++package) {
        if (const Package::File* file = (*package)->Find(path)) return SetWinner(*file);
    }
    winners.erase(path);
}

// Lays all files of the package over the others, which is right only for the topmost one: `Mount`
// is about to add it at the end, and `PromotePriorityV2` has just moved it there.
void Place(Package& package)
{
    winners.reserve(winners.size() + package.files.size());
    for (const auto& [path, file] : package.files) SetWinner(*file);
}

std::shared_ptr<Package> ById(int id)
{
    // A negative id doesn't single out a package. The pointer returned keeps the package alive
    // even if it is unmounted meanwhile.
    if (id < 0) return nullptr;
    const std::shared_lock lock(tables);
    const auto found = std::find_if(packages.begin(), packages.end(), [&](const auto& package) { return package->id == id; });
    return found == packages.end() ? nullptr : *found;
}

std::vector<std::shared_ptr<Package>> ByIds(int id)
{
    // An unknown id gives one null pointer, not an empty list, so that `Change` can report it.
    if (id != VFSConst::FS_ALL_PKG) return {ById(id)};
    const std::shared_lock lock(tables);
    // A copy, so callers can work through it without the lock and even unmount on the way.
    return packages;
}

int Mount(const std::string& base, bool writable, bool withId)
{
    // Makes the check for the same base and the addition one step. `tables` stays free while the
    // package is read, so lookups go on.
    static std::mutex mounting;
    const std::lock_guard oneByOne(mounting);
    try {
        for (const auto& package : ByIds(VFSConst::FS_ALL_PKG)) {
            if (package->base == base) throw std::system_error(EBUSY, std::generic_category(), base);
        }
        // The number is used up even if opening fails, so an id never names two packages.
        const int id = withId ? nextId++ : VFSConst::FS_PKG_V1;
        auto package = std::make_shared<Package>(id, base, writable, static_cast<uint64_t>(partSize.load()));
        const std::unique_lock lock(tables);
        Place(*package);
        packages.push_back(std::move(package));
        Trace("mounted", id, base);
        return id;
    } catch (const std::exception& error) {
        Log::Write(LogType::Error, "can't mount a package: " + std::string(error.what()));
        return VFSConst::E_FS_MOUNT_ERROR;
    }
}

void Unmount(Package& package)
{
    // Waits for a running change. Taking this lock before `tables` is the order that changes use
    // too; the reverse could deadlock.
    const std::lock_guard afterItsChange(package.writing);
    const std::unique_lock lock(tables);
    // Out of the list first, or `Settle` would find the same package again.
    std::erase_if(packages, [&](const auto& other) { return other.get() == &package; });
    for (const auto& [path, file] : package.files) {
        // Paths that another package wins need no new search.
        const auto winner = winners.find(path);
        if (winner != winners.end() && winner->second == file.get()) Settle(path);
    }
    Trace("unmounted", package.id, package.base);
}

std::optional<FilePlace> Find(int id, std::string_view path)
{
    const std::shared_lock lock(tables);
    if (id == VFSConst::FS_ALL_PKG) {
        const auto found = winners.find(path);
        if (found == winners.end()) return std::nullopt;
        // Made under the lock, since a compaction swaps parts and offsets together.
        return found->second->package->PlaceOf(*found->second);
    }
    for (const auto& package : packages) {
        // Packages mounted without an id of their own share one, so a package that lacks the path
        // doesn't end the search.
        if (package->id != id) continue;
        if (const Package::File* file = package->Find(path)) return package->PlaceOf(*file);
    }
    return std::nullopt;
}

/// Runs a change of one package, apart from others of it, and turns failures into a code.
template <class Work>
int Change(Package& package, Work work)
{
    // The lock isn't recursive, so the work must not call `Change` for the same package. `Repair`
    // therefore uses `Forget` and `Compact` directly.
    const std::lock_guard lock(package.writing);
    try {
        return work(package);
    } catch (const std::exception& error) {
        Log::Write(LogType::Error, "can't change a package: " + std::string(error.what()));
        return VFSConst::E_ERROR;
    }
}

/// The same for an id, or for all packages. Returns the first failure.
template <class Work>
int Change(int id, Work work)
{
    int code = VFSConst::E_OK;
    for (const std::shared_ptr<Package>& package : ByIds(id)) {
        const int own = package ? Change(*package, work) : VFSConst::E_ERROR;
        // A failure doesn't stop the others: the remaining packages still get the work, and later
        // codes are dropped.
        if (code == VFSConst::E_OK) code = own;
    }
    return code;
}

int Store(Package& package, std::string_view path, std::string_view bytes)
{
    // The path length has to fit the 16 bits of an entry's head. After a lost index nothing is
    // appended until a repair.
    if (!package.writable || package.indexLost || path.empty() || path.size() > UINT16_MAX) return VFSConst::E_ERROR;
    // Written before the tables are locked, so lookups don't wait for the disk, and a failed write
    // leaves the tables as they were.
    Package::File file = package.Append(path, bytes);
    const std::unique_lock lock(tables);
    winners.erase(path);  // its key may lie in the entry that goes
    package.Put(std::move(file));
    // The new file isn't simply the winner: a package further up may have the same path.
    Settle(path);
    Trace("added", package.id, path);
    return VFSConst::E_OK;
}

void Forget(Package& package, const std::string& path)
{
    // Without a removal entry the file leaves only the tables and is back at the next mount,
    // unless a compaction follows. The path must be the caller's own copy, as the key in the table
    // dies below.
    if (package.writable && !package.indexLost) package.AppendRemoval(path);  // it would cover up a lost end
    const std::unique_lock lock(tables);
    winners.erase(path);
    package.Drop(path);
    Settle(path);
    Trace("removed", package.id, path);
}

/// Of every file as it is now, in the order of the package.
std::vector<std::pair<std::string, FilePlace>> AllFiles(const Package& package)
{
    std::vector<std::pair<std::string, FilePlace>> all;
    {
        const std::shared_lock lock(tables);
        for (const auto& [path, file] : package.files) all.emplace_back(path, package.PlaceOf(*file));
    }
    // In a linked folder all offsets are 0, so the path decides and the order stays the same from
    // call to call.
    std::sort(all.begin(), all.end(), [](const auto& a, const auto& b) {
        return std::tie(a.second.offset, a.first) < std::tie(b.second.offset, b.first);
    });
    return all;
}

int Compact(Package& package, const PackageProgress& progress)
{
    // Runs without the lock on the tables. The `writing` lock, which the caller holds, keeps the
    // list of files as it is until `Use`.
    Package::Copy copy = package.WriteCompact(progress);
    const std::unique_lock lock(tables);
    package.Use(std::move(copy));
    return VFSConst::E_OK;
}

void AddCount(std::string& block, size_t files)
{
    const auto count = static_cast<uint32_t>(files);
    block.append(reinterpret_cast<const char*>(&count), sizeof count);
}

void AddDigest(std::string& block, const Md5Digest& digest)
{
    block.append(reinterpret_cast<const char*>(digest.data()), digest.size());
}

}

int KwolFileUtil::CheckFileSystemVersion(const std::string& base)
{
    const uint32_t version = PartFiles::Version(base);
    // A linked folder counts as the newer version, though its part 0 has no version of its own.
    if (version == 2 || Package::LinkedFolder(base)) return VFSConst::FS_PKG_V2;
    return version == 1 ? VFSConst::FS_PKG_V1 : 0;
}

int KwolFileUtil::AddFileSystemV2(const std::string& base, PackageMode mode)
{
    return Mount(base, mode == PackageMode::READ_WRITE, true);
}

bool KwolFileUtil::AddFileSystem(const std::string& base)
{
    return Mount(base, false, false) != VFSConst::E_FS_MOUNT_ERROR;
}

int KwolFileUtil::RemoveFileSystemV2(int id)
{
    const std::shared_ptr<Package> package = ById(id);
    if (!package) return VFSConst::E_ERROR;
    Unmount(*package);
    return VFSConst::E_OK;
}

void KwolFileUtil::ClearFileSystem()
{
    for (const auto& package : ByIds(VFSConst::FS_ALL_PKG)) Unmount(*package);
}

int KwolFileUtil::PromotePriorityV2(int id)
{
    const std::unique_lock lock(tables);
    const auto found =
        std::find_if(packages.begin(), packages.end(), [&](const auto& package) { return id >= 0 && package->id == id; });
    if (found == packages.end()) return VFSConst::E_ERROR;
    // The others keep their order: promoting B in A, B, C, D gives A, C, D, B.
    std::rotate(found, found + 1, packages.end());
    // Enough without settling each path: the package now wins all it has, and for other paths
    // nothing has changed.
    Place(*packages.back());
    return VFSConst::E_OK;
}

bool KwolFileUtil::Exist(std::string_view path)
{
    return ExistV2(VFSConst::FS_ALL_PKG, path);
}

std::optional<int64_t> KwolFileUtil::GetFileSize(std::string_view path)
{
    const auto place = Find(VFSConst::FS_ALL_PKG, path);
    return place ? std::optional(static_cast<int64_t>(place->Size())) : std::nullopt;
}

std::optional<std::string> KwolFileUtil::ReadAllBytes(std::string_view path)
{
    return ReadAllBytesV2(VFSConst::FS_ALL_PKG, path);
}

std::optional<std::string> KwolFileUtil::ReadAllText(std::string_view path)
{
    std::optional<std::string> text = ReadAllBytes(path);
    // A UTF-8 byte order mark isn't part of the text.
    if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
    return text;
}

int64_t KwolFileUtil::DoFileCopy(std::string_view path, int64_t offset, const std::string& target, int64_t targetOffset,
                                 int64_t size)
{
    const auto place = Find(VFSConst::FS_ALL_PKG, path);
    if (!place || offset < 0 || targetOffset < 0) return 0;
    const auto from = static_cast<uint64_t>(offset);
    // Ends at the file's end: offset 80 and size 50 in a file of 100 bytes copy 20. A negative
    // size copies nothing, and an offset behind the end skips the loop. Two non-negative 64-bit
    // values can't overflow the unsigned sum.
    const uint64_t end = std::min(place->Size(), from + static_cast<uint64_t>(std::max<int64_t>(size, 0)));

    int64_t copied = 0;
    std::string chunk;
    for (uint64_t at = from; at < end; at += chunk.size()) {
        chunk.resize(std::min<uint64_t>(end - at, 1 << 20));
        if (!place->Read(at, chunk.data(), chunk.size())) break;
        const size_t written = WriteInto(target, static_cast<uint64_t>(targetOffset + copied), chunk);
        // Counts a partial write as well, so the result is what really reached the target.
        copied += static_cast<int64_t>(written);
        if (written != chunk.size()) break;
    }
    return copied;
}

void KwolFileUtil::ReportUnusable(std::string_view path)
{
    const auto place = Find(VFSConst::FS_ALL_PKG, path);
    // The digest is checked first, so a file that is unusable for another reason causes no damage
    // line.
    if (place && !place->IsIntact()) place->LogDamage();
}

void KwolFileUtil::SetAssetBundleRootPath(std::string_view root)
{
    const std::unique_lock lock(tables);
    bundleRoot = root;
}

bool KwolFileUtil::BundleExist(std::string_view name)
{
    thread_local std::string path;  // keeps its memory between calls
    const std::shared_lock lock(tables);
    // Joined without a separator, so the root has to bring its own.
    path.assign(bundleRoot).append(name);
    return winners.contains(path);
}

int KwolFileUtil::AddFile(int id, std::string_view path, CompressType, const std::string& source)
{
    const std::shared_ptr<Package> package = ById(id);
    if (!package) return VFSConst::E_ERROR;
    return Change(*package, [&](Package& package) {
        const std::optional<std::string> bytes = ReadWholeFile(source);
        return bytes ? Store(package, path, *bytes) : VFSConst::E_ERROR;
    });
}

int KwolFileUtil::CopyFile(int fromId, int toId, std::string_view path, std::string_view toPath, CompressType)
{
    const std::shared_ptr<Package> package = ById(toId);
    const std::optional<std::string> bytes = ReadAllBytesV2(fromId, path);
    if (!package || !bytes) return VFSConst::E_ERROR;
    return Change(*package, [&](Package& package) { return Store(package, toPath, *bytes); });
}

int KwolFileUtil::RemoveFile(int id, std::string_view path)
{
    return Change(id, [&](Package& package) {
        // For all packages, read-only ones are passed over, and the path may still exist in one of
        // them afterwards. Named by its id, such a package is an error.
        if (!package.writable) return id == VFSConst::FS_ALL_PKG ? VFSConst::E_OK : VFSConst::E_ERROR;
        if (package.Find(path)) Forget(package, std::string(path));
        return VFSConst::E_OK;
    });
}

int KwolFileUtil::Flush(int id)
{
    return Change(id, [](Package& package) {
        if (package.writable) package.parts->Flush();
        return VFSConst::E_OK;
    });
}

bool KwolFileUtil::ExistV2(int id, std::string_view path)
{
    return Find(id, path).has_value();
}

std::optional<std::string> KwolFileUtil::ReadAllBytesV2(int id, std::string_view path)
{
    const auto place = Find(id, path);
    return place ? place->ReadAll() : std::nullopt;
}

int KwolFileUtil::CheckFileV2(int id, std::string_view path)
{
    const auto place = Find(id, path);
    return place && place->IsIntact() ? VFSConst::E_OK : VFSConst::E_ERROR;
}

int KwolFileUtil::GetIndexCount(int id)
{
    const std::shared_ptr<Package> package = ById(id);
    const std::shared_lock lock(tables);
    return package ? static_cast<int>(package->files.size()) : 0;
}

std::string KwolFileUtil::GetIdHashBytes(int id)
{
    const std::shared_ptr<Package> package = ById(id);
    if (!package) return {};
    const auto files = AllFiles(*package);
    std::string block;
    // The block is a count of 4 bytes, then for each file the digests of its path and its content,
    // 16 bytes each. Three files give 100 bytes.
    AddCount(block, files.size());
    for (const auto& [path, place] : files) {
        // Lookups ignore case, so the digest must not depend on the spelling either.
        AddDigest(block, Md5::Of(NoCase::Lower(path)));
        // Files of a linked folder have no stored digest and are read now. One that can't be read
        // counts as empty.
        AddDigest(block, place.parts ? place.content : Md5::Of(place.ReadAll().value_or("")));
    }
    return block;
}

std::string KwolFileUtil::Repair(int id, bool checkOnly, int& code)
{
    std::vector<Md5Digest> damaged;
    const std::shared_ptr<Package> package = ById(id);
    code = !package ? VFSConst::E_ERROR : Change(*package, [&](Package& package) {
        const PackageProgress progress(id, checkOnly ? 1 : 3);
        const auto files = AllFiles(package);
        uint64_t done = 0, total = 0;
        for (const auto& [path, place] : files) total += place.length;
        // Goes through a snapshot, so `Forget` may change the table on the way.
        for (const auto& [path, place] : files) {
            if (!place.IsIntact()) {
                damaged.push_back(Md5::Of(NoCase::Lower(path)));
                if (!checkOnly) Forget(package, path);
            }
            done += place.length;
            progress.Report(done, total);
        }
        if (!package.indexLost) return VFSConst::E_OK;
        // `Forget` writes no removals into a package with a lost index. The compaction makes them
        // last, because it copies only what is still in the table. The code below still tells of
        // the loss, while a second call finds the index whole.
        if (!checkOnly && package.writable) Compact(package, progress);  // what is left serves on
        return VFSConst::E_PKG_REPAIR_INDEX_ERROR;
    });
    std::string block;
    // Filled even if the repair broke off, with the damage found up to then.
    AddCount(block, damaged.size());
    for (const Md5Digest& path : damaged) AddDigest(block, path);
    return block;
}

int KwolFileUtil::Defragment(int id)
{
    const std::shared_ptr<Package> package = ById(id);
    if (!package) return VFSConst::E_ERROR;
    return Change(*package, [&](Package& package) {
        // Asked first, so a read-only package without holes is a success.
        if (!package.HasHoles()) return VFSConst::E_OK;
        // With a lost index, a compaction would drop the unreadable entries for good, which is
        // left to `Repair`.
        if (!package.writable || package.indexLost) return VFSConst::E_ERROR;
        return Compact(package, PackageProgress(id, 2));
    });
}

void KwolFileUtil::SetSizePerPackage(int64_t bytes)
{
    partSize = bytes;
}

void KwolFileUtil::SetDebugMode(bool debug)
{
    debugMode = debug;
}

void KwolFileUtil::EnableActionProgressCallback(bool enabled)
{
    PackageProgress::enabled = enabled;
}

void KwolFileUtil::SetActionProgressThreshold(float fraction)
{
    PackageProgress::threshold = fraction;
}

KwolFileUtil::NativeReadAllBytes KwolFileUtil::GetNativeReadAllBytesFunc()
{
    return [](const char* path, int32_t* length) -> void* {
        *length = 0;
        const std::optional<std::string> bytes = ReadAllBytes(path);
        // One byte more for the terminating zero, which the length leaves out. An empty file thus
        // gives a pointer with length 0, and a missing one gives null. A size that the 32-bit
        // length can't express is refused.
        void* copy = bytes && bytes->size() <= INT32_MAX ? std::malloc(bytes->size() + 1) : nullptr;
        if (!copy) return nullptr;
        *length = static_cast<int32_t>(bytes->size());
        return std::memcpy(copy, bytes->c_str(), bytes->size() + 1);
    };
}

KwolFileUtil::NativeBytesDelete KwolFileUtil::GetNativeBytesDeleteFunc()
{
    // Matches the `malloc` above, so buffers have to come back through this function.
    return std::free;
}

}
