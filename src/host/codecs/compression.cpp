/*
 * Packs and unpacks zlib and gzip streams. All of it goes through `Run`, one loop that drives
 * either `deflate` or `inflate` with a function that supplies input and one that takes output.
 * `RunInMemory` ties that loop to strings and limits the result, while `FromZlibFile` ties it to
 * files and holds only one buffer of each side.
 */
#include "host/codecs/compression.h"

#include "host/device/whole_file.h"

#include <zlib.h>
#include <fstream>

namespace host
{

namespace
{

// Adding 16 to the window bits tells zlib to use the gzip wrapper instead of its own.
constexpr int ZlibWindow = 15, GzipWindow = 15 + 16;

/// Runs a stream to its end: `read` gives the next bytes, none at last, and `write` takes what comes out.
template <class Read, class Write>
void Run(z_stream& stream, int (*step)(z_stream*, int), Read read, Write write)
{
    char out[1 << 16];
    bool isLast = false;
    for (int result = Z_OK; result != Z_STREAM_END;) {
        // zlib reads straight from the piece, so the bytes must stay put until the next `read`. An
        // empty piece marks the end, and from then on each step is told to finish.
        if (stream.avail_in == 0 && !isLast) {
            const std::string_view bytes = read();
            isLast = bytes.empty();
            stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
            stream.avail_in = static_cast<uInt>(bytes.size());
        }
        stream.next_out = reinterpret_cast<Bytef*>(out);
        stream.avail_out = sizeof out;
        result = step(&stream, isLast ? Z_FINISH : Z_NO_FLUSH);
        const size_t written = sizeof out - stream.avail_out;
        write(std::string_view(out, written));
        // While finishing, `Z_BUF_ERROR` may just mean that the output buffer was full, so the
        // loop goes on if something came out. With nothing written, the input was cut short.
        const bool goesOn = result == Z_OK || (result == Z_BUF_ERROR && written > 0);
        if (!goesOn && result != Z_STREAM_END) throw CompressionError(stream.msg ? stream.msg : "the stream ends early");
    }
}

std::string RunInMemory(z_stream& stream, int (*step)(z_stream*, int), std::string_view bytes, size_t largest = SIZE_MAX)
{
    constexpr size_t LargestStep = 1 << 30;  // lengths have 32 bits
    std::string result;
    const auto read = [&] {
        // `substr` stops at the end, so 3 GiB come as three pieces and then an empty one, which
        // `Run` takes as the end.
        const std::string_view next = bytes.substr(0, LargestStep);
        bytes.remove_prefix(next.size());
        return next;
    };
    Run(stream, step, read, [&](std::string_view piece) {
        // The result never exceeds the limit, so the subtraction can't wrap. With 90 of 100 bytes
        // held, a piece of 10 fits and one of 11 throws.
        if (piece.size() > largest - result.size())
            throw CompressionError("it unpacks to more than " + std::to_string(largest) + " bytes");
        result += piece;
    });
    return result;
}

std::string Compress(std::string_view bytes, int window)
{
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, window, 8, Z_DEFAULT_STRATEGY) != Z_OK) throw std::bad_alloc();
    // Frees zlib's state also when `Run` throws; it is set up only after the initialisation
    // worked.
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, deflateEnd);
    return RunInMemory(stream, deflate, bytes);
}

/// Takes the stream from the beginning of the bytes.
std::string Decompress(std::string_view& bytes, int window, size_t largest)
{
    z_stream stream{};
    if (inflateInit2(&stream, window) != Z_OK) throw std::bad_alloc();
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, inflateEnd);
    std::string result = RunInMemory(stream, inflate, bytes, largest);
    // `RunInMemory` moved its own copy of the view. This moves the caller's behind the stream just
    // read, where another may begin.
    bytes.remove_prefix(stream.total_in);
    return result;
}

}

std::string Compression::ToZlib(std::string_view bytes)
{
    return Compress(bytes, ZlibWindow);
}

std::string Compression::FromZlib(std::string_view stream, size_t largest)
{
    return Decompress(stream, ZlibWindow, largest);
}

std::string Compression::ToGzip(std::string_view bytes)
{
    return Compress(bytes, GzipWindow);
}

std::string Compression::FromGzip(std::string_view stream, size_t largest)
{
    constexpr std::string_view Magic = "\x1f\x8b";
    // The limit is for the sum: if 100 bytes are allowed and the first stream gives 60, the next
    // may give 40.
    std::string result = Decompress(stream, GzipWindow, largest);
    while (stream.starts_with(Magic)) result += Decompress(stream, GzipWindow, largest - result.size());  // joined files
    return result;
}

void Compression::FromZlibFile(const std::string& path, const std::string& target)
{
    std::ifstream source(path, std::ios::binary);
    if (!source) throw CompressionError("can't read " + path);

    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) throw std::bad_alloc();
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, inflateEnd);
    std::vector<char> buffer(64 << 10);
    // The buffer is used again for each piece, which works because `Run` asks for more only when
    // the last one is used up. At the end of the file `gcount` is 0.
    const auto read = [&] {
        source.read(buffer.data(), static_cast<std::streamsize>(buffer.size()));
        return std::string_view(buffer.data(), static_cast<size_t>(source.gcount()));
    };
    try {
        FileReplacement file(target);
        Run(stream, inflate, read, [&](std::string_view piece) { file.Write(piece); });
        // Reached only after the stream's proper end, so a damaged or cut one throws before the
        // target is replaced.
        file.Commit();
    } catch (const CompressionError& error) {
        throw CompressionError(path + ": " + error.what());
    } catch (const std::system_error&) {
        throw CompressionError("can't write " + target);
    }
}

}
