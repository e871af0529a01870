#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

struct zip;

namespace host
{

/// Writes an archive that holds one file. Throws `CompressionError`.
void WriteZip(const std::string& zipPath, const std::string& filePath, const std::string& entryName);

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

    /// Writes entries below a folder, over the files that are there. `written` counts the bytes of the entry at hand.
    /// Patterns like "*_music_*" choose entries by file name, in any case; none takes them all.
    using Progress = std::function<void(const Entry&, int64_t written)>;
    void Extract(const std::string& folder, const std::vector<std::string>& patterns = {}, const Progress& progress = {});

private:
    void Write(size_t index, const std::string& path, const Progress& progress);

    const std::string path;
    ::zip* const archive;
    std::vector<Entry> entries_;
};

}
