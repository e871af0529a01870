#pragma once

#include "host/render/textures/texture.h"

namespace host
{

/// A block of pixels, slice by slice.
class Texture3D : public Texture, public BlobAsset
{
public:
    Texture3D() = default;
    Texture3D(int width, int height, int depth, TextureFormat format);

    int width() const override { return width_; }
    int height() const override { return height_; }
    int depth() const { return depth_; }
    TextureFormat format() const { return format_; }

    Color GetPixel(int x, int y, int z) const { return slices.Get(x, y + z * height_); }
    void SetPixels(std::span<const Color> colors);
    void LoadRawData(std::span<const std::byte> data);
    void SetBlob(Blob pixels) override { file = std::move(pixels); }  // raw data, whose size and format the other fields tell
    void Apply() {}                                                   // a device looks at the pixels when it draws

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
