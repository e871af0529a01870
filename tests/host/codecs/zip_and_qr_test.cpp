/*
 * Covers unpacking and writing of zip archives and the drawing and reading of QR codes. Archives
 * to be unpacked are made with libzip, then changed byte by byte where a test needs damage. Those
 * from WriteZip are joined and read back with ZipReader.
 */
#include "host/codecs/compression.h"
#include "host/codecs/qr_code.h"
#include "host/codecs/zip.h"
#include "host/device/whole_file.h"
#include "host/maths/values.h"
#include "support/run_folder.h"

#include <zip.h>

using namespace host;

namespace
{

// The last argument of zip_source_buffer is 0, so libzip neither copies nor frees the bytes and
// reads them only in zip_close. The map must live until then, which is why the loop takes
// references.
void MakeZip(const std::string& path, const std::map<std::string, std::string>& files)
{
    zip_t* archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    for (const auto& [name, bytes] : files) {
        zip_file_add(archive, name.c_str(), zip_source_buffer(archive, bytes.data(), bytes.size(), 0), ZIP_FL_ENC_UTF_8);
    }
    ASSERT_EQ(zip_close(archive), 0);
}

}

TEST(ZipTest, ExtractsWhatIsChosenBelowTheFolder)
{
    const RunFolder run;
    const std::string archive = run.path + "/a.zip", target = run.path + "/out", large(100000, 'x');
    MakeZip(archive, {{"res_EXT_0_1.dz", large}, {"sub/res_ext_0_2.dz", "two"}, {"sub/res_ext_1_1.dz", "other"}});

    ZipReader zip(archive);
    zip.Extract(target, {"*_none_*"});  // nothing, and without a fault
    std::map<std::string, int64_t> written;
    // Patterns ignore case and match across folders. Progress is the running total of an entry, so
    // it has to grow with each call and end at the entry's size.
    zip.Extract(target, {"*_ext_0_*", "*_none_*"}, [&](const ZipReader::Entry& entry, int64_t bytes) {
        EXPECT_GT(bytes, written[entry.name]);
        EXPECT_LE(bytes, entry.size);
        written[entry.name] = bytes;
    });
    EXPECT_EQ(written, (std::map<std::string, int64_t>{{"res_EXT_0_1.dz", 100000}, {"sub/res_ext_0_2.dz", 3}}));
    EXPECT_EQ(ReadWholeFile(target + "/res_EXT_0_1.dz"), large);
    EXPECT_FALSE(ReadWholeFile(target + "/sub/res_ext_1_1.dz"));

    // Longer than the new content, so leftovers would show if the file were overwritten without
    // being cut.
    ReplaceFile(target + "/sub/res_ext_0_2.dz", "an older and longer one");
    zip.Extract(target);
    EXPECT_EQ(ReadWholeFile(target + "/sub/res_ext_0_2.dz"), "two");
    EXPECT_EQ(ReadWholeFile(target + "/sub/res_ext_1_1.dz"), "other");
}

TEST(ZipTest, RefusesDamagedAndHostileArchives)
{
    const RunFolder run;
    // The name climbs out of the target folder, so extraction must throw and write nothing there.
    MakeZip(run.path + "/a.zip", {{"../escaped", "x"}});
    EXPECT_THROW(ZipReader(run.path + "/a.zip").Extract(run.path + "/out"), CompressionError);
    EXPECT_FALSE(ReadWholeFile(run.path + "/escaped"));

    MakeZip(run.path + "/b.zip", {{"file", std::string(1000, 'a') + "b"}});
    std::string bytes = *ReadWholeFile(run.path + "/b.zip");
    // The local header takes 30 bytes and the name 4, so byte 40 lies behind both.
    bytes[40] ^= 0x55;
    ReplaceFile(run.path + "/b.zip", bytes);
    EXPECT_THROW(ZipReader(run.path + "/b.zip").Extract(run.path + "/out"), CompressionError);
    EXPECT_TRUE(std::filesystem::is_empty(run.path + "/out"));
    EXPECT_THROW(ZipReader(run.path + "/none.zip"), CompressionError);

    // The directory lies about the checksum, or claims gigabytes.
    MakeZip(run.path + "/c.zip", {{"file", "content"}});
    const std::string sound = *ReadWholeFile(run.path + "/c.zip");
    // Offsets within the directory entry: 16 starts the CRC-32, and 27 is the top byte of the
    // unpacked size, which turns 7 bytes into 0x7f000007, about 2 GB.
    for (const size_t place : {16, 27}) {
        bytes = sound;
        bytes[bytes.rfind("PK\x01\x02") + place] ^= 0x7f;
        ReplaceFile(run.path + "/c.zip", bytes);
        EXPECT_THROW(ZipReader(run.path + "/c.zip").Read("file"), CompressionError) << place;
    }
}

TEST(ZipTest, WritesAnArchiveInParts)
{
    const RunFolder run;
    std::string content;
    // Bytes that hardly compress, so the archive stays near 5000 bytes and the smaller limits
    // really force a split.
    for (uint32_t x = 1; content.size() < 5000; x = x * 1664525 + 1013904223) content += static_cast<char>(x >> 24);
    ReplaceFile(run.path + "/a.snap", content);
    for (const size_t largest : {1000, 1024, 5000, 5200}) {
        const int parts = WriteZip(run.path + "/a.zip", run.path + "/a.snap", "a.snap", largest);
        std::string joined;
        // Earlier parts end in z01, z02 and so on; the last one keeps the name a.zip and holds the
        // end record.
        for (int i = 1; i < parts; ++i) joined += *ReadWholeFile(run.path + "/a.z0" + std::to_string(i));
        // At a limit of 5000 the headers already force a second part, while 5200 leaves room for
        // everything in one.
        EXPECT_EQ(joined.size() > 4000, parts > 1);
        const std::string last = *ReadWholeFile(run.path + "/a.zip");
        EXPECT_LE(last.size(), largest);
        // A reader of whole archives takes the parts one after the other once the directory says that there is one part.
        std::string whole = joined + last;
        // The end record is 22 bytes long when it has no comment. Its part number at offset 4
        // counts from 0, hence parts - 1.
        const size_t end = whole.size() - 22, directory = whole.rfind("PK\x01\x02");
        EXPECT_EQ(whole[end + 4], static_cast<char>(parts - 1));
        const auto place = static_cast<uint32_t>(directory);
        // Clears two fields of two bytes, this part's number and that of the part where the
        // directory starts. The directory's offset at 16 is then set anew, as it has to count from
        // the start of the joined file.
        std::memset(whole.data() + end + 4, 0, 4);
        std::memcpy(whole.data() + end + 16, &place, 4);
        ReplaceFile(run.path + "/whole.zip", whole);
        EXPECT_EQ(ZipReader(run.path + "/whole.zip").Read("a.snap"), content) << largest;
        EXPECT_EQ(ZipReader(run.path + "/whole.zip").Read("b"), std::nullopt);
    }
}

TEST(QrCodeTest, ReadsWhatItDraws)
{
    const std::string text = "https://a.example/?name=\xe7\x8e\xa9\xe5\xae\xb6";
    // The picture is wider than high, so the code can't simply fill it. The first pixel lies
    // outside the code and must be white.
    std::vector<Color32> pixels = QrCode::Draw(text, 256, 200, 2);
    ASSERT_EQ(pixels.size(), 256u * 200);
    EXPECT_EQ(pixels[0], Color32(255, 255, 255));
    EXPECT_EQ(QrCode::Read(pixels, 256, 200), text);
    // One even colour contains no code, which is an ordinary answer and not an error.
    std::fill(pixels.begin(), pixels.end(), Color32(90, 120, 30));
    EXPECT_EQ(QrCode::Read(pixels, 256, 200), std::nullopt);
    EXPECT_THROW(QrCode::Draw("", 64, 64, 2), std::invalid_argument);
    // The smallest QR code is 21 modules wide, so 20 pixels can't hold one.
    EXPECT_THROW(QrCode::Draw(text, 20, 64, 2), std::invalid_argument);
}
