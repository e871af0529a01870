/*
 * Keeps files in a log that is spread over parts: each entry is a head, the path and the content.
 * Opening reads the heads from front to back, and later entries replace or remove earlier ones in
 * the table. A change is appended to the log first, and the table follows in a separate call.
 * `WriteCompact` copies the entries still in the table to new parts, and `Use` switches to them.
 * Damage between entries is skipped by searching for the next head whose checksum fits.
 */
#include "host/assets/package.h"

#include "host/assets/packed_files.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"

#include <zlib.h>
#include <filesystem>
#include <fstream>

namespace host
{

namespace
{

// These values are stored in packages, so they can't be renumbered.
enum class EntryKind : uint16_t { File = 1, Removal = 2 };

/// Stands before each path, which the file's content follows.
struct EntryHead {
    // `FindEntry` searches for these bytes and takes their place as the start of an entry, so the
    // mark has to stay the first field.
    static constexpr uint32_t Mark = 0x4B574631;
    uint32_t mark = Mark;
    uint32_t checksum = 0;  // of all that follows, with the path
    EntryKind kind = EntryKind::File;
    uint16_t pathLength = 0;
    // Fills what would be padding before `length`, whose undefined bytes would otherwise enter the
    // checksum and the file.
    uint32_t unused = 0;
    uint64_t length = 0;
    Md5Digest content{};

    // Sums 32 of the 40 bytes, from `kind` on, and carries on through the path. The content isn't
    // covered; its own digest vouches for it.
    uint32_t Checksum(std::string_view path) const
    {
        const auto* rest = reinterpret_cast<const Bytef*>(&kind);
        const uLong sum = crc32(0, rest, sizeof *this - offsetof(EntryHead, kind));
        return static_cast<uint32_t>(crc32(sum, reinterpret_cast<const Bytef*>(path.data()), static_cast<uInt>(path.size())));
    }
};
// The head is written just as it lies in memory, so its layout is the file format.
static_assert(sizeof(EntryHead) == 40);

constexpr size_t ChunkSize = 1 << 20;
constexpr char CompactSuffix[] = ".new";
constexpr std::string_view LinkMark = "KWDIR";

/// Reads heads through a small window, since small files lie close together.
class EntryReader
{
public:
    explicit EntryReader(const PartFiles& parts) : parts(parts) {}

    bool Read(uint64_t at, EntryHead& head, std::string& path)
    {
        if (!Get(at, reinterpret_cast<char*>(&head), sizeof head) || head.mark != EntryHead::Mark) return false;
        path.resize(head.pathLength);
        // The path length is used before the checksum has confirmed it. With 16 bits, a false head
        // costs a read of 65535 bytes at most.
        return Get(at + sizeof head, path.data(), path.size()) && head.checksum == head.Checksum(path);
    }

private:
    bool Get(uint64_t at, char* to, size_t length)
    {
        // The window holds `filled` bytes from `start` on. A request that leaves it at either end
        // refills it from `at`, and what is longer than the window, such as a path of 5000 bytes,
        // is read directly and leaves it alone.
        if (at < start || at + length > start + filled) {
            if (length > sizeof window) return parts.Read(at, to, length) == length;
            start = at;
            filled = parts.Read(at, window, sizeof window);
            if (length > filled) return false;
        }
        std::memcpy(to, window + (at - start), length);
        return true;
    }

    const PartFiles& parts;
    char window[4096];
    uint64_t start = 0;
    size_t filled = 0;
};

/// Returns where the content lies. After a failure nothing of the entry stays.
uint64_t AppendEntry(PartFiles& parts, EntryKind kind, std::string_view path, std::string_view bytes, const Md5Digest& content)
{
    EntryHead head;
    head.kind = kind;
    // The path has to fit 16 bits; `Store` refuses longer ones.
    head.pathLength = static_cast<uint16_t>(path.size());
    head.length = bytes.size();
    head.content = content;
    head.checksum = head.Checksum(path);
    std::string start(reinterpret_cast<const char*>(&head), sizeof head);
    start += path;

    // Taken before the first append, so that a failure of either one can cut the log back to whole
    // entries.
    const uint64_t end = parts.size();
    try {
        parts.Append(start);
        parts.Append(bytes);
    } catch (const std::exception&) {
        parts.Cut(end);
        throw;
    }
    // With the old end at 1000 and a path of 10 bytes, the content lies at 1050.
    return end + start.size();
}

/// The next start repairs the package that such a line ends with.
void LogDamagedPart(const std::string& partPath)
{
    Log::WriteOnMainThread(LogType::Error, "Unable to read header from archive file " + partPath);
}

}

uint64_t FilePlace::Size() const
{
    return parts ? length : std::filesystem::file_size(loosePath);
}

bool FilePlace::Read(uint64_t from, char* to, size_t count) const
{
    if (!parts) {
        std::ifstream file(loosePath, std::ios::binary);
        return file.seekg(static_cast<std::streamoff>(from)).read(to, static_cast<std::streamsize>(count)).good();
    }
    if (parts->Read(offset + from, to, count) == count) return true;
    LogDamagedPart(parts->PathAt(offset + from));
    return false;
}

std::optional<std::string> FilePlace::ReadAll() const
{
    if (!parts) return ReadWholeFile(loosePath);
    std::string bytes(length, '\0');
    if (!Read(0, bytes.data(), bytes.size())) return std::nullopt;
    return bytes;
}

bool FilePlace::IsIntact() const
{
    // A loose file has no stored digest to compare with, so being there is enough.
    if (!parts) return std::filesystem::exists(loosePath);
    Md5 md5;
    std::string chunk(std::min<uint64_t>(length, ChunkSize), '\0');
    for (uint64_t done = 0; done < length; done += chunk.size()) {
        // The last chunk shrinks to what is left, so `done` ends exactly at `length`. An empty
        // file skips the loop and compares the digest of no bytes.
        chunk.resize(std::min<uint64_t>(length - done, ChunkSize));
        // Reads the parts directly, since `Read` would log the damage. Whoever asks decides about
        // that.
        if (parts->Read(offset + done, chunk.data(), chunk.size()) != chunk.size()) return false;
        md5.Add(chunk);
    }
    return md5.Finish() == content;
}

void FilePlace::LogDamage() const
{
    if (parts) LogDamagedPart(parts->PathAt(offset));
}

void PackageProgress::Report(uint64_t done, uint64_t total) const
{
    const float fraction = total == 0 ? 1 : static_cast<float>(static_cast<double>(done) / static_cast<double>(total));
    // Small steps are held back, but never the last one. At a threshold of 0.25, a report at 0.5
    // is followed by one at 0.75 or later, or at the end.
    if (fraction - reported < threshold && done < total) return;
    reported = fraction;
    // Fetched once, so that the callback tested is the one called.
    const KwolFileUtil::ActionProgress receive = KwolFileUtil::actionProgress;
    if (enabled && receive) receive(id, action, fraction);
}

// A linked folder is never writable, whatever the caller asks for.
Package::Package(int id, const std::string& base, bool writable, uint64_t partSize)
    : id(id), base(base), writable(writable && !LinkedFolder(base)), partSize(partSize)
{
    if (const auto linked = LinkedFolder(base)) {
        folder = *linked;
        ReadFolder();
    } else {
        // Deals with what an interrupted compaction left under the suffix. It has to happen before
        // the parts are opened.
        PartFiles::FinishReplacing(base, CompactSuffix);
        parts = std::make_shared<PartFiles>(base, "", writable ? PartFiles::Opening::Write : PartFiles::Opening::Read, partSize);
        ReadParts();
    }
}

std::optional<std::string> Package::LinkedFolder(const std::string& base)
{
    // Only a part 0 without a package version is taken for a link.
    std::optional<std::string> text = PartFiles::Version(base) == 0 ? ReadWholeFile(PartFiles::PartPath(base, 0)) : std::nullopt;
    if (!text || !text->starts_with(LinkMark)) return std::nullopt;
    const size_t first = text->find_first_not_of(" \r\n", LinkMark.size());
    if (first == std::string::npos) return std::nullopt;
    const std::string path = text->substr(first, text->find_last_not_of(" \r\n") + 1 - first);
    // The path counts from the folder of the package. For "/data/base" and "files" that is
    // "/data/files", while an absolute path replaces the folder altogether.
    return (std::filesystem::path(base).parent_path() / path).string();
}

void Package::ReadFolder()
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        Put({entry.path().lexically_relative(folder).generic_string(), this, 0, entry.file_size(), {}});
    }
}

void Package::ReadParts()
{
    EntryReader reader(*parts);
    EntryHead head;
    std::string path;
    uint64_t at = 0, damage = 0;
    while (at < parts->size()) {
        if (!reader.Read(at, head, path)) {
            // With no readable entry further on, the loop ends here, and the checks below tell a
            // torn end from lost entries. Otherwise the gap is damage in the middle, and reading
            // resumes behind it.
            const std::optional<uint64_t> next = FindEntry(at + 1);
            if (!next) break;
            indexLost = true;
            damage = at;
            at = *next;
            continue;
        }
        const uint64_t content = at + sizeof head + path.size();
        // The content is cut short, so nothing can follow it. The subtraction can't wrap, because
        // head and path were just read in full.
        if (head.length > parts->size() - content) break;
        if (head.kind == EntryKind::Removal) {
            Drop(path);
        } else {
            Put({path, this, content, head.length, head.content});
        }
        at = content + head.length;
    }

    // A crash tears only the end of the last part, and only what was written after the last flush.
    if (at < parts->promisedSize() || (at < parts->size() && parts->endsEarly())) {
        // What is missing here had been flushed, or the parts end too soon, so entries are lost
        // and the log must not be cut or continued.
        indexLost = true;
        damage = at;
    }
    if (indexLost) {
        LogDamagedPart(parts->PathAt(damage));
    } else if (at < parts->size() && writable) {
        // Removes the torn entry, so that the next one starts right behind the last whole entry
        // and can be found.
        parts->Cut(at);
    }
}

std::optional<uint64_t> Package::FindEntry(uint64_t from) const
{
    const std::string_view mark(reinterpret_cast<const char*>(&EntryHead::Mark), sizeof EntryHead::Mark);
    EntryReader reader(*parts);
    EntryHead head;
    std::string path, chunk;
    // Chunks overlap by three bytes, one less than the mark, so a mark across a border is found in
    // the next one. As a chunk shorter than the mark ends the loop, each round advances by at
    // least one byte.
    for (; from < parts->size(); from += chunk.size() - mark.size() + 1) {
        chunk.resize(ChunkSize);
        chunk.resize(parts->Read(from, chunk.data(), chunk.size()));
        if (chunk.size() < mark.size()) break;
        for (size_t found = chunk.find(mark); found != std::string::npos; found = chunk.find(mark, found + 1)) {
            // The mark may turn up inside contents by chance, so head and path must also match the
            // checksum.
            if (reader.Read(from + found, head, path)) return from + found;
        }
    }
    return std::nullopt;
}

const Package::File* Package::Find(std::string_view path) const
{
    const auto found = files.find(path);
    return found == files.end() ? nullptr : found->second.get();
}

FilePlace Package::PlaceOf(const File& file) const
{
    return {parts, parts ? std::string() : folder + "/" + file.path, file.offset, file.length, file.content};
}

Package::File Package::Append(std::string_view path, std::string_view bytes)
{
    const Md5Digest content = Md5::Of(bytes);
    const uint64_t offset = AppendEntry(*parts, EntryKind::File, path, bytes, content);
    return {std::string(path), this, offset, bytes.size(), content};
}

void Package::AppendRemoval(std::string_view path)
{
    AppendEntry(*parts, EntryKind::Removal, path, {}, {});
}

void Package::Put(File file)
{
    // On the heap, so that the key and the pointers in other tables hold while the map grows.
    auto stored = std::make_unique<File>(std::move(file));
    const std::string_view path = stored->path;
    const auto [place, isNew] = files.try_emplace(path, nullptr);
    if (isNew) {
        place->second = std::move(stored);
        return;
    }
    // The old key points into the file about to be replaced. The node is taken out and given the
    // new key before the old file goes, which also takes over a new spelling of the path.
    auto node = files.extract(place);
    node.key() = path;  // it lies in the entry itself
    node.mapped() = std::move(stored);
    files.insert(std::move(node));
}

void Package::Drop(std::string_view path)
{
    if (const auto found = files.find(path); found != files.end()) files.erase(found);
}

bool Package::HasHoles() const
{
    uint64_t used = 0;
    // Adds up what the present files need. Two files of 100 bytes with paths of 10 take 300.
    // Replacing one makes the log 450 long, so it has a hole of 150. Removal entries are holes
    // too.
    for (const auto& [path, file] : files) used += sizeof(EntryHead) + path.size() + file->length;
    return parts && used != parts->size();
}

Package::Copy Package::WriteCompact(const PackageProgress& progress)
{
    std::vector<File*> inOrder;
    for (const auto& [path, file] : files) inOrder.push_back(file.get());
    // In the order of the log, the old parts are read forwards and the files keep their sequence.
    std::sort(inOrder.begin(), inOrder.end(), [](const File* a, const File* b) { return a->offset < b->offset; });

    Copy copy{std::make_shared<PartFiles>(base, CompactSuffix, PartFiles::Opening::Create, partSize), {}};
    try {
        std::string chunk;
        for (File* file : inOrder) {
            // Entries are copied whole, so their checksums stay valid. Content at 1050 behind a
            // path of 10 bytes means that the entry starts at 1000.
            const uint64_t entry = file->offset - file->path.size() - sizeof(EntryHead);
            const uint64_t end = file->offset + file->length;
            // Only noted here: the table must keep the old offsets as long as the old parts serve
            // reads.
            copy.offsets.emplace_back(file, copy.parts->size() + (file->offset - entry));
            for (uint64_t at = entry; at < end; at += chunk.size()) {
                chunk.resize(std::min<uint64_t>(end - at, ChunkSize));
                if (parts->Read(at, chunk.data(), chunk.size()) != chunk.size()) {
                    throw std::system_error(EIO, std::generic_category(), parts->PathAt(at));
                }
                copy.parts->Append(chunk);
            }
            progress.Report(end, parts->size());
        }
    } catch (const std::exception&) {
        // Until the replacement below the originals are untouched, so dropping the new parts
        // undoes the attempt.
        PartFiles::Remove(base, 0, CompactSuffix);
        throw;
    }
    copy.parts->ReplaceOriginals();
    return copy;
}

void Package::Use(Copy copy)
{
    // Parts and offsets belong together, so the caller must shut out readers of the table during
    // this call. The table must also have kept its files since `WriteCompact`, as the copy points
    // at them.
    parts = std::move(copy.parts);
    for (const auto& [file, offset] : copy.offsets) file->offset = offset;
    // The copy holds only entries that were in the table, so the unreadable stretches are gone.
    indexLost = false;
}

}
