/*
 * Feeds a file to MD5 in blocks, so that the caller can pause between them. `ReadBlock` has to be
 * repeated until it returns false; only then does `Finish` give the sum of the whole file.
 */
#include "update/download/file_digest.h"

#include <filesystem>

namespace Draxen::Request
{

FileDigest::FileDigest(const std::string& path)
    : path(path), size_(static_cast<int64_t>(std::filesystem::file_size(path))), file(path, std::ios::binary)
{
    if (!file) throw std::runtime_error("can't open " + path);
}

bool FileDigest::ReadBlock()
{
    char piece[65536];  // stays in the processor's cache between reading and hashing
    // The size is the one found at construction. A file of 10 MiB takes blocks of 4, 4 and 2 MiB,
    // and one that has shrunk since then throws.
    const int64_t blockEnd = std::min(processed_ + BlockSize, size_);
    while (processed_ < blockEnd) {
        const int64_t count = std::min<int64_t>(sizeof piece, blockEnd - processed_);
        if (!file.read(piece, count)) throw std::runtime_error("can't read " + path);
        md5.Add({piece, static_cast<size_t>(count)});
        processed_ += count;
    }
    return processed_ < size_;
}

std::string FileDigest::Finish()
{
    return Crypto::ToHex(md5.Finish());
}

}
