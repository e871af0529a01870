/*
 * Ties a pooled render texture to the lifetime of its holder, and works out the part of a picture
 * that covers a surface. The constructor takes the texture, a move hands it on and leaves the
 * source empty, and `Release` returns it to the pool. `FitTexture` passes the rectangle from
 * `CropToFill` to a material.
 */
#include "ui/avatar/pooled_texture.h"

#include "core/text.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"

namespace Draxen
{

PooledTexture::PooledTexture(const RenderTextureDesc& description, std::string_view namePattern)
{
    const int width = description.width, height = description.height;
    // Tested before the pool is asked, so a throw leaves no texture to give back. The smaller side
    // catches zero and negative sizes.
    if (std::min(width, height) < 1 || std::max(width, height) > DeviceCaps::current().maxTextureSize)
        throw std::out_of_range(Format("a render texture can't be {0}x{1}", width, height));
    texture = RenderTexture::GetTemporary(description);
    texture->name = Format(namePattern, width, height);
}

PooledTexture PooledTexture::Depth(int width, int height, int samples, std::string_view namePattern)
{
    return {{.width = width, .height = height, .format = RenderTextureFormat::Depth, .depthBits = DepthBits, .samples = samples},
            namePattern};
}

PooledTexture& PooledTexture::operator=(PooledTexture&& other) noexcept
{
    // A move onto itself would otherwise release the texture that it should keep.
    if (this == &other) return *this;
    Release();
    texture = std::exchange(other.texture, nullptr);
    return *this;
}

void PooledTexture::Release()
{
    // The member is emptied first, so a second call finds null and returns.
    RenderTexture* const released = std::exchange(texture, nullptr).Get();
    if (!released) return;
    released->DiscardContents();
    RenderTexture::ReleaseTemporary(released);
}

void PooledTexture::Clear() const
{
    if (texture) texture->Clear(Color::Clear);
}

Rect CropToFill(Vector2 pictureSize, Vector2 surfaceSize)
{
    if (pictureSize.x == 0 || pictureSize.y == 0 || surfaceSize.x == 0 || surfaceSize.y == 0) return {0, 0, 1, 1};
    const float picture = pictureSize.x / pictureSize.y, surface = surfaceSize.x / surfaceSize.y;
    // For a 100x200 picture on a 100x100 surface the ratios are 0.5 and 1: the size is {1, 0.5},
    // the offset {0, 0.25}.
    const Vector2 size = surface >= picture ? Vector2{1, picture / surface} : Vector2{surface / picture, 1};
    return {0.5f - size.x / 2, 0.5f - size.y / 2, size.x, size.y};
}

void FitTexture(Material& material, const char* property, const RenderTexture* picture, Vector2 surfaceSize)
{
    const Vector2 size =
        picture ? Vector2{static_cast<float>(picture->width()), static_cast<float>(picture->height())} : Vector2{};
    const Rect crop = CropToFill(size, surfaceSize);
    material.SetTextureScale(property, crop.size());
    material.SetTextureOffset(property, crop.position());
}

}
