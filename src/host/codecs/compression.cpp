#include "host/codecs/compression.h"

#include <zlib.h>
#include <fstream>

namespace host
{

namespace
{

constexpr int ZlibWindow = 15, GzipWindow = 15 + 16;

/// Feeds everything through the stream and collects what comes out.
template <class Step>
std::string Run(z_stream& stream, std::string_view bytes, Step step)
{
    std::string out;
    char chunk[1 << 14];
    int result = Z_OK;
    while (result == Z_OK) {
        if (stream.avail_in == 0 && !bytes.empty()) {
            const size_t length = std::min<size_t>(bytes.size(), 1 << 30);
            stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
            stream.avail_in = static_cast<uInt>(length);
            bytes.remove_prefix(length);
        }
        stream.next_out = reinterpret_cast<Bytef*>(chunk);
        stream.avail_out = sizeof chunk;
        result = step(&stream, bytes.empty() ? Z_FINISH : Z_NO_FLUSH);
        const size_t written = sizeof chunk - stream.avail_out;
        out.append(chunk, written);
        if (result == Z_BUF_ERROR && written > 0) result = Z_OK;
    }
    if (result != Z_STREAM_END) throw CompressionError(stream.msg ? stream.msg : "the stream ends early");
    return out;
}

std::string Compress(std::string_view bytes, int window)
{
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, window, 8, Z_DEFAULT_STRATEGY) != Z_OK) throw std::bad_alloc();
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, deflateEnd);
    return Run(stream, bytes, deflate);
}

std::string Decompress(std::string_view bytes, int window)
{
    z_stream stream{};
    if (inflateInit2(&stream, window) != Z_OK) throw std::bad_alloc();
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, inflateEnd);
    return Run(stream, bytes, inflate);
}

}

std::string Compression::ToZlib(std::string_view bytes)
{
    return Compress(bytes, ZlibWindow);
}

std::string Compression::FromZlib(std::string_view stream)
{
    return Decompress(stream, ZlibWindow);
}

std::string Compression::ToGzip(std::string_view bytes)
{
    return Compress(bytes, GzipWindow);
}

std::string Compression::FromGzip(std::string_view stream)
{
    return Decompress(stream, GzipWindow);
}

void Compression::FromZlibFile(const std::string& path, const std::string& target)
{
    std::ifstream source(path, std::ios::binary);
    std::ofstream file(target, std::ios::binary);
    if (!source) throw CompressionError("can't read " + path);

    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) throw std::bad_alloc();
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, inflateEnd);
    std::vector<char> in(64 << 10), out(256 << 10);
    int result = Z_OK;
    while (result == Z_OK) {
        if (stream.avail_in == 0) {
            source.read(in.data(), static_cast<std::streamsize>(in.size()));
            stream.next_in = reinterpret_cast<Bytef*>(in.data());
            stream.avail_in = static_cast<uInt>(source.gcount());
        }
        stream.next_out = reinterpret_cast<Bytef*>(out.data());
        stream.avail_out = static_cast<uInt>(out.size());
        result = inflate(&stream, Z_NO_FLUSH);
        file.write(out.data(), static_cast<std::streamsize>(out.size() - stream.avail_out));
    }
    if (result != Z_STREAM_END) throw CompressionError(path + ": " + (stream.msg ? stream.msg : "the stream ends early"));
    file.close();
    if (!file) throw CompressionError("can't write " + target);
}

}
