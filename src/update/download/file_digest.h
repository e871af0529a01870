#pragma once

#include "core/names.h"
#include "host/codecs/crypto.h"

#include <fstream>

namespace Draxen::Request
{

/// The MD5 of a file, one block at a time. Throws when the file can't be read.
class FileDigest
{
public:
    static constexpr int64_t BlockSize = 4194304;

    explicit FileDigest(const std::string& path);

    bool ReadBlock();      // false after the last one
    std::string Finish();  // 32 lower-case digits

    int64_t size() const { return size_; }
    int64_t processed() const { return processed_; }

private:
    const std::string path;
    const int64_t size_;
    int64_t processed_ = 0;
    std::ifstream file;
    Md5 md5;
};

}
