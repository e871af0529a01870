#pragma once

#include "host/object/json_table.h"

#include <filesystem>

namespace host
{

/// The container of bundles and sound banks: a JSON description, then blobs.
/// Little-endian: "KWB1", attribute word, length of the description, number of blobs, for each its offset and length
/// (64-bit), the description, then the blobs aligned to 16 bytes. A file that begins with "{" is the description alone.
struct BundleFile {
    /// Beside its saved members. A member that is named like one of these stands inside "fields".
    static constexpr std::string_view AssetKeys[] = {"id", "type", "name", "names", "blob", "fields"};

    uint32_t attributes = 0;
    JsonTable description;
    std::vector<std::string_view> blobs;  // into `bytes`, or into `loose`
    std::string bytes;
    std::vector<std::string> loose;  // blobs of a plain description, read from the files that it names ("@wave.png")

    using Folders = std::vector<std::filesystem::path>;
    /// Throws `JsonError` for what is no such file. A plain description finds its blobs in the first of the folders that has
    /// them.
    static std::unique_ptr<BundleFile> Parse(std::string bytes, const Folders& folders = {});
    static std::string Write(const Json& description, const std::vector<std::string>& blobs, uint32_t attributes = 0);

    std::string_view Blob(int64_t index) const;  // throws for one that isn't there
};

}
