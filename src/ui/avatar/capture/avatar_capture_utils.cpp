/*
 * Clears a render texture, and crops a picture so that it covers a surface without distortion,
 * with equal strips cut from opposite edges. The functions keep no state; `FitTexture` writes the
 * rectangle from `Crop` into a material.
 */
#include "ui/avatar/capture/avatar_capture_utils.h"

#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/textures/render_texture.h"

namespace Draxen::Game::AvatarCapture
{

void AvatarCaptureUtils::ClearRenderTexture(RenderTexture& rt)
{
    const Ref<RenderTexture> previous = RenderTexture::active();
    RenderTexture::SetActive(&rt);
    Graphics::Clear(true, true, {0, 0, 0, 0});
    RenderTexture::SetActive(previous.Get());
}

Rect AvatarCaptureUtils::Crop(Vector2 pictureSize, Vector2 surfaceSize)
{
    if (pictureSize.x == 0 || pictureSize.y == 0 || surfaceSize.x == 0 || surfaceSize.y == 0) return {0, 0, 1, 1};
    const float picture = pictureSize.x / pictureSize.y, surface = surfaceSize.x / surfaceSize.y;
    // A 200x100 picture on a 100x100 surface has the ratios 2 and 1, so the size is {0.5, 1} and
    // the offset {0.25, 0}.
    const Vector2 size = surface >= picture ? Vector2{1, picture / surface} : Vector2{surface / picture, 1};
    return {0.5f - size.x / 2, 0.5f - size.y / 2, size.x, size.y};
}

void AvatarCaptureUtils::FitTexture(Material& material, const char* property, const RenderTexture* rt, Vector2 displayObjectSize)
{
    // Null counts as size zero, which `Crop` answers with the whole picture.
    const Vector2 size = rt ? Vector2{static_cast<float>(rt->width()), static_cast<float>(rt->height())} : Vector2{};
    const Rect crop = Crop(size, displayObjectSize);
    material.SetTextureScale(property, crop.size());
    material.SetTextureOffset(property, crop.position());
}

}
