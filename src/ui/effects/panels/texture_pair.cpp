/*
 * Borrows pooled render textures and draws the two of a pair into each other by turns.
 */
#include "ui/effects/panels/texture_pair.h"

#include "host/render/device_caps.h"
#include "host/render/graphics.h"
#include "render/owned_resources.h"

namespace Draxen
{

Ref<RenderTexture> TexturePair::Borrow(Vector2Int size, RenderTextureFormat format, std::string name)
{
    // A side of 0 becomes 1, so a panel without a size still gets a texture.
    const int largest = DeviceCaps::current().maxTextureSize;
    const Ref<RenderTexture> texture =
        RenderTexture::GetTemporary(std::clamp(size.x, 1, largest), std::clamp(size.y, 1, largest), 0, format);
    texture->name = std::move(name);
    return texture;
}

Ref<RenderTexture> TexturePair::Step(Material& material)
{
    const Ref<RenderTexture> written = next();
    Graphics::Blit(previous().Get(), written.Get(), &material);
    // The blit has read it by now, and the swap makes it the next target.
    previous()->DiscardContents();
    Swap();
    return written;
}

void TexturePair::Discard()
{
    if (first) first->DiscardContents();
    if (second) second->DiscardContents();
}

void TexturePair::Release()
{
    Discard();
    ReturnToPool(first);
    ReturnToPool(second);
}

}
