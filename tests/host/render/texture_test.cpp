/*
 * Checks textures from their bytes up: picture files written and read back, damaged or hostile
 * files refused, pixel formats converted, and blobs completed by JSON fields. Pictures are
 * compared by pixel, with row 0 at the bottom, and in places by raw byte, where the order of
 * channels matters. Where input is bad, the tests also fix how that shows: a false result, a
 * logged error, a width of 0 or an exception.
 */
#include "host/object/json.h"
#include "host/object/json_fields.h"
#include "host/render/textures/cubemap.h"
#include "host/render/textures/image_codec.h"
#include "host/render/textures/texture_3d.h"
#include "support/captured_log.h"

using namespace host;

namespace
{

/// Every pixel another colour, the bottom left one red.
Ref<Texture2D> Chequered(TextureFormat format)
{
    // Three by two pixels without smaller levels. The unequal sides and colours make a flipped or
    // swapped picture show, and two of the pixels aren't opaque, so alpha is tested too.
    const Ref<Texture2D> texture = New<Texture2D>(3, 2, format, false);
    const std::vector<Color32> colors{{255, 0, 0}, {0, 255, 0}, {0, 0, 255}, {0, 0, 0, 0}, {10, 20, 30, 40}, {255, 255, 255}};
    texture->SetPixels32(colors);
    return texture;
}

}

TEST(Texture, PicturesKeepTheirPixelsAndWayUp)
{
    const Ref<Texture2D> source = Chequered(TextureFormat::RGBA32);
    const std::vector<Color32> colors = source->GetPixels32();
    struct Case {
        std::vector<std::byte> file;
        int tolerance;
    };
    for (const Case& c : {Case{source->EncodeToPng(), 0}, Case{source->EncodeToTga(), 0}}) {
        // The size given here is only a start: LoadImage replaces it with the file's 3 by 2, and
        // the format along with it.
        const Ref<Texture2D> read = New<Texture2D>(2, 2);
        ASSERT_TRUE(read->LoadImage(c.file));
        EXPECT_EQ(read->format(), TextureFormat::ARGB32);
        EXPECT_EQ(read->GetPixels32(), colors);
        // Byte 0 is the alpha of the red pixel, so byte 1 is its red, 255, and byte 2 its green,
        // 0.
        EXPECT_EQ(read->rawData()[1], std::byte{255});  // alpha comes first
        EXPECT_EQ(read->rawData()[2], std::byte{0});

        const Ref<Texture2D> later = New<Texture2D>();
        // The same file handed over as a blob: size and pixels come from it without a call to
        // LoadImage. The blob points at the bytes of c.file, which stay alive until the texture
        // has been read.
        later->SetBlob({nullptr, {reinterpret_cast<const char*>(c.file.data()), c.file.size()}});
        EXPECT_EQ(later->width(), 3);
        EXPECT_EQ(later->GetPixels32(), colors);
    }

    const Ref<Texture2D> plain = New<Texture2D>(32, 32, TextureFormat::RGB24, false);
    std::vector<Color> halves(32 * 32, Color::Blue);
    // The first 16 rows are red, the lower half. JPEG works in blocks of 8 pixels, so the edge at
    // row 16 falls between blocks, and rows 3 and 28 are far enough from it to keep nearly pure
    // colours.
    std::fill_n(halves.begin(), 16 * 32, Color::Red);
    plain->SetPixels(halves);
    const Ref<Texture2D> photo = New<Texture2D>(2, 2);
    ASSERT_TRUE(photo->LoadImage(plain->EncodeToJpg(95)));
    // JPEG has no alpha, hence another format than for PNG and TGA.
    EXPECT_EQ(photo->format(), TextureFormat::RGB24);
    EXPECT_GT(photo->GetPixel(5, 3).r, 0.9f);  // red below
    EXPECT_GT(photo->GetPixel(5, 28).b, 0.9f);
    // Only the first byte of the EXR signature is looked at.
    EXPECT_EQ(std::to_integer<int>(source->EncodeToExr()[0]), 0x76);
}

TEST(Texture, RefusesDamagedPictures)
{
    const Ref<Texture2D> source = Chequered(TextureFormat::RGB24);
    for (std::vector<std::byte> file : {source->EncodeToPng(), source->EncodeToJpg(), source->EncodeToTga()}) {
        const Ref<Texture2D> texture = New<Texture2D>(1, 1, TextureFormat::RGBA32, false);
        // The green pixel is the witness: a load that fails must leave the old picture untouched.
        texture->SetPixel(0, 0, Color::Green);
        // Twenty bytes end inside the header of the PNG, and leave the TGA two bytes after its
        // header of 18.
        file.resize(20);
        EXPECT_FALSE(texture->LoadImage(file));
        EXPECT_EQ(texture->GetPixel(0, 0), Color::Green);
    }
    EXPECT_FALSE(New<Texture2D>()->LoadImage({}));
}

TEST(Texture, RunLengthTga)
{
    std::vector<std::byte> file(18);
    const auto put = [&](std::initializer_list<int> bytes) {
        for (const int byte : bytes) file.push_back(static_cast<std::byte>(byte));
    };
    // Type 10 is run-length true colour, here 3 by 1 pixels of 24 bits; 0x20 says that the top row
    // comes first.
    file[2] = std::byte{10}, file[12] = std::byte{3}, file[14] = std::byte{1}, file[16] = std::byte{24},
    file[17] = std::byte{0x20};
    // 0x81 has the high bit set, so it is a run, of 1 + 1 = 2 pixels; 0x00 announces one plain
    // pixel. TGA stores blue first, so the result is 3 2 1, 3 2 1, 6 5 4, which puts a 3 at index
    // 3 and a 4 at index 8.
    put({0x81, 1, 2, 3, 0x00, 4, 5, 6});
    const DecodedImage image = ImageCodec::Decode(file);
    ASSERT_EQ(image.pixels.size(), 9u);
    EXPECT_EQ(image.pixels[3], std::byte{3});
    EXPECT_EQ(image.pixels[8], std::byte{4});
}

TEST(Texture, AJpegOfEndlessScansIsRefused)
{
    std::vector<std::byte> file = ImageCodec::EncodeJpg({8, 8, 3, std::vector<std::byte>(192)}, 90);
    // Inserts the bytes in their order, ahead of the last "before" bytes of the file; 0 appends.
    // The end is taken anew for each byte, since the insert before it may have moved the storage.
    const auto add = [&](size_t before, std::initializer_list<int> bytes) {
        for (const int byte : bytes) file.insert(file.end() - static_cast<ptrdiff_t>(before), static_cast<std::byte>(byte));
    };
    // Scan marks after the end of the picture don't count, so a thousand of them must not get a
    // good file refused.
    for (int i = 0; i < 1000; ++i) add(0, {0xFF, 0xDA});  // of whatever follows the picture
    EXPECT_EQ(ImageCodec::Decode(file).width, 8);
    // Takes off the 1000 marks of two bytes each, so that the file ends with its end mark again.
    file.resize(file.size() - 2000);
    add(2, {0xFF, 2, 0xFF, 0xFF});  // no mark of a JPEG: decoders may look for the next one at once
    // Whole scan headers this time, placed before the two bytes of the end mark. With the scan the
    // encoder wrote itself there are now more than MaxScans.
    for (int i = 0; i < ImageCodec::MaxScans; ++i) add(2, {0xFF, 0xDA, 0, 8, 1, 1, 0, 0, 63, 0});
    EXPECT_TRUE(ImageCodec::HasTooManyScans(file));
}

/// Eight pixels a side, all of the same inks.
TEST(Texture, AJpegOfAPrintProgramShowsItsInksAsColors)
{
    using namespace std::literals;
    // The s suffix keeps the zero bytes within the literals; as plain C strings they would end at
    // the first one.
    const std::string file = "\xFF\xD8\xFF\xDB\0\x43\0"s + std::string(64, 8) +
                             "\xFF\xC0\0\x14\x08\0\x08\0\x08\x04\x01\x11\0\x02\x11\0\x03\x11\0\x04\x11\0"s
                             "\xFF\xC4\0\x15\0\0\x02\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\x07"s
                             "\xFF\xC4\0\x14\x10\x01\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0"s
                             "\xFF\xDA\0\x0E\x04\x01\0\x02\0\x03\0\x04\0\0\x3F\0\x7F\x82\xFC\x3F\xFF\xD9"s;
    const DecodedImage image = ImageCodec::Decode(std::as_bytes(std::span(file)));
    // Whatever the file holds per pixel, three colour bytes come out. The first and the last pixel
    // are compared.
    ASSERT_EQ(image.pixels.size(), 8u * 8 * 3);
    for (const size_t i : {size_t{0}, image.pixels.size() - 3}) {
        EXPECT_EQ(image.pixels[i], std::byte{128});
        EXPECT_EQ(image.pixels[i + 1], std::byte{64});
        EXPECT_EQ(image.pixels[i + 2], std::byte{32});
    }
}

TEST(Texture, EveryOpenFormatKeepsWhatItCan)
{
    const Color color{0.25f, 0.5f, 0.75f, 0.125f};
    // Walks the enum by number, so a format placed after RGBAFloat isn't tested here.
    for (int i = 0; i <= static_cast<int>(TextureFormat::RGBAFloat); ++i) {
        const auto format = static_cast<TextureFormat>(i);
        const Ref<Texture2D> texture = New<Texture2D>(2, 2, format, true);
        texture->SetPixel(1, 1, color);
        texture->Apply();
        const Color read = texture->GetPixel(1, 1);
        // Alpha8 keeps no red, so its alpha is compared instead. The tolerance leaves room for
        // rounding to 8 bits: 0.25 becomes 64 / 255, about 0.251.
        if (format == TextureFormat::Alpha8)
            EXPECT_NEAR(read.a, color.a, 0.003f);
        else
            EXPECT_NEAR(read.r, color.r, 0.003f) << FormatName(format);
        // Four pixels of the 2 by 2 level and one of the level below make five.
        EXPECT_EQ(texture->rawData().size(), 5 * PixelSize(format));
    }
    // Among them are the largest finite half, 65504, and a value next to the smallest one above
    // zero. The tolerance is a hundredth of the value, so 0 must come back exactly.
    for (const float value : {0.0f, -1.5f, 65504.0f, 6.0e-8f, 0.333251953125f})
        EXPECT_NEAR(HalfToFloat(FloatToHalf(value)), value, std::fabs(value) * 0.01f);
}

TEST(Texture, ReadingWhatTheDeviceKeepsIsAnError)
{
    const CapturedLog log;
    const Ref<Texture2D> texture = Chequered(TextureFormat::RGBA32);
    // Half of the width of 3 is 1.5: pixel 1 and half the way to pixel 2, green to blue. Counted
    // from pixel centres it would be plain green.
    EXPECT_EQ(texture->GetPixelBilinear(0.5f, 0), Color::Lerp(Color::Green, Color::Blue, 0.5f));
    // The second argument gives up reading. GetPixels then logs an error and returns nothing,
    // while Pixels still has the data.
    texture->Apply(false, true);
    EXPECT_TRUE(texture->GetPixels().empty());
    EXPECT_EQ(log.Count(LogType::Error, "can't be read"), 1);
    EXPECT_TRUE(texture->Pixels());

    const Ref<Texture2D> closed = New<Texture2D>(16, 8, TextureFormat::ETC2_RGB, false);
    // ETC2 packs 4 by 4 pixels into 8 bytes; 16 by 8 pixels are 8 blocks, so 64 bytes.
    EXPECT_EQ(closed->rawData().size(), 64u);
    closed->GetPixel(0, 0);
    EXPECT_EQ(log.Count(LogType::Error, "closed"), 1);
}

TEST(Texture, BlocksShowTheirPixelsToThoseWhoAsk)
{
    const CapturedLog log;
    const Ref<Texture2D> texture = New<Texture2D>(8, 4, TextureFormat::ASTC_4x4, false);
    std::vector<std::byte> blocks;
    // Two blocks of 16 bytes that differ only in green. Pixels with x from 0 to 3 lie in the first
    // and those from 4 to 7 in the second, so the reads at x = 3 and x = 4 fall on both sides of
    // the border.
    for (const int green : {0x00, 0xFF}) {  // of a single colour
        for (const int byte : {0xFC, 0xFD, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, green, green, 0, 0, 0x80, 0x80})
            blocks.push_back(static_cast<std::byte>(byte));
    }
    texture->LoadRawData(blocks);
    EXPECT_EQ(Color32(texture->GetPixel(3, 0)), Color32(255, 0, 0, 128));
    EXPECT_EQ(Color32(texture->GetPixel(4, 3)), Color32(255, 255, 0, 128));
    // Reading pixels leaves the stored data as blocks: still 2 times 16 bytes.
    EXPECT_EQ(texture->rawData().size(), 32u);

    // Copying into an open format unpacks the blocks and drops the alpha, without an error.
    // Writing into a block is what's refused.
    const Ref<Texture2D> copy = New<Texture2D>(8, 4, TextureFormat::RGB24, false);
    copy->CopyFrom(*texture);
    EXPECT_EQ(Color32(copy->GetPixel(7, 0)), Color32(255, 255, 0));
    EXPECT_EQ(log.Count(LogType::Error), 0);
    texture->SetPixel(0, 0, Color::Red);
    EXPECT_EQ(log.Count(LogType::Error, "can't be changed"), 1);
}

TEST(Texture, APanoramaTellsTheSizeOfItsCube)
{
    const std::vector<std::byte> file = New<Texture2D>(8, 4, TextureFormat::RGBAFloat, false)->EncodeToExr();
    const Ref<Cubemap> cube = New<Cubemap>();
    cube->SetBlob({nullptr, {reinterpret_cast<const char*>(file.data()), file.size()}});
    // A face is a quarter of the panorama's width: 8 / 4 = 2.
    EXPECT_EQ(cube->width(), 2);
    // Cut off after 40 bytes, the file gives a width of 0 and no exception.
    cube->SetBlob({nullptr, {reinterpret_cast<const char*>(file.data()), 40}});
    EXPECT_EQ(cube->width(), 0);
}

TEST(Texture, ABlockOfPixelsComesWithContent)
{
    const Ref<Texture3D> block = New<Texture3D>();
    // The length is given because the data starts with a zero byte. The blob is only bytes until
    // the fields below tell size and format, and Created comes after both.
    block->SetBlob({nullptr, std::string_view("\0\x33\x66\x99\xCC\xFF", 6)});
    JsonFields::Read(Json::Parse(R"({"rawWidth": 1, "rawHeight": 2, "rawDepth": 3, "rawFormat": 4})"), TypeOf<Texture3D>(),
                     block.Get());
    ObjectTable::Created(*block);
    // x runs fastest, then y, then z: 0 + 1 * 1 + 1 * 2 = 3, the byte 0x99, and 153 / 255 = 0.6.
    EXPECT_NEAR(block->GetPixel(0, 1, 1).r, 0.6f, 0.001f);
    EXPECT_THROW(block->SetPixels(std::vector<Color>(7)), std::invalid_argument);

    // Sizes whose product doesn't fit into 32 bits: 70000 * 70000 is already 4.9 billion, and 2000
    // cubed is 8 billion although each side looks harmless. Read accepts the fields, and Created
    // throws.
    for (const char* fields : {R"({"rawWidth": 70000, "rawHeight": 70000, "rawDepth": 2})",
                               R"({"rawWidth": 2000, "rawHeight": 2000, "rawDepth": 2000})"}) {
        const Ref<Texture3D> damaged = New<Texture3D>();
        damaged->SetBlob({nullptr, "?"});
        JsonFields::Read(Json::Parse(fields), TypeOf<Texture3D>(), damaged.Get());
        EXPECT_THROW(ObjectTable::Created(*damaged), std::invalid_argument) << fields;
    }
    // A number that is no format fails earlier, while the field is read.
    EXPECT_THROW(JsonFields::Read(Json::Parse(R"({"rawFormat": 99})"), TypeOf<Texture3D>(), block.Get()), JsonError);
}

TEST(PixelFormat, CopiesBetweenAllFormats)
{
    const Color color{0.2f, 0.4f, 0.6f, 0.8f};
    // Goes up from 0 to the first format without open pixels and pairs each format with each,
    // itself included.
    for (int from = 0; HasPixels(static_cast<TextureFormat>(from)); ++from) {
        for (int to = 0; HasPixels(static_cast<TextureFormat>(to)); ++to) {
            const auto source = static_cast<TextureFormat>(from), target = static_cast<TextureFormat>(to);
            // Two pixels, of which only the second gets the colour. It arrives in the right place
            // only if the copy steps by the pixel size of both formats.
            std::vector<std::byte> given(2 * PixelSize(source)), copied(2 * PixelSize(target)), expected(PixelSize(target));
            WritePixel(source, given.data() + PixelSize(source), color);
            CopyPixels(source, given.data(), target, copied.data(), 2);
            // The expected bytes start from what the source format kept, not from the colour
            // itself, so the losses of the source don't count against the copy.
            WritePixel(target, expected.data(), ReadPixel(source, given.data() + PixelSize(source)));
            EXPECT_TRUE(std::equal(expected.begin(), expected.end(), copied.begin() + static_cast<ptrdiff_t>(PixelSize(target))))
                << FormatName(source) << " to " << FormatName(target);
        }
    }
}
