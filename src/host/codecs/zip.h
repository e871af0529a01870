#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

struct zip;

namespace host
{

/// Writes an archive that holds one file, and answers in how many parts: "a.z01", "a.z02" and last "a.zip". Throws
/// `CompressionError`.
int WriteZip(const std::string& zipPath, const std::string& filePath, const std::string& entryName,
             size_t largestPart = SIZE_MAX);

/// Writes an archive of contents by their names. Equal contents give an equal archive. Throws `CompressionError`.
void WriteZip(const std::string& zipPath, const std::map<std::string, std::string>& contents);

/// Reads an archive. Whatever fails throws `CompressionError`.
class ZipReader
{
public:
    struct Entry {
        std::string name;  // with its folders
        int64_t size;      // unpacked
    };

    explicit ZipReader(const std::string& path);
    ~ZipReader();
    ZipReader(const ZipReader&) = delete;

    const std::vector<Entry>& entries() const { return entries_; }

    /// None when there is no such entry. Refuses one beyond `Compression::LargestInMemory`.
    std::optional<std::string> Read(const std::string& entryName) const;

    /// Writes entries below a folder, over the files that are there, and onto the disk; a damaged one replaces none.
    /// `written` counts the bytes of the entry at hand.
    /// Patterns like "*_music_*" choose entries by file name, in any case; none takes them all.
    using Progress = std::function<void(const Entry&, int64_t written)>;
    void Extract(const std::string& folder, const std::vector<std::string>& patterns = {}, const Progress& progress = {});

private:
    void Unpack(size_t index, const std::function<void(std::string_view piece)>& take) const;
    void Write(size_t index, const std::string& path, const Progress& progress);

    const std::string path;
    ::zip* const archive;
    std::vector<Entry> entries_;
};

}
