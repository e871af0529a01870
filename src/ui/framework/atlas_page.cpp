/*
 * Makes the pages of run-time atlases and draws pictures into them; a page is given back with
 * RenderTexture::ReleaseTemporary, as DynamicAtlasPacker::Dispose does.
 */
#include "ui/framework/atlas_page.h"

#include "host/render/graphics.h"
#include "host/render/immediate.h"

namespace Draxen
{

Ref<RenderTexture> NewAtlasPage(int size, std::string_view name)
{
    const Ref<RenderTexture> page = RenderTexture::GetTemporary(size, size);
    page->name = std::string(name) + " " + std::to_string(size);
    page->Clear(Color::Clear);
    return page;
}

void DrawIntoPage(RenderTexture& page, const Rect& area, Texture* picture, const Rect& sourceUv, Material* material)
{
    // Has to live until the draw is done, so that the area counts in pixels of this page.
    const PixelSpace pixels(page);
    Graphics::DrawTexture(area, picture, sourceUv, material);
}

}
