#pragma once

#include "host/object/data_asset.h"
#include "host/render/pixel_format.h"

#include <memory>
#include <span>
#include <vector>

namespace host
{

struct DecodedImage;

enum class FilterMode : int { Point, Bilinear, Trilinear };
enum class TextureWrap : int { Repeat, Clamp, Mirror };

/// Pixels in memory, the bottom row first. Smaller levels may follow the picture. One without bytes has a single colour.
struct PixelImage {
    TextureFormat format = TextureFormat::RGBA32;
    int width = 0, height = 0;
    std::vector<std::byte> bytes;
    Color plain;

    std::byte* At(int x, int y) { return bytes.data() + Offset(x, y); }
    const std::byte* At(int x, int y) const { return bytes.data() + Offset(x, y); }
    Color Get(int x, int y) const { return bytes.empty() ? plain : ReadPixel(format, At(x, y)); }
    void Set(int x, int y, const Color& color) { WritePixel(format, At(x, y), color); }  // once there are bytes
    Color Sample(float u, float v, FilterMode filter, TextureWrap wrap) const;           // 0 to 1 across the picture

    void Fill(const Color& color);  // leaves no bytes
    void Open();                    // makes bytes of the single colour

private:
    size_t Offset(int x, int y) const
    {
        return (static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)) * PixelSize(format);
    }
};

/// The bytes that a texture needs on a device, and their sum.
class TextureMemory
{
public:
    TextureMemory() = default;
    TextureMemory(const TextureMemory&) {}  // a copied texture tells its own
    TextureMemory& operator=(const TextureMemory&) { return *this; }
    ~TextureMemory() { Set(0); }

    void Set(size_t bytes) { ofAll += bytes - std::exchange(own, bytes); }
    inline static size_t ofAll = 0;

private:
    size_t own = 0;
};

class Texture : public Object
{
public:
    FilterMode filterMode = FilterMode::Bilinear;
    TextureWrap wrapMode = TextureWrap::Repeat;
    int anisoLevel = 1;
    float mipMapBias = 0;

    virtual int width() const = 0;
    virtual int height() const = 0;
    void* NativeHandle() const { return external ? external : reinterpret_cast<void*>(static_cast<intptr_t>(Id())); }

    /// What a device draws with; nullptr when the pixels are unknown.
    virtual const PixelImage* Pixels() const { return nullptr; }

    static size_t totalMemory() { return TextureMemory::ofAll; }
    static size_t StreamedMemory(int layer) { return layer ? 0 : totalMemory(); }  // all are in the first layer

    static void Describe(TypeBuilder<Texture>& t);

protected:
    void OnEnding() override { memory.Set(0); }

    void* external = nullptr;  // a texture of the platform
    TextureMemory memory;
};

/// A picture. Reading pixels that are kept on the device only logs an error, and so does writing single ones of blocks.
class Texture2D : public Texture, public BlobAsset, public CopiedAsset
{
public:
    Texture2D() = default;
    Texture2D(int width, int height, TextureFormat format = TextureFormat::RGBA32, bool mips = true, bool linear = false);
    Texture2D(const Texture2D& other);

    int width() const override { return image.width; }
    int height() const override { return image.height; }
    TextureFormat format() const { return image.format; }
    int mipmapCount() const { return levels; }
    bool isReadable() const { return readable; }
    bool isLinear() const { return linear; }

    Color GetPixel(int x, int y) const;  // beyond the edges as `wrapMode` says
    Color GetPixelBilinear(float u, float v) const;
    std::vector<Color> GetPixels() const, GetPixels(int x, int y, int width, int height) const;
    std::vector<Color32> GetPixels32() const;
    void SetPixel(int x, int y, const Color& color);
    void SetPixels(std::span<const Color> colors), SetPixels(int x, int y, int width, int height, std::span<const Color> colors);
    void SetPixels32(std::span<const Color32> colors);
    std::span<const std::byte> rawData() const;  // all levels
    void LoadRawData(std::span<const std::byte> data);
    void Apply(bool updateMips = true, bool dropCpuCopy = false);
    /// Takes a part of the active target, in pixels from its bottom left, to the place (x, y).
    void ReadPixels(const Rect& source, int x, int y, bool updateMips = false);
    void CopyFrom(const Texture& texture);  // as large as this one

    void Resize(int width, int height) { Resize(width, height, image.format, levels > 1); }
    void Resize(int width, int height, TextureFormat format, bool mips);

    /// A PNG becomes ARGB32, a picture without alpha RGB24. False for what is no picture; the texture then stays as it was.
    bool LoadImage(std::span<const std::byte> file, bool dropCpuCopy = false);
    /// The same for content: the size now, the pixels at their first use. What is no picture is taken as raw data, whose
    /// size and format the other fields tell.
    void SetBlob(Blob picture) override;
    void CopyContent(const Object& source) override;
    std::vector<std::byte> EncodeToPng() const, EncodeToJpg(int quality = 75) const, EncodeToTga() const, EncodeToExr() const;

    static Ref<Texture2D> FromNative(int width, int height, TextureFormat format, void* texture);
    void UpdateNative(void* texture) { external = texture; }

    /// Small plain textures that always exist.
    static Ref<Texture2D> white(), black(), gray(), transparent();

    const PixelImage* Pixels() const override;
    static void Describe(TypeBuilder<Texture2D>& t);

protected:
    void OnCreated() override;

private:
    const PixelImage* PixelsToRead() const;
    bool IsWritable() const;
    void Take(DecodedImage&& picture) const;
    void FinishLoading() const;
    void BuildMips();
    void Measure();

    mutable PixelImage image;
    mutable PixelImage unpacked;  // the pixels of blocks, once somebody has asked for them
    int levels = 1;
    bool linear = false, readable = true;
    mutable Blob file;  // not yet decoded
    int rawWidth = 0, rawHeight = 0;
    TextureFormat rawFormat = TextureFormat::RGBA32;
    bool rawMips = false;
};

/// Six square pictures around a point: right, left, up, down, forward, back.
class Cubemap : public Texture, public BlobAsset
{
public:
    Cubemap() = default;
    Cubemap(int size, TextureFormat format, bool mips = false);

    int width() const override { return size; }
    int height() const override { return size; }
    TextureFormat format() const { return format_; }
    PixelImage& Face(int face) { return faces[face]; }
    void SetBlob(Blob panorama) override;  // tells the size; the picture itself is the device's business

    static void Describe(TypeBuilder<Cubemap>& t);

private:
    int size = 0;
    TextureFormat format_ = TextureFormat::RGBA32;
    PixelImage faces[6];
};

/// A block of pixels, slice by slice.
class Texture3D : public Texture, public BlobAsset
{
public:
    Texture3D() = default;
    Texture3D(int width, int height, int depth, TextureFormat format, bool mips = false);

    int width() const override { return width_; }
    int height() const override { return height_; }
    int depth() const { return depth_; }
    TextureFormat format() const { return format_; }

    Color GetPixel(int x, int y, int z) const { return slices.Get(x, y + z * height_); }
    void SetPixels(std::span<const Color> colors);
    void LoadRawData(std::span<const std::byte> data);
    void SetBlob(Blob pixels) override { file = std::move(pixels); }  // raw data, whose size and format the other fields tell
    void Apply(bool updateMips = true) {}

    static void Describe(TypeBuilder<Texture3D>& t);

protected:
    void OnCreated() override;

private:
    void Allocate(size_t available = SIZE_MAX);  // throws when it needs more bytes

    int width_ = 0, height_ = 0, depth_ = 0;
    TextureFormat format_ = TextureFormat::RGBA32;
    PixelImage slices;  // one above the other
    Blob file;
};

}
