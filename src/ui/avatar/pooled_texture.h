#pragma once

#include "core/names.h"
#include "host/render/textures/render_texture.h"

namespace Draxen
{

/// Holds a render texture from the pool and gives it back.
class PooledTexture
{
public:
    static constexpr int DepthBits = 24;

    PooledTexture() = default;
    /// `namePattern` gets the width and the height. Throws for a size that the device can't make.
    PooledTexture(const RenderTextureDesc& description, std::string_view namePattern);
    static PooledTexture Depth(int width, int height, int samples, std::string_view namePattern);

    PooledTexture(PooledTexture&& other) noexcept { *this = std::move(other); }
    PooledTexture& operator=(PooledTexture&& other) noexcept;
    ~PooledTexture() { Release(); }

    void Release();
    void Clear() const;

    explicit operator bool() const { return static_cast<bool>(texture); }
    RenderTexture* Get() const { return texture.Get(); }
    RenderTexture* operator->() const { return &*texture; }

private:
    Ref<RenderTexture> texture;
};

/// The middle of a picture that fills a surface without being stretched, in texture coordinates.
Rect CropToFill(Vector2 pictureSize, Vector2 surfaceSize);
void FitTexture(Material& material, const char* property, const RenderTexture* picture, Vector2 surfaceSize);

}
