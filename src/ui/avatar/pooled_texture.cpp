#include "ui/avatar/pooled_texture.h"

#include "core/text.h"
#include "host/render/device_caps.h"
#include "ui/avatar/capture/avatar_capture_utils.h"

namespace Draxen
{

PooledTexture::PooledTexture(const RenderTextureDesc& description, std::string_view namePattern)
{
    const int width = description.width, height = description.height;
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
    if (this == &other) return *this;
    Release();
    texture = std::exchange(other.texture, nullptr);
    return *this;
}

void PooledTexture::Release()
{
    RenderTexture* const released = std::exchange(texture, nullptr).Get();
    if (!released) return;
    released->DiscardContents();
    RenderTexture::ReleaseTemporary(released);
}

void PooledTexture::Clear() const
{
    if (texture) Game::AvatarCapture::AvatarCaptureUtils::ClearRenderTexture(*texture);
}

}
