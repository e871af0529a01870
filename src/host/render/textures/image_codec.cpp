/*
 * Turns PNG, JPEG, TGA, EXR and ASTC data into pixels and writes the first four back. ReadHeader
 * and Decode share Read, which picks a reader by the first bytes; its flag tells whether the
 * pixels are wanted or only the size. EXR pixels are floats and take their own way through
 * DecodeExr. Apart from ASTC, pictures in memory have the bottom row first, so formats that start
 * at the top are turned over on both ways. The file readers check the size against the limits
 * before they unpack pixels, and a failure gives an empty result.
 */
#include "host/render/textures/image_codec.h"

#define ASTCENC_DYNAMIC_LIBRARY  // as it is packaged
#include <astcenc.h>
#include <png.h>
#include <tinyexr.h>

#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

#include <jpeglib.h>

namespace host
{

namespace
{

using Bytes = std::span<const std::byte>;

// The sides are tested before the product, which is thus formed only for sides within MaxSide.
// Sides of 0 fail, so ReadPng and DecodeExr can take width 0 as the sign of a refused picture.
bool Fits(int width, int height)
{
    return width > 0 && height > 0 && width <= ImageCodec::MaxSide && height <= ImageCodec::MaxSide &&
           width * height <= ImageCodec::MaxPixels;
}

size_t SizeOf(const DecodedImage& image)
{
    return static_cast<size_t>(image.width) * static_cast<size_t>(image.height) * static_cast<size_t>(image.channels);
}

bool IsPng(Bytes file)
{
    return file.size() > 8 && std::memcmp(file.data(), "\x89PNG\r\n\x1a\n", 8) == 0;
}

/// What the library is to read. It would unpack all texts before the pixels, and a small file may hold gigabytes of them.
std::vector<std::byte> WithoutTexts(Bytes png, bool pixels)
{
    constexpr size_t Signature = 8, Head = 8, Checksum = 4;  // a part's head is its length and its name
    std::vector<std::byte> rest;
    const auto keep = [&](Bytes part) { rest.insert(rest.end(), part.begin(), part.end()); };
    const auto at = [&](size_t i) { return std::to_integer<size_t>(png[i]); };
    keep(png.first(Signature));
    for (png = png.subspan(Signature); png.size() > Head;) {
        const std::string_view name(reinterpret_cast<const char*>(&png[4]), 4);
        if (name == "IDAT") break;
        // The length is big-endian and counts the data only: bytes 0, 0, 0, 13 make a part of 8 +
        // 13 + 4 = 25.
        const size_t length = Head + (at(0) << 24 | at(1) << 16 | at(2) << 8 | at(3)) + Checksum;
        // A length beyond the end takes the rest, so the loop moves on in each round and ends.
        const Bytes part = png.first(std::min(length, png.size()));
        if (name != "zTXt" && name != "iTXt") keep(part);
        png = png.subspan(part.size());
    }
    // For the size alone the head of the first pixel part is enough, as the library stops reading
    // there.
    keep(png.first(pixels ? png.size() : std::min(Head, png.size())));
    return rest;
}

DecodedImage ReadPng(Bytes file, bool pixels)
{
    const std::vector<std::byte> readable = WithoutTexts(file, pixels);
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    DecodedImage image;
    if (!png_image_begin_read_from_memory(&png, readable.data(), readable.size())) return {};
    image = {static_cast<int>(png.width), static_cast<int>(png.height), 4, {}};
    // Refused before room is made for the pixels. Width 0 skips the decoding, while the library's
    // state is still freed below.
    if (!Fits(image.width, image.height)) image = {};
    if (pixels && image.width) {
        png.format = PNG_FORMAT_RGBA;
        image.pixels.resize(SizeOf(image));
        // The negative row step makes the library fill the buffer from its end, which puts the
        // bottom row first.
        if (!png_image_finish_read(&png, nullptr, image.pixels.data(), -4 * image.width, nullptr)) image = {};
    }
    png_image_free(&png);
    return image;
}

/// The library reports errors by a function that must not return.
struct JpegErrors : jpeg_error_mgr {
    std::jmp_buf back;

    JpegErrors()
    {
        jpeg_std_error(this);
        // `err` points at the base part of this object, so the cast leads to the jump target
        // stored beside it.
        error_exit = [](j_common_ptr info) { std::longjmp(static_cast<JpegErrors*>(info->err)->back, 1); };
        output_message = [](j_common_ptr) {};
    }
};

// The jump back passes over C frames only: what has a destructor lives in the caller.
bool ReadJpeg(Bytes file, bool pixels, DecodedImage& image)
{
    JpegErrors errors;
    jpeg_decompress_struct jpeg{};
    jpeg.err = &errors;
    // Errors in the library calls below come back here. Destroying also frees the row of inks,
    // which lies in the library's image pool.
    if (setjmp(errors.back)) {
        jpeg_destroy_decompress(&jpeg);
        return false;
    }
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(file.data()), file.size());
    jpeg_read_header(&jpeg, TRUE);
    image.width = static_cast<int>(jpeg.image_width), image.height = static_cast<int>(jpeg.image_height), image.channels = 3;
    if (pixels && Fits(image.width, image.height)) {
        // The library does not convert four inks to RGB, so such a picture is taken as CMYK and
        // mixed below.
        const bool isPrint = jpeg.num_components == 4;
        jpeg.out_color_space = isPrint ? JCS_CMYK : JCS_RGB;
        jpeg_start_decompress(&jpeg);
        image.pixels.resize(SizeOf(image));
        // Print programs store how much light each ink leaves, the black one last.
        JSAMPLE* inks = *jpeg.mem->alloc_sarray(reinterpret_cast<j_common_ptr>(&jpeg), JPOOL_IMAGE, 4 * jpeg.output_width, 1);
        while (jpeg.output_scanline < jpeg.output_height) {
            // The library delivers the top row first: of 100 rows, the first goes to row 99.
            const size_t row = jpeg.output_height - 1 - jpeg.output_scanline;
            auto* line = reinterpret_cast<JSAMPLE*>(image.pixels.data() + row * static_cast<size_t>(image.width) * 3);
            jpeg_read_scanlines(&jpeg, isPrint ? &inks : &line, 1);
            // Three values come from four: i = 4 is green of pixel 1, read from place 5 with its
            // black at 7. A value of 200 with black at 128 gives 200 * 128 / 255 = 100.
            for (size_t i = 0; isPrint && i < 3 * jpeg.output_width; ++i)
                line[i] = static_cast<JSAMPLE>(inks[i / 3 * 4 + i % 3] * inks[i / 3 * 4 + 3] / 255);
        }
        jpeg_finish_decompress(&jpeg);
    }
    jpeg_destroy_decompress(&jpeg);
    return Fits(image.width, image.height);
}

constexpr size_t TgaHeader = 18;

/// TGA has no signature: true for the header of a true-colour or grey picture of 8, 24 or 32 bits.
bool IsTga(Bytes file)
{
    if (file.size() < TgaHeader) return false;
    const auto at = [&](size_t i) { return std::to_integer<int>(file[i]); };
    const int kind = at(2), bits = at(16);
    // The bit of value 8 marks run-length packing, so kinds 2 and 10 are true colour, 3 and 11
    // grey. Byte 1 must be 0, which refuses pictures with a palette.
    return at(1) == 0 && ((((kind & ~8) == 2) && (bits == 24 || bits == 32)) || ((kind & ~8) == 3 && bits == 8));
}

DecodedImage ReadTga(Bytes file, bool pixels)
{
    const auto at = [&](size_t i) { return std::to_integer<size_t>(file[i]); };
    const bool packed = at(2) & 8, fromTop = at(17) & 0x20;
    const size_t size = at(16) / 8;
    // Sides are little-endian: bytes 88 and 2 give 600. Grey is widened to three equal channels.
    DecodedImage image{static_cast<int>(at(12) | at(13) << 8), static_cast<int>(at(14) | at(15) << 8), size == 4 ? 4 : 3, {}};
    if (!Fits(image.width, image.height)) return {};
    if (!pixels) return image;

    const size_t width = static_cast<size_t>(image.width), height = static_cast<size_t>(image.height),
                 channels = static_cast<size_t>(image.channels);
    size_t next = TgaHeader + at(0);
    image.pixels.resize(SizeOf(image));
    size_t run = 0;  // pixels left of a packet
    bool repeats = false;
    // Counts pixels in the file's order without regard to rows, so a packet may run across the end
    // of one.
    for (size_t i = 0; i < width * height; ++i) {
        if (packed && run == 0) {
            if (next >= file.size()) return {};
            // 0x83 means one pixel for the next 4 places, 0x03 means 4 pixels of their own.
            repeats = at(next) & 0x80, run = (at(next) & 0x7F) + 1;
            ++next;
        }
        if (next + size > file.size()) return {};
        const size_t row = fromTop ? height - 1 - i / width : i / width;
        std::byte* const to = image.pixels.data() + (row * width + i % width) * channels;
        if (size == 1)
            to[0] = to[1] = to[2] = file[next];
        else
            to[0] = file[next + 2], to[1] = file[next + 1], to[2] = file[next];
        if (size == 4) to[3] = file[next + 3];
        if (packed) --run;
        // A repeated pixel is passed only after its last use, others at once.
        if (!packed || !repeats || run == 0) next += size;
    }
    return image;
}

bool IsExr(Bytes file)
{
    return file.size() > 4 && std::memcmp(file.data(), "\x76\x2f\x31\x01", 4) == 0;
}

DecodedImage ReadExrHeader(Bytes file)
{
    const auto* data = reinterpret_cast<const unsigned char*>(file.data());
    EXRVersion version;
    if (ParseEXRVersionFromMemory(&version, data, file.size()) != TINYEXR_SUCCESS) return {};
    EXRHeader header;
    InitEXRHeader(&header);
    const char* error = nullptr;
    const bool isWhole = ParseEXRHeaderFromMemory(&header, &version, data, file.size(), &error) == TINYEXR_SUCCESS;
    const EXRBox2i area = header.data_window;
    FreeEXRHeader(&header);
    if (error) FreeEXRErrorMessage(error);
    // In 64 bits, since the ends are 32-bit numbers whose distance may not fit an int.
    const int64_t width = int64_t{area.max_x} - area.min_x + 1, height = int64_t{area.max_y} - area.min_y + 1;
    if (!isWhole || width > ImageCodec::MaxSide || height > ImageCodec::MaxSide) return {};
    const DecodedImage image{static_cast<int>(width), static_cast<int>(height), 4, {}};
    return Fits(image.width, image.height) ? image : DecodedImage{};
}

DecodedImage Read(Bytes file, bool pixels)
{
    if (IsPng(file)) return ReadPng(file, pixels);
    if (file.size() > 3 && file[0] == std::byte{0xFF} && file[1] == std::byte{0xD8}) {
        DecodedImage image;
        // Scans are counted before the library sees the file, even when only the size is wanted.
        return !ImageCodec::HasTooManyScans(file) && ReadJpeg(file, pixels, image) ? image : DecodedImage{};
    }
    // Comes last: without a signature, the test for TGA could also match other data.
    return IsTga(file) ? ReadTga(file, pixels) : DecodedImage{};
}

}

// In a progressive JPEG each scan may go over the whole picture again, so the time depends on
// their number and not just on the size. Counting stops one past MaxScans. The 0 in the pattern
// fits because a scan's head is short: 12 bytes with three components.
bool ImageCodec::HasTooManyScans(Bytes jpeg)
{
    // Wherever they stand: decoders differ in what they pass over, so what seems hidden may yet be read.
    constexpr std::string_view scan("\xFF\xDA\0", 3);  // its mark and the first byte of its length
    const std::string_view file(reinterpret_cast<const char*>(jpeg.data()), jpeg.size());
    int scans = 0;
    for (size_t at = file.find(scan); at != file.npos && scans <= MaxScans; at = file.find(scan, at + 1)) ++scans;
    return scans > MaxScans;
}

DecodedImage ImageCodec::ReadHeader(Bytes file)
{
    return IsExr(file) ? ReadExrHeader(file) : Read(file, false);
}

// An EXR gives an empty picture here, as Read does not know it; its pixels come from DecodeExr.
DecodedImage ImageCodec::Decode(Bytes file)
{
    return Read(file, true);
}

std::vector<float> ImageCodec::DecodeExr(Bytes file)
{
    // The library makes room for the whole picture by itself, so a size beyond the limits must be
    // refused beforehand.
    if (!IsExr(file) || !ReadExrHeader(file).width) return {};
    float* pixels = nullptr;
    const char* error = nullptr;
    int width = 0, height = 0;
    const bool isWhole = LoadEXRFromMemory(&pixels, &width, &height, reinterpret_cast<const unsigned char*>(file.data()),
                                           file.size(), &error) == TINYEXR_SUCCESS;
    if (error) FreeEXRErrorMessage(error);
    std::vector<float> rgba;
    const size_t row = static_cast<size_t>(width) * 4;
    // Copies from the last row up, so that the bottom row comes first. After a failure the loop
    // does not run and the result is empty.
    for (int y = height; isWhole && y-- > 0;) {
        const float* const first = pixels + static_cast<size_t>(y) * row;
        rgba.insert(rgba.end(), first, first + row);
    }
    std::free(pixels);
    return rgba;
}

// Unpacks to four bytes a pixel and leaves the rows in the order of the blocks. The caller must
// know the sides and the block size, as bare blocks do not tell them.
std::vector<std::byte> ImageCodec::DecodeAstc(Bytes blocks, int width, int height, int blockSide)
{
    const unsigned int side = static_cast<unsigned int>(blockSide);
    astcenc_config config;
    astcenc_config_init(ASTCENC_PRF_LDR, side, side, 1, ASTCENC_PRE_FASTEST, ASTCENC_FLG_DECOMPRESS_ONLY, &config);
    astcenc_context* context = nullptr;
    if (astcenc_context_alloc(&config, 1, &context) != ASTCENC_SUCCESS) return {};
    std::vector<std::byte> pixels(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
    void* slice = pixels.data();
    astcenc_image image{static_cast<unsigned int>(width), static_cast<unsigned int>(height), 1, ASTCENC_TYPE_U8, &slice};
    const astcenc_swizzle asTheyAre{ASTCENC_SWZ_R, ASTCENC_SWZ_G, ASTCENC_SWZ_B, ASTCENC_SWZ_A};
    const auto* data = reinterpret_cast<const uint8_t*>(blocks.data());
    // Clears instead of returning, so that the context is freed either way.
    if (astcenc_decompress_image(context, data, blocks.size(), &image, &asTheyAre, 0) != ASTCENC_SUCCESS) pixels.clear();
    astcenc_context_free(context);
    return pixels;
}

std::vector<std::byte> ImageCodec::EncodePng(const DecodedImage& image)
{
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = static_cast<png_uint_32>(image.width), png.height = static_cast<png_uint_32>(image.height);
    png.format = image.channels == 4 ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
    // An upper bound. The library then writes the true length into `size`, to which the buffer is
    // cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::vector<std::byte> file(size);
    if (!png_image_write_to_memory(&png, file.data(), &size, 0, image.pixels.data(), -image.channels * image.width, nullptr))
        return {};
    file.resize(size);
    return file;
}

std::vector<std::byte> ImageCodec::EncodeJpg(const DecodedImage& image, int quality)
{
    std::vector<JSAMPLE> line(static_cast<size_t>(image.width) * 3);
    unsigned char* data = nullptr;
    unsigned long size = 0;
    JpegErrors errors;
    jpeg_compress_struct jpeg{};
    jpeg.err = &errors;
    if (setjmp(errors.back)) {
        jpeg_destroy_compress(&jpeg);
        std::free(data);
        return {};
    }
    jpeg_create_compress(&jpeg);
    jpeg_mem_dest(&jpeg, &data, &size);
    jpeg.image_width = static_cast<JDIMENSION>(image.width), jpeg.image_height = static_cast<JDIMENSION>(image.height);
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    // Quality 0 becomes 1, and 150 becomes 100.
    jpeg_set_quality(&jpeg, quality < 1 ? 1 : quality > 100 ? 100 : quality, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    const size_t channels = static_cast<size_t>(image.channels);
    while (jpeg.next_scanline < jpeg.image_height) {
        const size_t row = jpeg.image_height - 1 - jpeg.next_scanline;
        const std::byte* from = image.pixels.data() + row * static_cast<size_t>(image.width) * channels;
        for (size_t x = 0; x < static_cast<size_t>(image.width); ++x) {
            // Drops alpha: with four channels, pixel 2 is read from bytes 8 to 10 and written to 6
            // to 8.
            for (size_t i = 0; i < 3; ++i) line[x * 3 + i] = std::to_integer<JSAMPLE>(from[x * channels + i]);
        }
        JSAMPLE* rows = line.data();
        jpeg_write_scanlines(&jpeg, &rows, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    const auto* bytes = reinterpret_cast<const std::byte*>(data);
    std::vector<std::byte> file(bytes, bytes + size);
    // The library made this buffer, and destroying the compressor does not free it.
    std::free(data);
    return file;
}

std::vector<std::byte> ImageCodec::EncodeTga(const DecodedImage& image)
{
    const size_t channels = static_cast<size_t>(image.channels);
    std::vector<std::byte> file(TgaHeader);
    const auto put = [&](size_t at, int value) { file[at] = static_cast<std::byte>(value); };
    put(2, 2);
    put(12, image.width & 255), put(13, image.width >> 8), put(14, image.height & 255), put(15, image.height >> 8);
    // The 8 is the number of alpha bits. Bit 0x20 stays off, by which ReadTga knows the order of
    // the rows.
    put(16, image.channels * 8), put(17, image.channels == 4 ? 8 : 0);  // the bottom row comes first
    file.reserve(TgaHeader + image.pixels.size());
    for (size_t i = 0; i < image.pixels.size(); i += channels) {
        file.push_back(image.pixels[i + 2]), file.push_back(image.pixels[i + 1]), file.push_back(image.pixels[i]);
        if (channels == 4) file.push_back(image.pixels[i + 3]);
    }
    return file;
}

std::vector<std::byte> ImageCodec::EncodeExr(int width, int height, std::span<const float> rgba)
{
    const size_t count = static_cast<size_t>(width) * static_cast<size_t>(height);
    std::vector<float> planes(count * 4);  // alpha, blue, green, red: the channels stand in order of name
    for (size_t i = 0; i < count; ++i) {
        // Turns the rows over and takes the channels apart. In a picture of 2 by 2, the first red
        // value comes from rgba[8], the start of the upper row, and goes to planes[12].
        const size_t x = i % static_cast<size_t>(width), row = static_cast<size_t>(height) - 1 - i / static_cast<size_t>(width);
        for (size_t part = 0; part < 4; ++part)
            planes[(3 - part) * count + i] = rgba[(row * static_cast<size_t>(width) + x) * 4 + part];
    }
    float* channels[] = {&planes[0], &planes[count], &planes[2 * count], &planes[3 * count]};
    EXRChannelInfo infos[4]{};
    int from[4], to[4];
    for (int i = 0; i < 4; ++i) {
        infos[i].name[0] = "ABGR"[i];
        from[i] = TINYEXR_PIXELTYPE_FLOAT, to[i] = TINYEXR_PIXELTYPE_HALF;
    }

    // Will point at arrays on the stack, so it must not go to FreeEXRHeader, which would free
    // them.
    EXRHeader header;
    InitEXRHeader(&header);
    header.num_channels = 4;
    header.channels = infos;
    header.pixel_types = from;
    header.requested_pixel_types = to;
    header.compression_type = TINYEXR_COMPRESSIONTYPE_ZIP;
    EXRImage image;
    InitEXRImage(&image);
    image.num_channels = 4;
    image.images = reinterpret_cast<unsigned char**>(channels);
    image.width = width, image.height = height;

    unsigned char* data = nullptr;
    const char* error = nullptr;
    const size_t size = SaveEXRImageToMemory(&image, &header, &data, &error);
    if (error) FreeEXRErrorMessage(error);
    const auto* bytes = reinterpret_cast<const std::byte*>(data);
    // After a failure the size is 0, which gives an empty file.
    std::vector<std::byte> file(bytes, bytes + size);
    std::free(data);
    return file;
}

}
