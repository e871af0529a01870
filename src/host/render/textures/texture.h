#pragma once

#include "host/object/data_asset.h"
#include "host/render/device/device_copy.h"
#include "host/render/textures/pixel_image.h"

namespace host
{

struct DecodedImage;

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

/// Pixels from (left, bottom) up to but without (right, top).
struct PixelArea {
    int left = 0, bottom = 0, right = 0, top = 0;

    bool IsEmpty() const { return left >= right || bottom >= top; }
    void Merge(const PixelArea& other);
};

class Texture : public Named
{
public:
    FilterMode filterMode = FilterMode::Bilinear;
    TextureWrap wrapMode = TextureWrap::Repeat;
    int anisoLevel = 1;

    virtual int width() const = 0;
    virtual int height() const = 0;
    static Ref<Texture> WithNativeHandle(intptr_t handle);  // slow
    void* NativeHandle() const { return external ? external : reinterpret_cast<void*>(static_cast<intptr_t>(Id())); }

    /// What a device draws with; nullptr when the pixels are unknown.
    virtual const PixelImage* Pixels() const { return nullptr; }
    /// What has been written since the last call. A device renews no more than that of its copy.
    PixelArea TakeWritten() const { return std::exchange(written, {}); }
    virtual bool IsWritten() const { return !written.IsEmpty(); }
    mutable DeviceSlot onDevice;

    static size_t totalMemory() { return TextureMemory::ofAll; }
    static size_t StreamedMemory(int layer) { return layer ? 0 : totalMemory(); }  // all are in the first layer

    static void Describe(TypeBuilder<Texture>& t);

protected:
    void OnEnding() override { memory.Set(0); }
    void NoteWritten() const { written = {0, 0, width(), height()}; }  // all of it
    void NoteWritten(const PixelArea& area) const { written.Merge(area); }

    void* external = nullptr;  // a texture of the platform
    TextureMemory memory;

private:
    mutable PixelArea written;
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
    /// Replaces a part; `data` has its rows, the bottom one first, in the texture's own format.
    void LoadRawData(int x, int y, int width, int height, std::span<const std::byte> data);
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
    void DropUnpacked() const { unpacked = {}; }  // they are unpacked anew for whoever asks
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
    mutable PixelImage unpacked;  // the pixels of blocks, while somebody reads them
    int levels = 1;
    bool linear = false, readable = true;
    mutable Blob file;  // not yet decoded: a picture, or the blocks of `image`
    int rawWidth = 0, rawHeight = 0;
    TextureFormat rawFormat = TextureFormat::RGBA32;
    bool rawMips = false;
};

}
