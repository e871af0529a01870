/*
 * Writes and reads zip archives with libzip and turns its failures into `CompressionError`. A
 * `ZipReader` keeps its archive open as long as it lives and lists the entries once, when it is
 * made. An entry's index in that list is also its index in the archive, which is how `Extract`
 * tells `Write` what to unpack.
 */
#include "host/device/zip.h"

#include "host/device/compression.h"
#include "host/device/host_paths.h"

#include <fnmatch.h>
#include <zip.h>
#include <filesystem>
#include <fstream>

namespace host
{

void WriteZip(const std::string& zipPath, const std::string& filePath, const std::string& entryName)
{
    int code = 0;
    zip_t* zip = zip_open(zipPath.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
    if (!zip) throw CompressionError("can't write " + zipPath + ", code " + std::to_string(code));

    // Only names the file: libzip reads it in `zip_close`, so it must stay until then, and a
    // failure to read it shows up there.
    zip_source_t* source = zip_source_file(zip, filePath.c_str(), 0, -1);
    const bool isAdded = source && zip_file_add(zip, entryName.c_str(), source, ZIP_FL_ENC_UTF_8) >= 0;
    // An added source belongs to the archive; only one that wasn't taken is freed here.
    if (source && !isAdded) zip_source_free(source);
    if (isAdded && zip_close(zip) == 0) return;

    // Copied before `zip_discard`, which frees the text along with the archive.
    const std::string reason = zip_strerror(zip);
    zip_discard(zip);
    throw CompressionError(zipPath + ": " + reason);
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
        // An entry that can't be looked up still takes a place, nameless and empty, or all later
        // indices would be off by one.
        if (zip_stat_index(archive, static_cast<zip_uint64_t>(i), 0, &status) != 0) status = {.name = "", .size = 0};
        entries_.push_back({status.name, static_cast<int64_t>(status.size)});
    }
}

ZipReader::~ZipReader()
{
    zip_discard(archive);
}

void ZipReader::Extract(const std::string& folder, const std::vector<std::string>& patterns, const Progress& progress)
{
    for (size_t i = 0; i < entries_.size(); ++i) {
        const std::string& name = entries_[i].name;
        // Empty for a folder's entry such as "music/": its folder is made below, and no file is
        // written.
        const std::string fileName = std::filesystem::path(name).filename();
        const auto matches = [&](const std::string& p) { return fnmatch(p.c_str(), fileName.c_str(), FNM_CASEFOLD) == 0; };
        if (!patterns.empty() && std::none_of(patterns.begin(), patterns.end(), matches)) continue;
        // Comes after the patterns, so an entry that wasn't chosen stops nothing. Entries unpacked
        // before the throw stay on the disk.
        if (!HostPaths::StaysBelow(name)) throw CompressionError(path + " holds a file for another folder: " + name);

        const std::string target = folder + "/" + name;
        std::error_code error;  // the file's own tells more
        std::filesystem::create_directories(std::filesystem::path(target).parent_path(), error);
        if (!fileName.empty()) Write(i, target, progress);
    }
}

void ZipReader::Write(size_t index, const std::string& target, const Progress& progress)
{
    const Entry& entry = entries_[index];
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> source(zip_fopen_index(archive, index, 0), &zip_fclose);
    if (!source) throw CompressionError(path + ", " + entry.name + ": " + zip_strerror(archive));

    std::ofstream file(target, std::ios::binary);
    std::vector<char> buffer(64 << 10);
    int64_t written = 0;
    for (zip_int64_t count; (count = zip_fread(source.get(), buffer.data(), buffer.size())) != 0;) {
        if (count < 0) throw CompressionError(path + ", " + entry.name + ": " + zip_file_strerror(source.get()));
        file.write(buffer.data(), count);
        written += count;
        if (progress) progress(entry, written);
    }
    // Closing writes out what is still buffered. The stream remembers any earlier failure, so one
    // check after it covers all the writes.
    file.close();
    if (!file) throw CompressionError("can't write " + target);
}

}
