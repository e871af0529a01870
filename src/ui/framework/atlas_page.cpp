#include "ui/framework/atlas_page.h"

#include "host/render/graphics.h"
#include "host/render/immediate.h"
#include "host/render/textures/render_texture.h"

namespace Draxen
{

namespace
{

/// Draws into another target while it lives.
class TargetScope
{
public:
    explicit TargetScope(RenderTexture* target) { RenderTexture::SetActive(target); }
    ~TargetScope() { RenderTexture::SetActive(before.Get()); }

private:
    const Ref<RenderTexture> before = RenderTexture::active();
};

}

Ref<RenderTexture> NewAtlasPage(int size, std::string_view name)
{
    const Ref<RenderTexture> page = RenderTexture::GetTemporary(size, size);
    page->name = std::string(name) + " " + std::to_string(size);
    const TargetScope target(page.Get());
    Graphics::Clear(false, true, Color::Clear);
    return page;
}

void DrawIntoPage(RenderTexture& page, const Rect& area, Texture* picture, const Rect& sourceUv, Material* material)
{
    const float size = static_cast<float>(page.width());
    const TargetScope target(&page);
    Immediate::PushMatrix();
    Immediate::LoadPixelMatrix(0, size, size, 0);
    Graphics::DrawTexture(area, picture, sourceUv, material);
    Immediate::PopMatrix();
}

}
