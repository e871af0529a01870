/*
 * Holds pictures in memory and gives access to them as colours, areas, raw bytes and encoded
 * files. The bytes come from Resize, LoadImage, LoadRawData or a saved blob; decoding of a blob
 * starts in OnCreated, and FinishLoading takes the result when the pixels are first needed.
 * Reading goes through PixelsToRead and changing through IsWritable, which both see to that, and
 * NoteWritten then marks the changed area. Block formats have no single pixels, so Pixels returns
 * an unpacked copy for those it can decode.
 */
#include "host/render/textures/texture.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/living_objects.h"
#include "host/render/device/render_device.h"
#include "host/render/textures/decoded_ahead.h"

#include <algorithm>

namespace host
{

namespace
{

// Counts the levels until the longer side is 1, rounding down: 8 by 4 has 4 levels (8, 4, 2, 1),
// and 5 by 5 has 3 (5, 2, 1).
int LevelCount(int width, int height)
{
    int levels = 1;
    for (int side = std::max(width, height); side > 1; side /= 2) ++levels;
    return levels;
}

// The levels lie one after another, the largest first, and no side falls below 1. For 8 by 2 with
// 4 levels these are 8x2, 4x1, 2x1 and 1x1, together 23 pixels.
size_t SizeOfLevels(TextureFormat format, int width, int height, int levels)
{
    size_t size = 0;
    for (int i = 0; i < levels; ++i) size += ImageSize(format, std::max(width >> i, 1), std::max(height >> i, 1));
    return size;
}

// Tells by the order of the enum which block formats Unpacked can decode. A new format must stand
// on the right side of ETC2_RGB.
bool HasOpenBlocks(TextureFormat format)
{
    return !HasPixels(format) && format < TextureFormat::ETC2_RGB;
}

DecodedImage Unpacked(std::span<const std::byte> blocks, TextureFormat format, int width, int height)
{
    blocks = blocks.first(ImageSize(format, width, height));  // smaller levels follow
    return {width, height, 4, ImageCodec::DecodeAstc(blocks, width, height, BlockSide(format))};
}

void CheckArea(const PixelImage& image, int x, int y, int width, int height)
{
    // Subtracting avoids the overflow that x + width could have. In an image 10 wide, an area 4
    // wide may start at 6 at most. An empty area passes, even at the far edge.
    if (x < 0 || y < 0 || width < 0 || height < 0 || x > image.width - width || y > image.height - height)
        throw std::out_of_range("beyond the texture");
}

}

// Grows this area to the smallest one that holds both; an empty area has no place and doesn't
// count. {2, 2, 4, 4} and {6, 1, 7, 3} give {2, 1, 7, 4}.
void PixelArea::Merge(const PixelArea& other)
{
    if (IsEmpty()) {
        *this = other;
    } else if (!other.IsEmpty()) {
        left = std::min(left, other.left), bottom = std::min(bottom, other.bottom);
        right = std::max(right, other.right), top = std::max(top, other.top);
    }
}

// Call it after both image and levels are set, since the size is worked out from them.
void Texture2D::Measure()
{
    NoteWritten();
    memory.Set(SizeOfLevels(image.format, image.width, image.height, levels));
}

Texture2D::Texture2D(int width, int height, TextureFormat format, bool mips, bool linear) : linear(linear)
{
    Resize(width, height, format, mips);
}

Texture2D::Texture2D(const Texture2D& other) : Texture(other)
{
    CopyContent(other);
}

void Texture2D::Resize(int width, int height, TextureFormat format, bool mips)
{
    // Checked before anything is dropped, so a size that is refused leaves the old contents.
    CheckSides(width, height);
    // A picture still waiting here would replace the new pixels at the next FinishLoading.
    file = {};
    unpacked = {};
    levels = mips ? LevelCount(width, height) : 1;
    image = {format, width, height, std::vector<std::byte>(SizeOfLevels(format, width, height, levels))};
    Measure();
}

// Gives null, with an error in the log, when the pixels were dropped or the format can't be
// unpacked. Callers then return an empty result and don't throw.
const PixelImage* Texture2D::PixelsToRead() const
{
    const PixelImage* pixels = readable ? Pixels() : nullptr;
    if (!pixels) {
        Log::Write(LogType::Error, "Texture '" + name + "' can't be read: " +
                                       (readable ? "its format is closed" : "its pixels are kept on the device only"));
    }
    // Pixels without bytes also count as none, so callers never index an empty vector.
    return pixels && !pixels->bytes.empty() ? pixels : nullptr;
}

bool Texture2D::IsWritable() const
{
    if (!readable || !HasPixels(image.format)) {
        Log::Write(LogType::Error, "Texture '" + name + "' can't be changed: " +
                                       (readable ? "its format has no single pixels" : "it is kept on the device only"));
        return false;
    }
    // Loading has to end before the change, or the decoded picture would later overwrite it.
    FinishLoading();
    return !image.bytes.empty();
}

Color Texture2D::GetPixel(int x, int y) const
{
    const PixelImage* pixels = PixelsToRead();
    // Coordinates outside the texture are brought inside by WrapPixel according to wrapMode, so
    // there is no range check.
    return pixels ? pixels->Get(WrapPixel(x, pixels->width, wrapMode), WrapPixel(y, pixels->height, wrapMode)) : Color();
}

Color Texture2D::GetPixelBilinear(float u, float v) const
{
    const PixelImage* pixels = PixelsToRead();
    return pixels ? pixels->Sample(u, v, FilterMode::Bilinear, wrapMode) : Color();
}

std::vector<Color> Texture2D::GetPixels() const
{
    return GetPixels(0, 0, image.width, image.height);
}

// Returns the colours row by row, starting with row y. An unreadable texture gives an empty list,
// but an area beyond the edges throws.
std::vector<Color> Texture2D::GetPixels(int x, int y, int width, int height) const
{
    std::vector<Color> colors;
    const PixelImage* pixels = PixelsToRead();
    if (!pixels) return colors;
    CheckArea(image, x, y, width, height);
    colors.reserve(static_cast<size_t>(width) * static_cast<size_t>(height));
    for (int row = y; row < y + height; ++row) {
        for (int column = x; column < x + width; ++column) colors.push_back(pixels->Get(column, row));
    }
    return colors;
}

std::vector<Color32> Texture2D::GetPixels32() const
{
    std::vector<Color32> colors;
    const PixelImage* pixels = PixelsToRead();
    if (!pixels) return colors;
    // Counts the first level only, though the bytes may go on with smaller ones. The cast below
    // relies on Color32 being laid out like an RGBA32 pixel.
    colors.resize(static_cast<size_t>(image.width) * static_cast<size_t>(image.height));
    CopyPixels(pixels->format, pixels->bytes.data(), TextureFormat::RGBA32, reinterpret_cast<std::byte*>(colors.data()),
               colors.size());
    return colors;
}

void Texture2D::SetPixel(int x, int y, const Color& color)
{
    if (!IsWritable()) return;
    x = WrapPixel(x, image.width, wrapMode), y = WrapPixel(y, image.height, wrapMode);
    image.Set(x, y, color);
    // Right and top lie one past the last pixel: a change at 3, 5 is noted as {3, 5, 4, 6}.
    NoteWritten({x, y, x + 1, y + 1});
}

void Texture2D::SetPixels(std::span<const Color> colors)
{
    SetPixels(0, 0, image.width, image.height, colors);
}

// All checks come before the first write, so a throw leaves the pixels as they were. Colours
// beyond width times height are ignored.
void Texture2D::SetPixels(int x, int y, int width, int height, std::span<const Color> colors)
{
    if (!IsWritable()) return;
    CheckArea(image, x, y, width, height);
    if (colors.size() < static_cast<size_t>(width) * static_cast<size_t>(height)) throw std::invalid_argument("too few colours");
    size_t next = 0;
    for (int row = y; row < y + height; ++row) {
        for (int column = x; column < x + width; ++column) image.Set(column, row, colors[next++]);
    }
    NoteWritten({x, y, x + width, y + height});
}

void Texture2D::SetPixels32(std::span<const Color32> colors)
{
    if (!IsWritable()) return;
    if (colors.size() < static_cast<size_t>(image.width) * static_cast<size_t>(image.height))
        throw std::invalid_argument("too few colours");
    // Writes the first level; the smaller ones stay as they are until Apply builds them again.
    CopyPixels(TextureFormat::RGBA32, std::as_bytes(colors).data(), image.format, image.bytes.data(),
               static_cast<size_t>(image.width) * static_cast<size_t>(image.height));
    NoteWritten();
}

// The span points into the texture's own bytes, so don't keep it across a Resize or LoadImage.
std::span<const std::byte> Texture2D::rawData() const
{
    FinishLoading();
    return image.bytes;
}

void Texture2D::LoadRawData(std::span<const std::byte> data)
{
    FinishLoading();
    // FinishLoading leaves the waiting file of a block format alone. It and the unpacked copy
    // belong to the old bytes, and Pixels would go on showing them.
    file = {}, unpacked = {};
    image.Load(data);
    NoteWritten();
}

void Texture2D::LoadRawData(int x, int y, int width, int height, std::span<const std::byte> data)
{
    if (!IsWritable()) return;
    CheckArea(image, x, y, width, height);
    // The data has no gaps between its rows: with 4 bytes per pixel and a width of 3, row 2 starts
    // at byte 24. The rows of the texture may be longer, so each one is copied by itself.
    const size_t rowSize = PixelSize(image.format) * static_cast<size_t>(width);
    CheckSize(rowSize * static_cast<size_t>(height), data.size());
    for (int row = 0; row < height; ++row)
        std::copy_n(data.begin() + static_cast<ptrdiff_t>(rowSize * static_cast<size_t>(row)), rowSize, image.At(x, y + row));
    NoteWritten({x, y, x + width, y + height});
}

// Building the smaller levels needs a format with single pixels and more than one level; otherwise
// updateMips has no effect. Dropping the copy closes it to reading and writing, while the bytes
// stay in image.
void Texture2D::Apply(bool updateMips, bool dropCpuCopy)
{
    FinishLoading();
    if (updateMips && levels > 1 && HasPixels(image.format)) BuildMips();
    if (dropCpuCopy) readable = false;  // a device goes on drawing with them
}

void Texture2D::ReadPixels(const Rect& source, int x, int y, bool updateMips)
{
    if (!IsWritable()) return;
    const int width = Mathx::ToInt(source.width), height = Mathx::ToInt(source.height);
    CheckArea(image, x, y, width, height);
    if (!width || !height) return;
    const Ref<RenderTexture> target = RenderTexture::active();
    // Read into an image of its own first, so a failed read leaves the texture unchanged.
    PixelImage read(image.format, width, height);
    if (!RenderDevice::current().Read(target ? *target : RenderTexture::display(), source, read)) {
        Log::Write(LogType::Error, "The pixels of '" + (target ? target->name : "Display") + "' are unknown");
        return;
    }
    for (int row = 0; row < height; ++row)
        std::copy_n(read.At(0, row), PixelSize(image.format) * static_cast<size_t>(width), image.At(x, y + row));
    NoteWritten({x, y, x + width, y + height});
    if (updateMips) Apply();
}

void Texture2D::CopyFrom(const Texture& texture)
{
    FinishLoading();
    PixelImage read(image.format, image.width, image.height);
    if (image.bytes.empty()) return;  // a texture of the platform
    if (!HasPixels(image.format) || !RenderDevice::current().Read(texture, {0, 0, 0, 0}, read)) return;
    // Only the first level is replaced, at the start of the bytes.
    std::copy(read.bytes.begin(), read.bytes.end(), image.bytes.begin());
    NoteWritten();
}

// Makes each level from the one before it, every pixel being the mean of a 2 by 2 square. The
// sides are halved as in SizeOfLevels, so the levels fill exactly the room reserved for them.
void Texture2D::BuildMips()
{
    PixelImage from = image;
    // Cuts the smaller levels off the copy, so that its size is also the place of level 1: for 4
    // by 4 pixels of 4 bytes, level 1 starts at byte 64 and level 2 at byte 80.
    from.bytes.resize(ImageSize(image.format, image.width, image.height));
    size_t written = from.bytes.size();
    for (int i = 1; i < levels; ++i) {
        PixelImage to(image.format, std::max(from.width / 2, 1), std::max(from.height / 2, 1));
        to.bytes.resize(ImageSize(to.format, to.width, to.height));
        for (int y = 0; y < to.height; ++y) {
            for (int x = 0; x < to.width; ++x) {
                // The limit matters once a side has shrunk to 1: for 4 by 1, up stays 0 and the
                // single row counts twice. With an odd side such as 5, the last column isn't used.
                const int right = std::min(2 * x + 1, from.width - 1), up = std::min(2 * y + 1, from.height - 1);
                to.Set(x, y,
                       (from.Get(2 * x, 2 * y) + from.Get(right, 2 * y) + from.Get(2 * x, up) + from.Get(right, up)) * 0.25f);
            }
        }
        std::copy(to.bytes.begin(), to.bytes.end(), image.bytes.begin() + static_cast<ptrdiff_t>(written));
        written += to.bytes.size();
        from = std::move(to);
    }
}

bool Texture2D::LoadImage(std::span<const std::byte> bytes, bool dropCpuCopy)
{
    // Decoded before anything is changed, so bytes that are no picture return false and leave the
    // texture as it was.
    DecodedImage picture = ImageCodec::Decode(bytes);
    if (picture.pixels.empty()) return false;
    // Whether there are smaller levels carries over from before; their number follows from the new
    // size.
    const bool mips = levels > 1;
    file = {};
    Take(std::move(picture));
    levels = mips ? LevelCount(image.width, image.height) : 1;
    image.bytes.resize(SizeOfLevels(image.format, image.width, image.height, levels));
    Measure();
    // Loading opens a texture whose copy was dropped earlier. Apply comes last, as it may close it
    // again.
    readable = true;
    Apply(mips, dropCpuCopy);
    return true;
}

// Reads only the header, so sides and format are known before the picture is decoded. With an
// unreadable header they stay as they were, though the blob is kept.
void Texture2D::SetBlob(Blob picture)
{
    file = std::move(picture);
    const DecodedImage header = ImageCodec::ReadHeader(file.AsBytes());
    if (!header.width) return;
    image = {header.channels == 4 ? TextureFormat::ARGB32 : TextureFormat::RGB24, header.width, header.height};
    levels = 1;
    Measure();
}

// Prepares a loaded blob. Without rawWidth it is an encoded picture, which is decoded ahead; with
// it, the blob holds the plain bytes of all levels.
void Texture2D::OnCreated()
{
    if (file.bytes.empty()) return;
    if (!rawWidth) return void(file = DecodedAhead::Begin(file));
    // Moved out first, since Resize clears file.
    const Blob data = std::exchange(file, {});
    CheckFormat(rawFormat);
    CheckSides(rawWidth, rawHeight);
    const int levelCount = rawMips ? LevelCount(rawWidth, rawHeight) : 1;
    CheckSize(SizeOfLevels(rawFormat, rawWidth, rawHeight, levelCount), data.bytes.size());
    Resize(rawWidth, rawHeight, rawFormat, rawMips);
    LoadRawData(data.AsBytes());
    if (HasOpenBlocks(rawFormat)) {
        // Set only after LoadRawData, which would clear it. The image keeps the packed blocks, and
        // Pixels picks up the unpacked result later.
        file = DecodedAhead::Begin(data, [format = rawFormat, width = rawWidth, height = rawHeight](auto blocks) {
            return Unpacked(blocks, format, width, height);
        });
    }
}

// The source must be a Texture2D, as the cast isn't checked. Its loading is finished first, so the
// copy gets real pixels; a copy of a block format unpacks its blocks by itself when asked.
void Texture2D::CopyContent(const Object& source)
{
    const Texture2D& other = static_cast<const Texture2D&>(source);
    other.FinishLoading();
    image = other.image, file = {}, unpacked = {};
    levels = other.levels, linear = other.linear, readable = other.readable;
    Measure();
}

void Texture2D::FinishLoading() const
{
    // For block formats the decoded result is an extra copy and no replacement for image, so it is
    // left to Pixels.
    if (file.bytes.empty() || HasOpenBlocks(image.format)) return;
    DecodedImage picture = DecodedAhead::Take(file);
    if (picture.pixels.empty()) {
        Log::Write(LogType::Error, "The picture of texture '" + name + "' is damaged");
        // A damaged picture still gets bytes for the sides from its header, so later access stays
        // in range.
        image.bytes.resize(ImageSize(image.format, image.width, image.height));
    } else {
        Take(std::move(picture));
    }
    // Cleared in both cases, so the decoding and its error message come once.
    file = {};
    NoteWritten();
}

// Takes over the decoded bytes. Four channels become ARGB32 and anything else counts as RGB24, so
// a picture must have 3 or 4 channels.
void Texture2D::Take(DecodedImage&& picture) const
{
    unpacked = {};
    image = {picture.channels == 4 ? TextureFormat::ARGB32 : TextureFormat::RGB24, picture.width, picture.height,
             std::move(picture.pixels)};
    if (image.format == TextureFormat::ARGB32) {
        // Moves alpha from the end of each pixel to its front: 10, 20, 30, 255 becomes 255, 10,
        // 20, 30.
        for (size_t i = 0; i < image.bytes.size(); i += 4) std::rotate(&image.bytes[i], &image.bytes[i + 3], &image.bytes[i] + 4);
    }
}

// Null means that no pixels can be had here: the texture belongs to the platform, its format is
// closed or its blocks are missing.
const PixelImage* Texture2D::Pixels() const
{
    if (external) return nullptr;
    FinishLoading();
    if (HasPixels(image.format)) return &image;
    if (!HasOpenBlocks(image.format) || image.bytes.empty()) return nullptr;
    // Unpacked once and kept until the bytes are replaced. The result decoded ahead is preferred,
    // and exchange makes sure that it is taken only once.
    if (unpacked.bytes.empty()) {
        DecodedImage picture = file.bytes.empty() ? Unpacked(image.bytes, image.format, image.width, image.height)
                                                  : DecodedAhead::Take(std::exchange(file, {}));
        unpacked = {TextureFormat::RGBA32, image.width, image.height, std::move(picture.pixels)};
    }
    return &unpacked;
}

namespace
{

bool HasAlpha(const Texture2D& texture)
{
    const PixelImage* pixels = texture.Pixels();
    // Blocks that can be unpacked are judged by their unpacked format, RGBA32, and so count as
    // having alpha.
    const TextureFormat format = pixels ? pixels->format : texture.format();
    return format == TextureFormat::Alpha8 || format == TextureFormat::RGBA32 || format == TextureFormat::ARGB32 ||
           format == TextureFormat::RGBAHalf || format == TextureFormat::RGBAFloat;
}

// An unreadable texture gives a picture without pixels, which the encoders below turn into an
// empty result.
DecodedImage PictureOf(const Texture2D& texture, bool withAlpha)
{
    DecodedImage picture{texture.width(), texture.height(), withAlpha ? 4 : 3};
    const std::vector<Color32> colors = texture.GetPixels32();
    picture.pixels.reserve(colors.size() * static_cast<size_t>(picture.channels));
    for (const Color32 color : colors) {
        for (const uint8_t part : {color.r, color.g, color.b}) picture.pixels.push_back(static_cast<std::byte>(part));
        if (withAlpha) picture.pixels.push_back(static_cast<std::byte>(color.a));
    }
    return picture;
}

}

std::vector<std::byte> Texture2D::EncodeToPng() const
{
    const DecodedImage picture = PictureOf(*this, HasAlpha(*this));
    return picture.pixels.empty() ? std::vector<std::byte>() : ImageCodec::EncodePng(picture);
}

std::vector<std::byte> Texture2D::EncodeToJpg(int quality) const
{
    // JPEG has no alpha channel, so alpha is left out.
    const DecodedImage picture = PictureOf(*this, false);
    return picture.pixels.empty() ? std::vector<std::byte>() : ImageCodec::EncodeJpg(picture, quality);
}

std::vector<std::byte> Texture2D::EncodeToTga() const
{
    const DecodedImage picture = PictureOf(*this, HasAlpha(*this));
    return picture.pixels.empty() ? std::vector<std::byte>() : ImageCodec::EncodeTga(picture);
}

std::vector<std::byte> Texture2D::EncodeToExr() const
{
    const std::vector<Color> colors = GetPixels();
    if (colors.empty()) return {};
    // Passes the colours as one run of floats, which relies on a Color being four floats in a row.
    return ImageCodec::EncodeExr(width(), height(), {&colors[0].r, colors.size() * 4});
}

Ref<Texture2D> Texture2D::FromNative(int width, int height, TextureFormat format, void* texture)
{
    const Ref<Texture2D> made = New<Texture2D>();
    made->image = {format, width, height};
    made->Measure();
    // Closed to reading and writing, since the pixels exist only in the platform's texture; image
    // just carries format and sides.
    made->readable = false;
    made->external = texture;
    return made;
}

namespace
{

// Makes the texture at the first call and again if the reference has become empty. All callers
// share it, so changing its pixels changes them for everyone.
Ref<Texture2D> Plain(Ref<Texture2D>& kept, const char* name, const Color& color)
{
    if (!kept) {
        kept = New<Texture2D>(1, 1, TextureFormat::ARGB32, false, false);
        kept->name = name;
        kept->SetPixel(0, 0, color);
    }
    return kept;
}

}

Ref<Texture2D> Texture2D::white()
{
    static Ref<Texture2D> texture;
    return Plain(texture, "White", Color::White);
}

Ref<Texture2D> Texture2D::black()
{
    static Ref<Texture2D> texture;
    return Plain(texture, "Black", Color::Black);
}

Ref<Texture2D> Texture2D::gray()
{
    static Ref<Texture2D> texture;
    return Plain(texture, "Gray", Color::Gray);
}

Ref<Texture2D> Texture2D::transparent()
{
    static Ref<Texture2D> texture;
    return Plain(texture, "Transparent", Color::Clear);
}

// Walks through all living objects, so its cost grows with their number. Objects that aren't
// textures are skipped.
Ref<Texture> Texture::WithNativeHandle(intptr_t handle)
{
    for (const Ref<Object>& object : LivingObjects()) {
        const Ref<Texture> texture = object.As<Texture>();
        if (texture && reinterpret_cast<intptr_t>(texture->NativeHandle()) == handle) return texture;
    }
    return nullptr;
}

void Texture::Describe(TypeBuilder<Texture>& t)
{
    t.Name("Host.Texture").Base<Named>();
    t.Property("width", &Texture::width, nullptr);
    t.Property("height", &Texture::height, nullptr);
    t.Saved("filterMode", &Texture::filterMode);
    t.Saved("wrapMode", &Texture::wrapMode);
    t.Saved("anisoLevel", &Texture::anisoLevel);
}

void Texture2D::Describe(TypeBuilder<Texture2D>& t)
{
    t.Name("Host.Texture2D").Base<Texture>();
    // OnCreated needs these four values to tell plain bytes from an encoded picture and to work
    // out the sizes of the levels.
    t.Saved<Access::None>("rawWidth", &Texture2D::rawWidth);
    t.Saved<Access::None>("rawHeight", &Texture2D::rawHeight);
    t.Saved<Access::None>("rawFormat", &Texture2D::rawFormat);
    t.Saved<Access::None>("rawMips", &Texture2D::rawMips);
    t.Saved<Access::None>("linear", &Texture2D::linear);
    t.Constructor<int, int, TextureFormat, bool, bool>();
    t.Property("format", &Texture2D::format, nullptr);
    t.Property("isReadable", &Texture2D::isReadable, nullptr);
    t.Method("GetPixel", &Texture2D::GetPixel);
    t.Method("GetPixelBilinear", &Texture2D::GetPixelBilinear);
    t.Method("SetPixel", &Texture2D::SetPixel);
    t.Method("Apply", &Texture2D::Apply, {Value::Of(true), Value::Of(false)});
    t.Property("whiteTexture", &Texture2D::white, nullptr);
    t.Property("blackTexture", &Texture2D::black, nullptr);
}

static const Registered<Texture, Texture2D> registered;

}
