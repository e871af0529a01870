/*
 * Writes and reads zip archives with libzip. Writing goes through `WriteArchive`, which opens the
 * archive, lets a callback add entries and closes it; one that holds a single file can then be cut
 * into parts by `Split`. `ZipReader` lists the entries once, in libzip's order, so an index means
 * the same to both. `Read` and `Extract` unpack through `Unpack`, which hands on pieces and
 * compares their sum with the size in the directory.
 */
#include "host/codecs/zip.h"

#include "host/codecs/compression.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"

#include <fnmatch.h>
#include <zip.h>
#include <filesystem>

namespace host
{

namespace
{

size_t NumberAt(const std::string& bytes, size_t place)
{
    // Copied instead of cast, because the place need not be aligned.
    uint32_t number;
    std::memcpy(&number, bytes.data() + place, sizeof number);
    return number;
}

void PutNumber(std::string& bytes, size_t place, size_t size, uint64_t number)
{
    // Lowest byte first, as zip has it: 258 in two bytes becomes 2, 1.
    for (size_t i = 0; i < size; ++i) bytes[place + i] = static_cast<char>(number >> (8 * i));
}

/// Cuts an archive of one entry. Its directory, which tells in which part everything begins, stays in one piece.
int Split(const std::string& zipPath, size_t largestPart)
{
    constexpr std::string_view PartsMark = "PK\x07\x08";
    constexpr size_t EntryPlace = 42, EndSize = 22;
    // A split archive begins with this mark. It moves everything by 4 bytes, which is why the
    // places below are corrected by its size.
    std::string archive = std::string(PartsMark) + ReadWholeFile(zipPath).value_or("");
    const size_t end = archive.size() - EndSize, directory = PartsMark.size() + NumberAt(archive, end + 16);
    if (archive.size() - PartsMark.size() <= largestPart) return 1;

    const size_t tail = archive.size() - directory;
    // Say a part holds 100 bytes and the directory begins at 250. With a tail of 40, two parts of
    // content go before, and the last begins at 200. A tail of 60 would make that one 110 long, so
    // a third part takes the content up to 250 and the last holds the directory alone.
    size_t before = (directory - 1) / largestPart;  // parts of content alone
    if (directory - before * largestPart + tail > largestPart) ++before;
    const size_t lastPart = std::min(before * largestPart, directory);
    // The places written here count from the beginning of the part they lie in: the entry follows
    // the mark in the first, and the directory is measured from the start of the last. Parts are
    // numbered from 0, so `before` is the last one's number.
    PutNumber(archive, directory + EntryPlace, 4, PartsMark.size());
    PutNumber(archive, end + 4, 2, before);  // this part, and that of the directory
    PutNumber(archive, end + 6, 2, before);
    PutNumber(archive, end + 16, 4, directory - lastPart);

    for (size_t i = 0; i < before; ++i) {
        char ending[24];
        std::snprintf(ending, sizeof ending, ".z%02zu", i + 1);
        // The last part of content may be shorter, as it ends where the directory's part begins.
        const size_t from = i * largestPart, length = std::min(largestPart, lastPart - from);
        const std::string path = std::filesystem::path(zipPath).replace_extension(ending).string();
        ReplaceFile(path, std::string_view(archive).substr(from, length));
    }
    // Written last under the archive's own name, so the uncut archive stays until the other parts
    // are there.
    ReplaceFile(zipPath, std::string_view(archive).substr(lastPart));
    return static_cast<int>(before) + 1;
}

}

/// `fill` adds the entries and returns whether it could.
static void WriteArchive(const std::string& zipPath, const std::function<bool(zip_t*)>& fill)
{
    int code = 0;
    zip_t* zip = zip_open(zipPath.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
    if (!zip) throw CompressionError("can't write " + zipPath + ", code " + std::to_string(code));
    // libzip reads the sources and writes the file only in `zip_close`, so whatever `fill` refers
    // to must live until then. If closing fails the archive is still open and has to be discarded.
    if (fill(zip) && zip_close(zip) == 0) return;

    // The text belongs to the archive, so it is copied before that goes away.
    const std::string reason = zip_strerror(zip);
    zip_discard(zip);
    throw CompressionError(zipPath + ": " + reason);
}

/// The entry's number, or -1.
static zip_int64_t AddEntry(zip_t* zip, const std::string& name, zip_source_t* source)
{
    const zip_int64_t index = source ? zip_file_add(zip, name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
    // The archive takes over the source only when adding succeeds.
    if (source && index < 0) zip_source_free(source);
    return index;
}

int WriteZip(const std::string& zipPath, const std::string& filePath, const std::string& entryName, size_t largestPart)
{
    WriteArchive(zipPath,
                 [&](zip_t* zip) { return AddEntry(zip, entryName, zip_source_file(zip, filePath.c_str(), 0, -1)) >= 0; });
    return largestPart == SIZE_MAX ? 1 : Split(zipPath, largestPart);
}

void WriteZip(const std::string& zipPath, const std::map<std::string, std::string>& contents)
{
    // One date for all entries keeps the time of writing out of the archive, and the map gives
    // them in the order of their names.
    constexpr time_t FixedDate = 946728000;  // in the year 2000
    WriteArchive(zipPath, [&](zip_t* zip) {
        for (const auto& [name, bytes] : contents) {
            // The 0 leaves the bytes with the caller: libzip neither copies nor frees them, and
            // `contents` holds them until the archive is closed.
            const zip_int64_t index = AddEntry(zip, name, zip_source_buffer(zip, bytes.data(), bytes.size(), 0));
            if (index < 0 || zip_file_set_mtime(zip, static_cast<zip_uint64_t>(index), FixedDate, 0) != 0) return false;
        }
        return true;
    });
}

static zip_t* OpenZip(const std::string& path)
{
    int code = 0;
    zip_t* archive = zip_open(path.c_str(), ZIP_RDONLY, &code);
    if (!archive) throw CompressionError("can't read " + path + ", code " + std::to_string(code));
    return archive;
}

ZipReader::ZipReader(const std::string& path) : path(path), archive(OpenZip(path))
{
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); ++i) {
        zip_stat_t status;
        // An entry that can't be examined still gets a place, with no name and no size, or the
        // indices after it would no longer match libzip's.
        if (zip_stat_index(archive, static_cast<zip_uint64_t>(i), 0, &status) != 0) status = {.name = "", .size = 0};
        entries_.push_back({status.name, static_cast<int64_t>(status.size)});
    }
}

ZipReader::~ZipReader()
{
    zip_discard(archive);
}

std::optional<std::string> ZipReader::Read(const std::string& entryName) const
{
    const zip_int64_t index = zip_name_locate(archive, entryName.c_str(), ZIP_FL_ENC_UTF_8);
    if (index < 0) return std::nullopt;
    // Looked at before anything is unpacked. `Unpack` stops at the stated size, so the limit holds
    // even if the entry has more. A negative size becomes huge as unsigned and is refused too.
    if (static_cast<uint64_t>(entries_[static_cast<size_t>(index)].size) > Compression::LargestInMemory)
        throw CompressionError(path + ", " + entryName + ": too large to be held in memory");
    std::string bytes;
    Unpack(static_cast<size_t>(index), [&](std::string_view piece) { bytes += piece; });
    return bytes;
}

void ZipReader::Extract(const std::string& folder, const std::vector<std::string>& patterns, const Progress& progress)
{
    std::error_code error;  // the file's own tells more
    std::filesystem::create_directories(folder, error);
    for (size_t i = 0; i < entries_.size(); ++i) {
        const std::string& name = entries_[i].name;
        // Patterns are compared with the last piece of the name, ignoring case, and an empty list
        // takes everything. An entry such as "a/" has no file name, so only its folder is made.
        const std::string fileName = std::filesystem::path(name).filename();
        const auto matches = [&](const std::string& p) { return fnmatch(p.c_str(), fileName.c_str(), FNM_CASEFOLD) == 0; };
        if (!patterns.empty() && std::none_of(patterns.begin(), patterns.end(), matches)) continue;
        // The name comes from the archive and becomes part of a path, so it is checked before a
        // folder or file is made for it. Files unpacked earlier stay when this throws.
        if (!HostPaths::StaysBelow(name)) throw CompressionError(path + " holds a file for another folder: " + name);

        const std::string target = folder + "/" + name;
        std::filesystem::create_directories(std::filesystem::path(target).parent_path(), error);
        if (!fileName.empty()) Write(i, target, progress);
    }
    // Done once for all files, after the last is written.
    if (!SyncDiskOf(folder)) throw CompressionError("can't write " + folder);
}

void ZipReader::Write(size_t index, const std::string& target, const Progress& progress)
{
    try {
        FileReplacement file(target);
        int64_t written = 0;
        // Progress gets the bytes written so far, not the size of the piece.
        Unpack(index, [&](std::string_view piece) {
            file.Write(piece);
            written += std::ssize(piece);
            if (progress) progress(entries_[index], written);
        });
        // `Unpack` throws for a damaged entry, so only a complete one replaces the target.
        file.Commit();
    } catch (const std::system_error&) {
        throw CompressionError("can't write " + target);
    }
}

/// Reads to the very end, where the checksum is compared.
void ZipReader::Unpack(size_t index, const std::function<void(std::string_view piece)>& take) const
{
    const Entry& entry = entries_[index];
    const auto failure = [&](const char* why) { return CompressionError(path + ", " + entry.name + ": " + why); };
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> source(zip_fopen_index(archive, index, 0), &zip_fclose);
    if (!source) throw failure(zip_strerror(archive));

    std::vector<char> buffer(64 << 10);
    int64_t left = entry.size;
    for (zip_int64_t count; (count = zip_fread(source.get(), buffer.data(), buffer.size())) != 0; left -= count) {
        if (count < 0) throw failure(zip_file_strerror(source.get()));
        // Checked before the piece is handed on, so the receiver never gets more than the stated
        // size. An entry of 100 bytes that yields 60 and then 50 fails at the second piece, with
        // 40 left.
        if (count > left) throw failure("longer than the directory says");
        take({buffer.data(), static_cast<size_t>(count)});
    }
    if (left != 0) throw failure("shorter than the directory says");
}

}
