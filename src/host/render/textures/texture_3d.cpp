/*
 * Keeps a block of pixels as one tall image with the slices one above the other, so that (x, y, z)
 * lies in row y + z * height. The constructor reserves the bytes at once; a loaded texture has its
 * fields and raw data first and unpacks them in `OnCreated`. Both go through `Allocate`, and each
 * write notes the whole texture as changed.
 */
#include "host/render/textures/texture_3d.h"

#include "host/object/describe.h"

#include <algorithm>

namespace host
{

Texture3D::Texture3D(int width, int height, int depth, TextureFormat format)
    : width_(width), height_(height), depth_(depth), format_(format)
{
    Allocate();
}

void Texture3D::Allocate(size_t available)
{
    constexpr int MaxSide = 2048;
    if (std::min({width_, height_, depth_}) < 0 || std::max({width_, height_, depth_}) > MaxSide || !HasPixels(format_))
        throw std::invalid_argument("a texture can't have this size or format");
    // A block of 4 x 4 x 3 becomes an image of 4 x 12. With sides up to 2048 the product still
    // fits an int.
    const int rows = height_ * depth_;
    CheckSize(ImageSize(format_, width_, rows), available);
    slices = {format_, width_, rows, std::vector<std::byte>(ImageSize(format_, width_, rows))};
    memory.Set(slices.bytes.size());
}

void Texture3D::OnCreated()
{
    if (file.bytes.empty()) return;
    const Blob data = std::exchange(file, {});
    CheckFormat(format_);
    // The data's own size is the limit, so fields that ask for more are refused before memory is
    // taken.
    Allocate(data.bytes.size());
    LoadRawData(data.AsBytes());
}

void Texture3D::SetPixels(std::span<const Color> colors)
{
    if (colors.size() * PixelSize(slices.format) != slices.bytes.size())
        throw std::invalid_argument("a colour for each pixel is expected");
    for (int y = 0, next = 0; y < slices.height; ++y) {
        for (int x = 0; x < slices.width; ++x) slices.Set(x, y, colors[static_cast<size_t>(next++)]);
    }
    NoteWritten();
}

void Texture3D::LoadRawData(std::span<const std::byte> data)
{
    slices.Load(data);
    NoteWritten();
}

void Texture3D::Describe(TypeBuilder<Texture3D>& t)
{
    t.Name("Host.Texture3D").Base<Texture>();
    t.Saved<Access::None>("rawWidth", &Texture3D::width_);
    t.Saved<Access::None>("rawHeight", &Texture3D::height_);
    t.Saved<Access::None>("rawDepth", &Texture3D::depth_);
    t.Saved<Access::None>("rawFormat", &Texture3D::format_);
    t.Property("depth", &Texture3D::depth, nullptr);
}

static const Registered<Texture3D> registered;

}
