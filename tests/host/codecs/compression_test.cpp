/*
 * Checks zlib and gzip in memory and from file to file: round trips, streams that are cut or of
 * the wrong kind, and the limit on unpacked size.
 */
#include "host/codecs/compression.h"

#include "host/device/whole_file.h"
#include "support/run_folder.h"

using namespace host;

TEST(Compression, ReturnsWhatWentIn)
{
    std::string noise;
    // A fixed generator gives the same bytes on each run, and its top byte varies enough that they
    // hardly compress.
    for (uint32_t i = 0, x = 1; i < 100000; ++i, x = x * 1664525 + 1013904223) noise += static_cast<char>(x >> 24);
    for (const std::string& bytes : {std::string(), std::string("a"), std::string(100000, 'x'), noise}) {
        EXPECT_TRUE(Compression::FromZlib(Compression::ToZlib(bytes)) == bytes);
        EXPECT_TRUE(Compression::FromGzip(Compression::ToGzip(bytes)) == bytes);
    }
}

TEST(Compression, UnpacksFilesLargerThanItsBuffers)
{
    const RunFolder folder;
    const std::string packed = folder.path + "/a.zlib", target = folder.path + "/a";
    std::string bytes;
    // Nearly 2 MB of digits, as most of the numbers have five.
    for (int64_t i = 0; i < 400000; ++i) bytes += std::to_string(i * 7919 % 65521);
    for (const std::string& content : {std::string(), bytes}) {
        ReplaceFile(packed, Compression::ToZlib(content));
        Compression::FromZlibFile(packed, target);
        EXPECT_TRUE(ReadWholeFile(target) == content);
    }
    // Ends in the middle of the packed data, so unpacking fails after part of the output was
    // produced.
    ReplaceFile(packed, Compression::ToZlib(bytes).substr(0, 100000));
    EXPECT_THROW(Compression::FromZlibFile(packed, target), CompressionError);
    EXPECT_THROW(Compression::FromZlibFile(folder.path + "/none", target), CompressionError);
}

TEST(Compression, RefusesDamagedStreams)
{
    const std::string stream = Compression::ToZlib(std::string(1000, 'x'));
    // The lost byte belongs to the checksum at the end; the content itself is complete, yet the
    // stream is refused.
    EXPECT_THROW(Compression::FromZlib(stream.substr(0, stream.size() - 1)), CompressionError);
    EXPECT_THROW(Compression::FromZlib("no stream"), CompressionError);
    EXPECT_THROW(Compression::FromZlib(""), CompressionError);
    EXPECT_THROW(Compression::FromGzip(stream), CompressionError);
}

TEST(CompressionTest, UnpacksNoMoreThanAllowed)
{
    const std::string stream = host::Compression::ToGzip(std::string(100000, 'a'));
    // The limit is inclusive: exactly 100000 bytes pass, and one less throws.
    EXPECT_EQ(host::Compression::FromGzip(stream, 100000).size(), 100000u);
    EXPECT_THROW(host::Compression::FromGzip(stream, 99999), host::CompressionError);
}
