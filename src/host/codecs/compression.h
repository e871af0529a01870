#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

namespace host
{

/// A damaged or cut stream.
struct CompressionError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Compression
{
public:
    /// Unpacking into memory throws beyond this, unless the caller allows more: a small stream may hold gigabytes.
    static constexpr size_t LargestInMemory = 256 << 20;

    static std::string ToZlib(std::string_view bytes);
    static std::string FromZlib(std::string_view stream, size_t largest = LargestInMemory);
    static std::string ToGzip(std::string_view bytes);
    static std::string FromGzip(std::string_view stream, size_t largest = LargestInMemory);

    /// Unpacks a file of any size into another. Throws `CompressionError` for whatever fails, and leaves the target as it was.
    static void FromZlibFile(const std::string& path, const std::string& target);
};

}
