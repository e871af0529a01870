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
    static std::string ToZlib(std::string_view bytes);
    static std::string FromZlib(std::string_view stream);
    static std::string ToGzip(std::string_view bytes);
    static std::string FromGzip(std::string_view stream);

    /// Unpacks a file of any size into another. Throws `CompressionError` for whatever fails.
    static void FromZlibFile(const std::string& path, const std::string& target);
};

}
